import { callBridge, hasBridge } from './bridge';

declare module './bridge' {
  interface BridgeCalls {
    'files.download'(args: { folder: string; addresses: readonly string[] }): void;
  }
}

/**
 * Fills a folder of the device's own storage with files from the net: what is there already is not
 * fetched again, what can't be had is left out.
 */
export async function downloadFiles(folder: string, addresses: readonly string[]): Promise<void> {
  if (hasBridge()) {
    await callBridge('files.download', { folder, addresses });
    return;
  }
  let directory = await navigator.storage.getDirectory();
  for (const name of folder.split('/')) {
    directory = await directory.getDirectoryHandle(name, { create: true });
  }
  for (const address of addresses) await downloadFile(directory, address).catch(console.error);
}

async function downloadFile(directory: FileSystemDirectoryHandle, address: string): Promise<void> {
  const url = new URL(address, location.href);
  const name = decodeURIComponent(url.pathname.slice(url.pathname.lastIndexOf('/') + 1));
  const known = await directory.getFileHandle(name).catch(() => undefined);
  // An empty one has its name from a download that broke off.
  if (known && (await known.getFile()).size > 0) return;
  const response = await fetch(url, { credentials: 'omit' });
  if (!response.ok) throw new Error(`${url}: ${response.status}`);
  const content = await response.blob();
  const file = await directory.getFileHandle(name, { create: true });
  const writable = await file.createWritable();
  await writable.write(content);
  await writable.close();
}
