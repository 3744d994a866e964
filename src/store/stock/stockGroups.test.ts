/*
 * Checks, on an in-memory store, that the group tree opens with the empty choice and hangs
 * sub-groups only under their own main group.
 */
import { expect, test } from 'vitest';
import { openMemoryStore } from '../memoryStore';
import { stok_gruplari_getir } from './stockGroups';

test('each group begins with the choice of none, and has its own sub-groups alone', async () => {
  // KAYIP names the parent '09', which has no main group here, so it must turn up nowhere in the
  // tree.
  const db = await openMemoryStore();
  await db.batch([
    {
      sql: `INSERT INTO STOK_ANA_GRUPLARI (id, ana_grup_kodu, ana_grup_adi)
            VALUES (1, '01', 'GIDA'), (2, '02', 'İÇECEK')`,
    },
    {
      sql: `INSERT INTO STOK_ALT_GRUPLARI (id, stok_alt_grup_kodu, stok_alt_grup_adi, stok_ana_grup_kodu)
            VALUES (1, '0201', 'SU', '02'), (2, '0901', 'KAYIP', '09'), (3, '0202', 'ÇAY', '02')`,
    },
  ]);
  const tree = (await stok_gruplari_getir()).map(({ ana_grup_kodu, alt_gruplar }) => [
    ana_grup_kodu,
    ...alt_gruplar.map(({ alt_grup_kodu }) => alt_grup_kodu),
  ]);
  expect(tree).toEqual([
    ['', ''],
    ['01', ''],
    ['02', '', '0201', '0202'],
  ]);
});
