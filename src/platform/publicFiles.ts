import * as v from 'valibot';
import { askBridge, callBridge, hasBridge } from './bridge';

/* Files that outlive the application: a shell's public folder, or what a browser saves and picks. */

declare module './bridge' {
  interface BridgeCalls {
    /** Creates the folder when it is missing, as writing does. */
    'publicFiles.list'(args: { folder: string }): string[];
    /** The file appears whole or not at all. */
    'publicFiles.write'(args: { folder: string; name: string; base64: string }): void;
    'publicFiles.read'(args: { folder: string; name: string }): string;
    /** Into the application's temporary storage; answers with the file's path. */
    'viewer.write'(args: { name: string; base64: string }): string;
    'viewer.open'(args: { path: string; type: string }): void;
  }
}

export type Bytes = Uint8Array<ArrayBuffer>;

export interface PublicFile {
  name: string;
  read(): Promise<Bytes>;
}

export class StorageRefused extends Error {
  override name = 'StorageRefused';
}

/** A browser has none: it can only offer files for saving, and read those that the user picks. */
export const hasPublicFolder = hasBridge;

async function askPermissions(): Promise<void> {
  for (const permission of ['WRITE_EXTERNAL_STORAGE', 'READ_EXTERNAL_STORAGE']) {
    const answer = await askBridge('permissions.request', { permission }, v.string());
    if (answer !== 'granted') throw new StorageRefused(permission);
  }
}

/** A multiple of three, so that the encoded pieces can be joined. */
const PIECE = 3 * 8192;
const READ = 128 * PIECE;

function toBase64(bytes: Bytes): string {
  let text = '';
  for (let at = 0; at < bytes.length; at += PIECE) {
    text += btoa(String.fromCharCode(...bytes.subarray(at, at + PIECE)));
  }
  return text;
}

function fromBase64(text: string): Bytes {
  const signs = atob(text);
  const bytes = new Uint8Array(signs.length);
  for (let at = 0; at < signs.length; at++) bytes[at] = signs.charCodeAt(at);
  return bytes;
}

/** Reads a piece after the other. */
async function encoded(file: Blob): Promise<string> {
  const texts: string[] = [];
  for (let at = 0; at < file.size; at += READ) {
    texts.push(toBase64(new Uint8Array(await file.slice(at, at + READ).arrayBuffer())));
  }
  return texts.join('');
}

/** Saves the files in this order, and stops at the first that fails. */
export async function savePublicFiles(
  folder: string,
  files: readonly { name: string; file: Blob }[],
): Promise<void> {
  if (hasPublicFolder()) await askPermissions();
  for (const { name, file } of files) {
    if (hasPublicFolder()) {
      await callBridge('publicFiles.write', {
        folder,
        name,
        base64: await encoded(file),
      });
    } else {
      offerFile(name, file);
    }
  }
}

/**
 * Writes a file to be looked at, and answers with what shows it: the system's viewer under a shell. A
 * browser opens or saves it, as its user has set it to.
 */
export async function fileForViewer(name: string, file: Blob): Promise<() => Promise<unknown>> {
  if (!hasBridge()) return async () => offerFile(name, file);
  const base64 = await encoded(file);
  const path = await askBridge('viewer.write', { name, base64 }, v.string());
  return () => callBridge('viewer.open', { path, type: file.type });
}

/** Milliseconds. A browser never says when it has read a file that it saves. */
const SAVING_TIME = 600_000;

function offerFile(download: string, file: Blob): void {
  const href = URL.createObjectURL(file);
  Object.assign(document.createElement('a'), { href, download }).click();
  setTimeout(() => URL.revokeObjectURL(href), SAVING_TIME);
}

export async function listPublicFiles(folder: string): Promise<PublicFile[]> {
  await askPermissions();
  const names = await askBridge('publicFiles.list', { folder }, v.array(v.string()));
  return names.map((name) => ({
    name,
    read: async () => fromBase64(await askBridge('publicFiles.read', { folder, name }, v.string())),
  }));
}

/** Lets the user pick files; none when that is cancelled. Must follow a tap. */
export function pickFiles(): Promise<PublicFile[]> {
  return new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', multiple: true });
    input.oncancel = () => resolve([]);
    input.onchange = () =>
      resolve(
        [...(input.files ?? [])].map((file) => ({
          name: file.name,
          read: async () => new Uint8Array(await file.arrayBuffer()),
        })),
      );
    input.click();
  });
}
