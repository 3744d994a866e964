import { database_name } from '../base/settings';
import type { Database } from '../platform/database';

/** The connection to all three files. Table names are unique across them, except `dbFeature`. */
export let db: Database;

/** The document file that is open. Its name tells the tenant. */
export let tenantFile = '';

/** Opens the master data and the documents of `tenant` beside the key-value storage. */
export async function openDatabases(connection: Database, tenant: string): Promise<void> {
  const list = await connection.rows<{ name: string }>('PRAGMA database_list');
  const attached = new Set(list.map(({ name }) => name));
  if (!attached.has('master')) await connection.attach('master', `${database_name}.db`);
  if (attached.has('documents')) await connection.detach('documents');
  tenantFile = documentFile(tenant);
  await connection.attach('documents', tenantFile);
  db = connection;
}

/** One document file per tenant. Case and blanks in the key don't matter. */
export function documentFile(tenant: string): string {
  const key = tenant
    .replace(/\s/g, '')
    // The Turkish and the English pair of i are one letter here: either keyboard may have typed it.
    .toUpperCase()
    .normalize('NFC')
    .replaceAll('İ', 'I')
    .toLowerCase();
  const name = key.replace(/[^a-z0-9.-]/gu, (sign) => `_${sign.codePointAt(0)?.toString(16)}_`);
  return `document-${name}.db`;
}
