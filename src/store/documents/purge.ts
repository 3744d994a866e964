import { readDate } from '../../base/dates';
import { isRecord } from '../../base/payload';
import { anyList, json, read } from '../../base/schemas';
import { userNumber } from '../../domain/user';
import { db } from '../databases';
import { EVRAK_AKTARIM_DURUM } from './row';

const DAY = 86_400_000;

/** Deletes sent documents and change records that are older than the user's retention period. */
export async function gonderilenEvraklariSil(): Promise<void> {
  const days = userNumber('gonderilen_evraklari_sakla');
  if (days <= 0) return;
  // Documents that could not be deleted go at the next start.
  await Promise.all([purgeDocuments(days).catch(console.error), purgeArchives(days)]);
}

/** Whole days count. What has an unreadable date stays. */
const isOlder = (date: string, days: number): boolean =>
  Date.now() - readDate(date).getTime() >= days * DAY;

async function purgeDocuments(days: number): Promise<void> {
  const sent = await db.rows<{ id: number; tarih: string | null }>(
    'SELECT id, evrakTarih AS tarih FROM doc2 WHERE evrakAktarimDurum = ?',
    [EVRAK_AKTARIM_DURUM.AKTARILDI],
  );
  const old = sent.filter(({ tarih }) => tarih && isOlder(tarih, days)).map(({ id }) => id);
  await db.run('DELETE FROM doc2 WHERE id IN (SELECT value FROM json_each(?))', [
    JSON.stringify(old),
  ]);
}

/** Sent change records are listed oldest first; a list whose entries have no date is kept whole. */
const purgeArchives = (days: number) =>
  db.transaction(async (tx) => {
    const end = '_gonderilen';
    const archives = await tx.rows<{ _id: string; _value: string }>(
      'SELECT _id, _value FROM doc WHERE substr(_id, ?) = ?',
      [-end.length, end],
    );
    for (const { _id, _value } of archives) {
      const items = read(json(anyList), _value) ?? [];
      const undated = items.findIndex((item) => !dateOf(item));
      const dated = undated < 0 ? items.length : undated;
      const kept = items.filter((item, n) => n >= dated || !isOlder(dateOf(item), days));
      if (kept.length === items.length) continue;
      await tx.run('UPDATE doc SET _value = ? WHERE _id = ?', [JSON.stringify(kept), _id]);
    }
  });

const dateOf = (item: unknown): string => String((isRecord(item) && item.evrak_tarihi) || '');
