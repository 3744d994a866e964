import * as v from 'valibot';
import { formatYYYYMMDD } from '../../base/dates';
import { anyList, json } from '../../base/schemas';
import { getlocalstorage, storeTogether } from '../../base/storage';
import { userText } from '../../domain/user';
import { db } from '../databases';

const READINGS = 'hafiza_arac_km_sorgu_listesi';
const LAST_DAY = 'son_arac_km_sorgu_tarih';

const today = (): string => `${formatYYYYMMDD(new Date())} 00:00:00`;

/** Whether today's reading is still to be given. */
export const isOdometerDue = (): boolean => getlocalstorage(LAST_DAY) < today();

/** The plates of the vehicles that the user may drive. */
export async function userPlates(): Promise<string[]> {
  const plates = await db.rows<{ plaka: string }>(
    `SELECT plaka FROM PLAKALAR WHERE id IN (SELECT plaka_id FROM KULLANICI_PLAKALAR)
     ORDER BY rowid`,
  );
  return plates.map(({ plaka }) => plaka);
}

export const isOdometerReading = (typed: string): boolean =>
  /^\d+$/.test(typed) && Number(typed) > 0;

/** Queues the day's reading for upload and marks the day as done, in one transaction. */
export async function storeOdometerReading(plaka: string, km_bilgi: string): Promise<void> {
  const tarih = today();
  await storeTogether({ [LAST_DAY]: tarih }, (statements) =>
    db.transaction(async (tx) => {
      const queue = await tx.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [
        READINGS,
      ]);
      const readings = v.parse(json(anyList), queue?._value || '[]');
      readings.push({ kullanici: userText('kullanici_adi'), km_bilgi, plaka, tarih });
      await tx.run('INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)', [
        READINGS,
        JSON.stringify(readings),
      ]);
      for (const { sql, args } of statements) await tx.run(sql, args);
    }),
  );
}
