import { isDeviceFull } from './types';

/*
 * What keeps the database going on a device that is nearly full. Chromium claims a megabyte at least for
 * every file that is lengthened or shortened, until the file is closed: the journals of a few small
 * commits need nine of them.
 */

// What only a worker has, and the page's types therefore lack.
interface OpenFile {
  getSize(): number;
  write(bytes: Uint8Array, options: { at: number }): number;
  truncate(size: number): void;
  close(): void;
}
declare const FileSystemSyncAccessHandle: { prototype: OpenFile };
declare global {
  interface FileSystemFileHandle {
    createSyncAccessHandle(): Promise<OpenFile>;
  }
}

const RESERVE = 'reserve';
const RESERVE_SIZE = 16 * 2 ** 20;

/** The browser's own estimate does not say what is free, so an empty file is lengthened on trial. */
async function claim(root: FileSystemDirectoryHandle, size: number): Promise<void> {
  const entry = await root.getFileHandle('trial', { create: true });
  const file = await entry.createSyncAccessHandle();
  try {
    file.truncate(size);
    file.truncate(0);
  } finally {
    file.close();
  }
}

/** Holds space back in a file for as long as as much again is free, and gives it up when not. */
export async function keepReserve(): Promise<void> {
  try {
    const root = await navigator.storage.getDirectory();
    const reserve = await root.getFileHandle(RESERVE, { create: true });
    const missing = RESERVE_SIZE - (await reserve.getFile()).size;
    await claim(root, RESERVE_SIZE + missing);
    if (missing === 0) return;
    // As a stream: Chromium forgets at its next start what an access handle wrote, and would count
    // below zero when the file is removed.
    const stream = await reserve.createWritable();
    await stream.write(new Uint8Array(RESERVE_SIZE));
    await stream.close();
  } catch {
    await releaseReserve();
  }
}

/** Never fails: the file may be gone already. */
export const releaseReserve = (): Promise<void> =>
  navigator.storage
    .getDirectory()
    .then((root) => root.removeEntry(RESERVE))
    .catch(() => undefined);

/**
 * Puts itself between the SQLite package and the files of this worker. The package reports a refused
 * write as any other I/O error, so `onFull` is told here. And it cuts every spare file to the length
 * that it has, which would claim a megabyte each before anything could be read.
 */
export function watchFiles(onFull: () => void): void {
  const files = FileSystemSyncAccessHandle.prototype;
  const { write, truncate } = files;
  function watched<T>(change: () => T): T {
    try {
      return change();
    } catch (error) {
      if (isDeviceFull(error)) onFull();
      throw error;
    }
  }
  files.write = function (bytes, options) {
    return watched(() => write.call(this, bytes, options));
  };
  files.truncate = function (size) {
    if (size !== this.getSize()) watched(() => truncate.call(this, size));
  };
}
