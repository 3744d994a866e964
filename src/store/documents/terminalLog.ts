import { formatYYYYMMDDTIME } from '../../base/dates';
import { DEPO_SEVK_ISLEM_TIPI } from '../../domain/enums';
import { userText } from '../../domain/user';
import type { Statement } from '../../platform/database';
import { db } from '../databases';

/** Log types under which loading and unloading a vehicle is noted. */
export const VEHICLE_LOG: Readonly<Record<number, string>> = {
  [DEPO_SEVK_ISLEM_TIPI.ARAC_YUKLEME]: 'EVRAK_KAYIT_ARACY',
  [DEPO_SEVK_ISLEM_TIPI.ARAC_BOSALTMA]: 'EVRAK_KAYIT_ARACB',
};

/**
 * Logs a vehicle load or unload, in the transaction that stores the transfer. `log_tarihi` is the
 * server's time, so changing the device's clock does not get round the once-a-day rule.
 */
export const son_aracyb_har_kaydet = (
  log_tipi: string,
  evrakUUID: string,
  log_tarihi: string,
): Statement => ({
  sql: `INSERT INTO LOG (plasiyer_kodu, log_tipi, log_tarihi, log_detay)
        SELECT ?, ?, ?, CAST(max(id) AS TEXT) FROM doc2 WHERE evrakUUID = ?`,
  args: [userText('plasiyer_kodu'), log_tipi, log_tarihi, evrakUUID],
});

/** Deletes that log entry: part of the transaction that deletes the transfer. */
export const son_aracyb_har_sil = (log_tipi: string, id: number): Statement => ({
  sql: 'DELETE FROM LOG WHERE log_tipi = ? AND log_detay = ?',
  args: [log_tipi, String(id)],
});

/** When the user last loaded or unloaded a vehicle. */
export async function son_aracyb_har_tarih_getir(log_tipi: string): Promise<string | undefined> {
  const row = await db.row<{ log_tarihi: string }>(
    `SELECT log_tarihi FROM LOG WHERE log_tipi = ? AND plasiyer_kodu = ? ORDER BY id DESC LIMIT 1`,
    [log_tipi, userText('plasiyer_kodu')],
  );
  return row?.log_tarihi;
}

const MASK = '***';
const SECRET = /^(pin|password|parola|fingerprint)$/i;
const PICTURE = /image|picture/i;
/** Matches a secret in a text that is not valid JSON. */
const SECRET_INSIDE = /\b(pin|password|parola|fingerprint)\b["'\\]*\s*[:=]/i;

const KEPT_ROWS = 500;
const LONGEST_DETAIL = 20_000;

/** Requests embed other requests as JSON text, so texts are masked too. */
function masked(value: unknown, name = ''): unknown {
  if (SECRET.test(name)) return MASK;
  if (typeof value === 'string') return PICTURE.test(name) ? MASK : maskedText(value);
  if (Array.isArray(value)) return value.map((item) => masked(item, name));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([key, it]) => [key, masked(it, key)]));
}

function maskedText(text: string): string {
  const start = text.search(/[{[]/);
  if (start >= 0) {
    try {
      const json = JSON.stringify(masked(JSON.parse(text.slice(start))));
      return maskedText(text.slice(0, start)) + json;
    } catch {
      // No JSON, or a part of it.
    }
  }
  return SECRET_INSIDE.test(text) ? MASK : text;
}

/** Logs an exchange with the payment terminal. Never rejects; callers need not await it. */
export async function terminal_hareket_log(log_tipi: string, detay: object = {}): Promise<void> {
  const now = new Date();
  const text = JSON.stringify(masked(detay));
  const log_detay =
    text.length > LONGEST_DETAIL ? JSON.stringify({ data: text.slice(0, LONGEST_DETAIL) }) : text;
  try {
    await db.batch([
      {
        sql: `INSERT INTO LOG (plasiyer_kodu, log_tipi, log_tarihi, log_detay, zaman_dilimi)
              VALUES (?, ?, ?, ?, ?)`,
        args: [
          userText('plasiyer_kodu'),
          log_tipi,
          formatYYYYMMDDTIME(now),
          log_detay,
          now.getHours() - now.getUTCHours(),
        ],
      },
      {
        sql: `DELETE FROM LOG WHERE log_tipi = ?1 AND id <=
              (SELECT id FROM LOG WHERE log_tipi = ?1 ORDER BY id DESC LIMIT 1 OFFSET ?2)`,
        args: [log_tipi, KEPT_ROWS],
      },
    ]);
  } catch (error) {
    console.error('Terminal traffic was not logged', error);
  }
}
