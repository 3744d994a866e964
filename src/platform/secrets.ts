import * as v from 'valibot';
import { askBridge, callBridge, hasBridge } from './bridge';
import { inTime } from './deviceError';

declare module './bridge' {
  interface BridgeCalls {
    'secrets.get'(args: { name: string }): string | null | undefined;
    'secrets.set'(args: { name: string; secret: string }): void;
  }
}

// Passwords rest encrypted. The key never leaves the browser's key store: it can be used but not
// read, not even by this application. A native shell brings the system's own key store instead.

const STORE = 'secrets';
const KEY = 'key';

function open(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(STORE, 1);
    request.onupgradeneeded = () => request.result.createObjectStore(STORE);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

async function inStore<T>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const database = await open();
  try {
    return await new Promise<T>((resolve, reject) => {
      const transaction = database.transaction(STORE, mode, { durability: 'strict' });
      const request = work(transaction.objectStore(STORE));
      transaction.oncomplete = () => resolve(request.result);
      transaction.onerror = () => reject(transaction.error);
      transaction.onabort = () => reject(transaction.error);
    });
  } finally {
    database.close();
  }
}

let key: Promise<CryptoKey> | undefined;

/** Made once: two keys made at the same time would leave one secret sealed for ever. */
function encryptionKey(): Promise<CryptoKey> {
  key ??= findOrMakeKey();
  return key;
}

async function findOrMakeKey(): Promise<CryptoKey> {
  const kept = await inStore<CryptoKey | undefined>('readonly', (store) => store.get(KEY));
  if (kept) return kept;
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  await inStore('readwrite', (store) => store.put(made, KEY));
  return made;
}

/** Stands for an empty secret in a shell's store: one that has lost its key may answer with an empty text. */
const EMPTIED = ' ';
/** Milliseconds. The start waits for it. */
const PATIENCE = 10_000;

async function readFromShell(name: string): Promise<string | undefined> {
  const asked = askBridge('secrets.get', { name }, v.nullish(v.string()));
  const secret = await inTime(asked, PATIENCE).catch(console.warn);
  return secret === EMPTIED ? '' : secret || undefined;
}

/** The secret kept under a name, or nothing where there is none any more. */
export async function readSecret(name: string): Promise<string | undefined> {
  if (hasBridge()) return readFromShell(name);
  const sealed = await inStore<{ iv: Uint8Array<ArrayBuffer>; data: ArrayBuffer } | undefined>(
    'readonly',
    (store) => store.get(`secret:${name}`),
  );
  if (!sealed) return undefined;
  try {
    const data = await crypto.subtle.decrypt(
      { name: 'AES-GCM', iv: sealed.iv },
      await encryptionKey(),
      sealed.data,
    );
    return new TextDecoder().decode(data);
  } catch {
    // Sealed with a key that the browser has lost since.
    return undefined;
  }
}

export async function writeSecret(name: string, secret: string): Promise<void> {
  if (hasBridge()) {
    await callBridge('secrets.set', { name, secret: secret || EMPTIED });
    return;
  }
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const data = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv },
    await encryptionKey(),
    new TextEncoder().encode(secret),
  );
  await inStore('readwrite', (store) => store.put({ iv, data }, `secret:${name}`));
}
