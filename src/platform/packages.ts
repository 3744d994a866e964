import * as v from 'valibot';
import { askBridge, callBridge, hasBridge, listenBridge, NotAvailable } from './bridge';

declare module './bridge' {
  interface BridgeCalls {
    'package.download'(args: { address: string; file: string }): void;
    'package.verify'(args: { file: string }): boolean;
    'package.install'(args: { file: string }): void;
  }
  interface BridgeEvents {
    'package-progress': Progress;
  }
}

const Progress = v.object({
  received: v.number(),
  /** Bytes in all, where the server says it. */
  total: v.optional(v.number()),
});
export type Progress = v.InferOutput<typeof Progress>;

let report: (progress: Progress) => void = () => {};
let listening = false;

/**
 * Fetches an installation package and hands it to the system's installer. The shell takes only one
 * that is signed like the application that runs; false: this one was not.
 */
export async function installPackage(
  address: string,
  onProgress: (progress: Progress) => void,
): Promise<boolean> {
  if (!hasBridge()) throw new NotAvailable('package');
  report = onProgress;
  if (!listening) listenBridge('package-progress', Progress, (progress) => report(progress));
  listening = true;

  const file = `${crypto.randomUUID()}.apk`;
  await callBridge('package.download', { address, file });
  if (!(await askBridge('package.verify', { file }, v.boolean()))) return false;
  await callBridge('package.install', { file });
  return true;
}
