/*
 * Checks on a store in memory that marking documents of the marketplace goes by series and number,
 * yet touches no other type.
 */
import { expect, test } from 'vitest';
import { storedAs } from '../../domain/storedKinds';
import { db } from '../../store/databases';
import { saveDocument } from '../../store/documents/documents';
import { openMemoryStore } from '../../store/memoryStore';
import { documentOperations } from './documents';

const { pazaryeri_aktarim_gonderildi_isaretle } = documentOperations;

test('the marketplace is told of its own documents by number, whatever else has that number', async () => {
  await openMemoryStore();
  const evrak = (sira_no: number) => ({ seri_no: 'A', sira_no });
  const ids = [
    await saveDocument(storedAs.PAZARYERI_SATIS, evrak(7)),
    await saveDocument(storedAs.SATIS, evrak(7)),
    await saveDocument(storedAs.PAZARYERI_IADE, evrak(8)),
  ];
  // The number comes once as a text and once as a number, and both have to match.
  await pazaryeri_aktarim_gonderildi_isaretle([{ seri: 'A', sira: '7' }], false);
  await pazaryeri_aktarim_gonderildi_isaretle([{ seri: 'A', sira: 8 }], true);
  const rows = await db.rows('SELECT id, evrakAktarimDurum AS durum FROM doc2 ORDER BY id');
  // The plain sale with the same number stays at 0, and the return is gone because `sil` was true.
  expect(rows).toEqual([
    { id: ids[0], durum: 2 },
    { id: ids[1], durum: 0 },
  ]);
});
