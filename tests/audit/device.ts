/*
 * Plays a whole device for the audit: opening its store, signing in and out, downloading, backing
 * up and restoring. One module-wide connection is shared by all of this, so openDevice has to run
 * before anything that starts the application. Signing in and restoring both end in the same
 * start, which reopens the databases and downloads only when a first download is due.
 */
import { expect } from 'vitest';
import { DEMO_PASSWORD } from '../../src/base/settings';
import { storeUser } from '../../src/domain/storedUser';
import { glbPelmorUser, layOver } from '../../src/domain/user';
import type { Database } from '../../src/platform/database';
import { restoreSnapshot, takeSnapshot } from '../../src/store/backups/backups';
import { openDatabases } from '../../src/store/databases';
import { wipePelmorData } from '../../src/store/import/wipe';
import { openMemoryStore } from '../../src/store/memoryStore';
import { loadCachedData } from '../../src/store/referenceCache';
import { setUpDatabases } from '../../src/store/schema/setUp';
import { signIn } from '../../src/sync/account/account';
import { downloadData, isFirstDownloadDue } from '../../src/sync/download/download';
import { nothingDownloaded } from '../../src/sync/maintenance/masterData';
import { cloudUri } from '../../src/sync/request';
import { gatherDocuments } from '../../src/templates/account/otherFiles';

/* A device, and what its users do with it as a whole. */

let connection: Database;

/** What a start does with the data. */
export async function start(): Promise<void> {
  // The databases are opened, then set up, and only then read into the cache.
  await openDatabases(connection, cloudUri());
  await setUpDatabases();
  await loadCachedData();
  if (!isFirstDownloadDue()) return;
  await download();
  await gatherDocuments(async () => {});
}

export async function download(anew = false): Promise<void> {
  const result = await downloadData({
    veri_tipleri: [],
    storeTime: true,
    anew,
    starter: 'periodic',
  });
  // A mismatch throws, so start doesn't go on to gather documents after a failed download.
  expect(result.failure).toBe('');
}

export async function openDevice(): Promise<void> {
  const memory = await openMemoryStore();
  // Attached by name, the files outlast their connection.
  const attach = async (name: string, file: string) =>
    void (await memory.run(`ATTACH ? AS ${name}`, [file]));
  // Only attach is replaced; everything else still comes from the memory store.
  connection = { ...memory, attach };
  await signInAt(host());
}

/**
 * The name and password are emptied before storeUser, so that the stored user no longer has them.
 */
export async function signOut(): Promise<void> {
  layOver({ kullanici_adi: '', parola: '' });
  await wipePelmorData();
  await storeUser();
}

export async function signInAt(address: string, kullanici_adi = 'demo'): Promise<void> {
  const addresses = { yerel_sunucu_adresi: address, uzak_sunucu_adresi: address };
  const form = { musteri_no: '', kullanici_adi, parola: DEMO_PASSWORD, beni_hatirla: false };
  // Checked before start, which would otherwise run without a signed-in user.
  expect(await signIn({ ...form, ...addresses })).toEqual({ outcome: 'signedIn' });
  await start();
}

/** The same server may be reached by another address. */
export async function signInAgain(address = host(), kullanici_adi?: string): Promise<void> {
  // The default address was already read when the call began, before signing out touches the user.
  await signOut();
  await signInAt(address, kullanici_adi);
}

export const host = (): string => glbPelmorUser.yerel_sunucu_adresi;

/**
 * Copies the whole file into memory, so a backup holds bytes and not a Blob.
 */
const read = async (file: Blob) => new Uint8Array(await file.arrayBuffer());
export async function backUp() {
  const { master, documents } = await takeSnapshot();
  return { master: await read(master), documents: await read(documents) };
}
export type BackedUp = Awaited<ReturnType<typeof backUp>>;

/** The application starts anew then. */
export async function restore(backup: BackedUp): Promise<void> {
  // Agrees at once, so a restore never waits for an answer.
  const mayReplace = async () => true;
  await restoreSnapshot({ ...backup, values: nothingDownloaded(), mayReplace });
  await start();
}
