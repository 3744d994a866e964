import { formatYYYYMMDD } from '../../base/dates';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { userText } from '../../domain/user';
import { storeWith } from '../changes';
import { db } from '../databases';
import { enqueue } from './queue';
import { queues } from './queues';

export const LAST_READING = 'son_arac_km_sorgu_tarih';

const DAY = 86_400_000;

const dayOf = (time: number): string => `${formatYYYYMMDD(new Date(time))} 00:00:00`;
const today = (): string => dayOf(Date.now());

/** Whether today's reading is still to be given. */
export function isOdometerDue(): boolean {
  // The clock had gone ahead, by more than a journey into another time zone does: that reading is today's.
  if (getlocalstorage(LAST_READING) > dayOf(Date.now() + DAY)) {
    setlocalstorage(LAST_READING, today());
  }
  return getlocalstorage(LAST_READING) < today();
}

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
