import { YAZICI_HEDEFLERI, YAZICI_SABLONLARI } from '../../../peers/backOffice/data/designs';
import { db } from '../../store/databases';

/** Stores the demo's designs, in Base64, and binds those of its label group to each of these. */
export const storeDesigns = (...groups: string[]): Promise<unknown> =>
  db.batch([
    ...YAZICI_SABLONLARI.map(({ id, tasarim }) => ({
      sql: 'INSERT INTO YAZICI_SABLONLARI (id, tasarim, base64_prn) VALUES (?, ?, 1)',
      args: [id, Buffer.from(tasarim).toString('base64')],
    })),
    ...groups.flatMap((group) =>
      YAZICI_HEDEFLERI.map(({ yazicisablon_id, hedef_yazici, grup_adi }) => ({
        sql: 'INSERT INTO KULLANICI_YAZICISABLONLARI (yazicisablon_id, hedef_yazici, grup_adi) VALUES (?, ?, ?)',
        args: [yazicisablon_id, hedef_yazici, grup_adi === 'RAF' ? group : grup_adi],
      })),
    ),
  ]);
