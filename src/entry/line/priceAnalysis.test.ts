/*
 * Checks which server rows analysisLines lets through and how it rounds and labels them.
 */
import { expect, test } from 'vitest';
import { glbPelmorUser } from '../../domain/user';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { analysisLines } from './priceAnalysis';

test('only allowed rows in known currencies are shown, and carry their currency number', async () => {
  await openMemoryStore();
  await db.run(`INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (7, 2, 'USD', 30)`);
  await loadCachedData();
  // The right has bits 2 and 31 set, so the row with f9_idx 1 is refused.
  Object.assign(glbPelmorUser, { yetki_f9_fiyatlar: 2 ** 31 + 4, ondalik_basamak_fiyat: 2 });
  const row = (f9_idx: number, fiyat: number, doviz_id = '7') => ({
    f9_idx,
    adi: 'A',
    fiyat,
    doviz_id,
  });

  const doviz = { sembol: 'USD', doviz_cinsi: 2, doviz_kuru: 30 };
  // The third row is refused because '2' is the currency's kur_no, not its id. Halves round away
  // from zero: 12.345 to 12.35, -1.005 to -1.01.
  expect(analysisLines([row(1, 1), row(2, 12.345), row(2, 1, '2'), row(31, -1.005)])).toEqual([
    { adi: 'A', fiyat: '12.35', doviz },
    { adi: 'A', fiyat: '-1.01', doviz },
  ]);
});
