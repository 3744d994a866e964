import * as v from 'valibot';
import { askBridge, callBridge, hasBridge } from './bridge';

declare module './bridge' {
  interface BridgeCalls {
    'device.info'(): Partial<Device>;
    'app.exit'(): void;
    'app.toFront'(): void;
  }
}

const Device = v.object({
  uuid: v.string(),
  serial: v.string(),
  model: v.string(),
  platform: v.string(),
  version: v.string(),
});
export type Device = v.InferOutput<typeof Device>;

const DEVICE_ID = 'device-id';

/** Who this device is. A browser has no serial number, and its id lives as long as its storage. */
export async function readDevice(): Promise<Device> {
  const told = hasBridge() && (await askBridge('device.info', undefined, v.partial(Device)));
  return { ...(await browserDevice()), ...told };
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
