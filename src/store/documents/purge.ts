import { makePubSubContext } from '../../base/channel';
import { formatYYYYMMDD, formatYYYYMMDDTIME, readDate } from '../../base/dates';
import { isRecord } from '../../base/payload';
import { anyList, json, read } from '../../base/schemas';
import { userNumber } from '../../domain/user';
import { certainTime } from '../clock';
import { db } from '../databases';
import { forgetWaitingDays } from '../import/survivors';
import { forgetDays } from './dailySummary';
import { EVRAK_AKTARIM_DURUM } from './row';

const DAY = 86_400_000;

/** A user who keeps none may have sent them under another setting, or shows a till today's codes. */
const keptWhenSent = (): number => {
  const days = userNumber('gonderilen_evraklari_sakla');
  return days < 0 ? Number.POSITIVE_INFINITY : Math.max(days, 1);
};

/**
 * What the device keeps of the past, and for how many days. All else stays until it is sent or settled, and
 * for good what keeps a number or a payment from being used twice.
 */
const KEPT: readonly { days: () => number; drop: (before: Date) => unknown }[] = [
  { days: keptWhenSent, drop: purgeDocuments },
  { days: keptWhenSent, drop: purgeArchives },
  // Only today's is read, but a clock may have gone ahead and come back.
  { days: () => 7, drop: (before) => forgetDays(formatYYYYMMDD(before)) },
  { days: () => 7, drop: (before) => forgetWaitingDays(formatYYYYMMDD(before)) },
  // The log shows a month.
  { days: () => 31, drop: purgeActivity },
];

/** Some of what a list shows may be gone. */
export const onPurged = makePubSubContext();

/** Deletes what is older than it is kept, but nothing by a clock that has gone ahead. */
export async function gonderilenEvraklariSil(): Promise<void> {
  const due = KEPT.filter(({ days }) => Number.isFinite(days()));
  await Promise.all(due.map(({ days, drop }) => drop(new Date(certainTime() - days() * DAY))));
  onPurged.publish();
}

/** What has no readable date stays, and what could not be deleted goes at the next start. */
async function purgeDocuments(before: Date): Promise<void> {
  await db
    .run(
      `DELETE FROM doc2 WHERE evrakAktarimDurum = ? AND evrakTarih <= ?
         AND evrakTarih GLOB '[12][0-9][0-9][0-9]-*'`,
      [EVRAK_AKTARIM_DURUM.AKTARILDI, formatYYYYMMDDTIME(before)],
    )
    .catch(console.error);
}

/** Sent change records are listed oldest first; a list whose entries have no date is kept whole. */
function purgeArchives(before: Date): Promise<void> {
  return db.transaction(async (tx) => {
    const end = '_gonderilen';
    const archives = await tx.rows<{ _id: string; _value: string }>(
      'SELECT _id, _value FROM doc WHERE substr(_id, ?) = ?',
      [-end.length, end],
    );
    for (const { _id, _value } of archives) {
      const items = read(json(anyList), _value) ?? [];
      const undated = items.findIndex((item) => !dateOf(item));
      const dated = undated < 0 ? items.length : undated;
      // What has an unreadable date stays.
      const kept = items.filter((item, n) => n >= dated || !(readDate(dateOf(item)) <= before));
      if (kept.length === items.length) continue;
      await tx.run('UPDATE doc SET _value = ? WHERE _id = ?', [JSON.stringify(kept), _id]);
    }
  });
}

const dateOf = (item: unknown): string => String((isRecord(item) && item.evrak_tarihi) || '');

/** The last of each kind tells when a vehicle was last loaded. */
async function purgeActivity(before: Date): Promise<void> {
  await db.run(
    `DELETE FROM LOG WHERE log_tarihi < ?
       AND id NOT IN (SELECT max(id) FROM LOG GROUP BY log_tipi, plasiyer_kodu)`,
    [formatYYYYMMDDTIME(before)],
  );
}
