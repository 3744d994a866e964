import { formatYYYYMMDDTIME } from '../base/dates';
import { userText } from '../domain/user';
import { db } from '../store/databases';
import { PelmorAPI } from './online/api';

/** The server's time in its own format; the device's time when the server doesn't answer. */
export async function getCurDatetime(): Promise<string> {
  const local = formatYYYYMMDDTIME(new Date());
  try {
    const { data } = await PelmorAPI.GetServerTime();
    return data || local;
  } catch {
    return local;
  }
}

/** Logs a user activity. Never rejects; callers need not await it. */
export async function kullanici_hareket_logla(log_tipi: string, log_detay = ''): Promise<void> {
  const time = await getCurDatetime();
  try {
    await db.run(
      'INSERT INTO LOG (plasiyer_kodu, log_tipi, log_tarihi, log_detay) VALUES (?, ?, ?, ?)',
      [userText('plasiyer_kodu'), log_tipi, time, log_detay],
    );
  } catch (error) {
    console.error('Activity was not logged', error);
  }
}
