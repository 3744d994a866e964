/*
 * Fills a memory store with a few warehouses, stock and a user for them, so that warehouse code
 * can run without a real database.
 */
import { setUpUser } from '../../document/fixture';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';

const MASTER = `
  INSERT INTO DOVIZ (id, kur_no, sembol, carpan, ana_doviz) VALUES (1, 1, 'TL', 1, 1);
  INSERT INTO DEPOLAR (id, depo_kodu, depo_adi, tipi)
    VALUES (1, '1', 'Merkez', 0), (2, '4', 'Araç', 4), (3, '7', 'Tipsiz', NULL), (4, '8', 'Şube', 1);
  INSERT INTO KULLANICI_DEPO (kullanici_adi, depo_kodu, tip)
    VALUES ('rep', 1, 0), ('rep', 4, 0), ('rep', 7, 0), ('rep', 1, 1), ('rep', 4, 1), ('rep', 8, 1);
  INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar, rezerve_miktar) VALUES ('S1', '1', 100, 0)`;

/** A store with a warehouse, a vehicle, a warehouse without a type, and a branch that only receives. */
export async function setUpWarehouses(
  rights: Readonly<Record<string, unknown>> = {},
): Promise<void> {
  await openMemoryStore();
  // Splitting works because no value in MASTER holds a semicolon and the last statement has none
  // after it. A trailing one would send a blank statement to the store.
  for (const sql of MASTER.split(';')) await db.run(sql);
  // The given rights are spread last, so a test can also replace the defaults.
  setUpUser({ kullanici_adi: 'rep', plasiyer_kodu: 'P1', mali_yil: 2026, ...rights });
  await loadCachedData();
}
