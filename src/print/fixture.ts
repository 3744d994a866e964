/*
 * Fills the two design tables from the demo's data, one row at a time, the templates before the
 * bindings that name them.
 */
import { YAZICI_HEDEFLERI, YAZICI_SABLONLARI } from '../../peers/backOffice/data/designs';
import { db } from '../store/databases';

/** The designs of the demo's company, bound as it has bound them. */
export async function storeDesigns(): Promise<void> {
  for (const { id, tip, tasarim } of YAZICI_SABLONLARI) {
    await db.run('INSERT INTO YAZICI_SABLONLARI (id, tip, tasarim) VALUES (?, ?, ?)', [
      id,
      tip,
      tasarim,
    ]);
  }
  // Without a column list, the values must match the table's columns in number and order.
  for (const { yazicisablon_id, hedef_yazici, grup_adi } of YAZICI_HEDEFLERI) {
    await db.run('INSERT INTO KULLANICI_YAZICISABLONLARI VALUES (?, ?, ?)', [
      yazicisablon_id,
      hedef_yazici,
      grup_adi,
    ]);
  }
}
