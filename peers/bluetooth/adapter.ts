import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { createInterface } from 'node:readline';
import { PYTHON } from '../../tools/bluetooth.mjs';

/** A paired serial device: a TCP server on this machine. It is off while nothing listens. */
export interface SerialDevice {
  address: string;
  name: string;
  port: number;
}

/** Resolves with the first line that the program writes. */
async function start(command: string, args: string[], signal: AbortSignal, env = {}) {
  const child = spawn(command, args, { env: { ...process.env, ...env } });
  let errors = '';
  child.stderr.on('data', (text) => {
    errors += text;
  });
  const end = () => child.kill();
  signal.addEventListener('abort', end);
  // Also when a start that has failed leaves nobody to end it.
  process.once('exit', end);
  child.on('exit', () => process.off('exit', end));
  for await (const line of createInterface(child.stdout)) return line;
  throw new Error(`${command} has ended: ${errors}`);
}

/**
 * A Bluetooth adapter for Chromium's own Web Serial, until `signal` ends it. Resolves with the
 * environment under which a Chromium finds it.
 */
export async function startAdapter(devices: readonly SerialDevice[], signal: AbortSignal) {
  const bus = await start('dbus-daemon', ['--session', '--nofork', '--print-address'], signal);
  const env = { DBUS_SYSTEM_BUS_ADDRESS: bus };
  await start(
    PYTHON,
    [join(import.meta.dirname, 'service.py'), JSON.stringify(devices)],
    signal,
    env,
  );
  return env;
}

/** Writes into a profile what picking the devices in the chooser would: a headless one can't be answered. */
export function grantDevices(
  profile: string,
  origin: string,
  devices: readonly SerialDevice[],
): void {
  const file = join(profile, 'Default', 'Preferences');
  const preferences = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {};
  const chosen = devices.map(({ name, address }) => ({ name, bluetooth_device_path: address }));
  const serial_chooser_data = { [`${origin},*`]: { setting: { 'chosen-objects': chosen } } };
  preferences.profile = {
    ...preferences.profile,
    content_settings: { exceptions: { serial_chooser_data } },
  };
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify(preferences));
}
