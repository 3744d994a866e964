import { formatYYYYMMDD } from '../../base/dates';
import { getlocalstorage } from '../../base/storage';
import { userText } from '../../domain/user';
import { storeWith } from '../changes';
import { db } from '../databases';
import { enqueue } from './queue';
import { queues } from './queues';

export const LAST_READING = 'son_arac_km_sorgu_tarih';

const today = (): string => `${formatYYYYMMDD(new Date())} 00:00:00`;

/** Whether today's reading is still to be given. */
export const isOdometerDue = (): boolean => getlocalstorage(LAST_READING) < today();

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
  const reading = { kullanici: userText('kullanici_adi'), km_bilgi, plaka, tarih };
  await storeWith({ values: { [LAST_READING]: tarih } }, (tx) =>
    enqueue(tx, queues.odometerReadings, reading),
  );
}
