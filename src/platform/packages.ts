import { callBridge, hasBridge, listenBridge, NotAvailable } from './bridge';

export interface Progress {
  received: number;
  /** Bytes in all, where the server says it. */
  total?: number;
}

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
  if (!listening) listenBridge('package-progress', (payload) => report(payload as Progress));
  listening = true;

  const file = `${crypto.randomUUID()}.apk`;
  await callBridge('package', 'download', { address, file });
  if ((await callBridge('package', 'verify', { file })) !== true) return false;
  await callBridge('package', 'install', { file });
  return true;
}
