// What the stand-in Bluetooth adapter needs of the system.
import { spawnSync } from 'node:child_process';
import { findChromium } from './chromium.mjs';

/** The system's own: only that one sees the system's packages. */
export const PYTHON = '/usr/bin/python3';

const probes = () => ({
  chromium: [findChromium({ full: true }) || 'chromium', '--version'],
  'dbus-daemon': ['dbus-daemon', '--version'],
  'python3-dbus': [PYTHON, '-c', 'import dbus'],
  'python3-gi': [PYTHON, '-c', 'from gi.repository import GLib'],
});

/** The Debian packages that are not there. */
export const missingForBluetooth = () =>
  Object.entries(probes())
    .filter(([, [command, ...args]]) => spawnSync(command, args).status !== 0)
    .map(([name]) => name);
