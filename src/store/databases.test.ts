/*
 * Checks that openDatabases leads a tenant back to its own document file and that documentFile
 * gives different tenants different names. The first test changes tenants on one connection.
 */
import { expect, test } from 'vitest';
import type { Database } from '../platform/database';
import { openMemoryDatabase } from '../platform/database/memory';
import { db, documentFile, openDatabases } from './databases';

test('each tenant finds its own documents again', async () => {
  const memory = await openMemoryDatabase();
  // Attached by name, the files outlast their connection.
  const attach: Database['attach'] = async (name, file) =>
    void (await memory.run(`ATTACH ? AS ${name}`, [file]));
  const device = { ...memory, attach };

  await openDatabases(device, 'firma.example:8080');
  await db.run('CREATE TABLE documents.doc2 (id)');
  await openDatabases(device, 'demo');
  // The unqualified name finds doc2 in whichever document file is attached, and the file of demo
  // has none.
  await expect(db.rows('SELECT * FROM doc2')).rejects.toThrow('no such table');
  await openDatabases(device, ' Firma.example:8080 ');
  expect(await db.rows('SELECT * FROM doc2')).toEqual([]);
});

test('file names are plain and tell tenants apart', () => {
  // The underscore is escaped too: a/b becomes a_2f_b, and a tenant really called a_2f_b becomes
  // a_5f_2f_5f_b.
  const tenants = ['', 'a/b', 'a_2f_b', 'ab', '../PELMOR', 'ş', 's', 'http://10.0.0.5/x?y=1'];
  const names = tenants.map(documentFile);
  expect(new Set(names).size).toBe(tenants.length);
  for (const name of names) expect(name).toMatch(/^document-[a-z0-9._-]*\.db$/);
  expect(new Set(['IŞIL', 'İşil', 'ışıl', 'işil'].map(documentFile)).size).toBe(1);
});
