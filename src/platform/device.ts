import * as v from 'valibot';
import { askBridge, callBridge, hasBridge } from './bridge';
import { inTime } from './deviceError';

declare module './bridge' {
  interface BridgeCalls {
    'device.info'(): { [Member in keyof Device]?: string | null };
    'app.exit'(): void;
    'app.toFront'(): void;
  }
}

export interface Device {
  uuid: string;
  serial: string;
  model: string;
  platform: string;
  version: string;
}

const member = v.nullish(v.string(), '');
const Told = v.object({
  uuid: member,
  serial: member,
  model: member,
  platform: member,
  version: member,
});

/** Milliseconds. The start waits for it. */
const PATIENCE = 10_000;

/** A shell that doesn't say who the device is. */
export class DeviceUnknown extends Error {
  override name = 'DeviceUnknown';
}

const DEVICE_ID = 'device-id';

/** Who this device is. A browser has no serial number, and its id lives as long as its storage. */
export async function readDevice(): Promise<Device> {
  const told = hasBridge() ? await toldDevice() : {};
  return { ...(await browserDevice()), ...told };
}

/** What the shell leaves out, the web view may know. */
async function toldDevice(): Promise<Partial<Device>> {
  try {
    const told = await inTime(askBridge('device.info', undefined, Told), PATIENCE);
    return Object.fromEntries(Object.entries(told).filter(([, value]) => value));
  } catch (error) {
    throw new DeviceUnknown(`device.info: ${error instanceof Error ? error.message : error}`);
  }
}

type System = Pick<Device, 'model' | 'platform' | 'version'>;

/** Chromium's answer; the text that all browsers send has no more than a part of it. */
interface SystemHints {
  getHighEntropyValues(
    names: string[],
  ): Promise<{ model?: string; platform?: string; platformVersion?: string }>;
}

async function browserSystem(): Promise<System> {
  const { userAgentData } = navigator as { userAgentData?: SystemHints };
  const told = await userAgentData
    ?.getHighEntropyValues(['model', 'platformVersion'])
    .catch(() => undefined);
  const [, platform = '', version = ''] =
    /(Android|iPhone OS|Mac OS X|Windows) (?:NT )?([\d._]+)/.exec(navigator.userAgent) ?? [];
  const [, model = ''] = /Android [\d.]+; ([^;)]+)/.exec(navigator.userAgent) ?? [];
  return {
    model: told?.model || model || '-',
    platform: told?.platform || platform || navigator.platform,
    version: told?.platformVersion || version || '-',
  };
}

async function browserDevice(): Promise<Device> {
  let uuid = localStorage.getItem(DEVICE_ID);
  if (!uuid) {
    uuid = crypto.randomUUID();
    localStorage.setItem(DEVICE_ID, uuid);
  }
  return { uuid, serial: '', ...(await browserSystem()) };
}

const LANGUAGE = 'language';

/** The language of the last run: known before the databases are open, and when they can't be. */
export const lastLanguage = (): string => localStorage.getItem(LANGUAGE) ?? '';
export const keepLanguage = (code: string): void => localStorage.setItem(LANGUAGE, code);

/** The version of the application, as the build names it. */
export const appVersion: string = __APP_VERSION__;

export type ConnectionType = 'none' | 'wifi' | 'ethernet' | 'cellular' | 'unknown';

/** The kind of network at this moment; most browsers only know whether there is one. */
export function connectionType(): ConnectionType {
  if (!navigator.onLine) return 'none';
  const { type } = (navigator as { connection?: { type?: string } }).connection ?? {};
  return type === 'wifi' || type === 'ethernet' || type === 'cellular' ? type : 'unknown';
}

/** Comes before another application. A browser's tab can't. */
export async function bringToFront(): Promise<void> {
  if (hasBridge()) await callBridge('app.toFront').catch(console.error);
}

/** Ends the application. False where only the user can do that, as in a browser's tab. */
export async function closeApp(): Promise<boolean> {
  if (hasBridge()) {
    await callBridge('app.exit');
    return true;
  }
  window.close();
  return window.closed;
}

/** A short warning for the ear and the hand; a device without either stays quiet. */
export function warn(): void {
  beep(880, 0.25);
  navigator.vibrate?.(1200);
}

/** What was asked for is done, for whoever looks elsewhere. */
export function confirmByTouch(): void {
  navigator.vibrate?.(100);
}

/** Something new has come in. */
export function ringBell(): void {
  beep(1319, 0.15);
  setTimeout(beep, 170, 1047, 0.3);
}

let audio: AudioContext | undefined;

export function beep(frequency: number, seconds: number): void {
  try {
    audio ??= new AudioContext();
    const tone = audio.createOscillator();
    tone.frequency.value = frequency;
    tone.connect(audio.destination);
    tone.start();
    tone.stop(audio.currentTime + seconds);
  } catch {
    // No sound device.
  }
}
