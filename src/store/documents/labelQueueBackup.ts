import * as v from 'valibot';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { asNumber, asText, json, read } from '../../base/schemas';
import { getlocalstorage } from '../../base/storage';
import { storeChanges } from '../changes';
import { db } from '../databases';

/** What a label was made from. */
const Origin = v.object({
  grup_adi: asText,
  barkod: asText,
  stok_kodu: asText,
  eskiDepo: v.optional(v.string()),
  choice: v.object({
    colour: v.optional(v.number()),
    sizes: v.optional(v.array(v.number())),
    unit: v.optional(v.string()),
  }),
});

const QueuedLabel = v.object({
  uuid: v.string(),
  /** One copy: a label, or those of several variants. */
  data: v.union([v.string(), v.array(v.string())]),
  barkod: asText,
  stok_adi: asText,
  stok_kodu: asText,
  /** Copies still to print. */
  count: asNumber,
  url: asText,
  bluetoothAddr: asText,
  /** The warehouse whose price it bears. */
  depo: asText,
  /** Absent where an older version has queued it. */
  origin: v.optional(Origin),
});
export type QueuedLabel = v.InferOutput<typeof QueuedLabel>;

/** How far printing has come since the queue was saved whole, which would cost too much for every copy. */
const PROGRESS = 'etiket_kuyruk_ilerleme';
const Progress = v.object({ uuid: v.string(), count: v.number() });

/** When the queue was last saved, also if nothing was left of it. */
export const LABELS_SAVED = 'etiket_kuyruk_zamani';

export interface SavedQueue {
  items: QueuedLabel[];
  /** It only collects items for the back office: there is no printer. */
  sadece_evrak: boolean;
}

/** An empty queue leaves no row. */
export async function backupLabelPrintDoc({ items, sadece_evrak }: SavedQueue): Promise<void> {
  const now = formatYYYYMMDDTIME(new Date());
  const args = [now, JSON.stringify(items)];
  const statements =
    items.length === 0
      ? [{ sql: 'DELETE FROM etiket_kuyruk_yedek' }]
      : [
          {
            sql: `UPDATE etiket_kuyruk_yedek SET last_update = ?, icerik = ?
                  WHERE id = (SELECT MAX(id) FROM etiket_kuyruk_yedek)`,
            args,
          },
          {
            sql: `INSERT INTO etiket_kuyruk_yedek (last_update, icerik, sadece_evrak)
                  SELECT ?, ?, ? WHERE NOT EXISTS (SELECT 1 FROM etiket_kuyruk_yedek)`,
            args: [...args, Number(sadece_evrak)],
          },
        ];
  const noted = {
    sql: 'INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)',
    args: [LABELS_SAVED, now],
  };
  await storeChanges({ statements: [...statements, noted], values: { [PROGRESS]: undefined } });
}

/** Notes that this item has so many copies left, and that all before it are printed. */
export async function backupProgress({ uuid, count }: QueuedLabel): Promise<void> {
  await storeChanges({ values: { [PROGRESS]: JSON.stringify({ uuid, count }) } });
}

/** What is left to print; undefined when there is nothing, or it can't be read. */
export async function getLabelPrintDoc(): Promise<QueuedLabel[] | undefined> {
  const row = await db
    .row('SELECT icerik FROM etiket_kuyruk_yedek ORDER BY id DESC LIMIT 1')
    .catch(() => undefined);
  const saved = read(json(v.array(QueuedLabel)), row?.icerik) ?? [];
  const progress = read(json(Progress), getlocalstorage(PROGRESS));
  const reached = saved.findIndex(({ uuid }) => uuid === progress?.uuid);
  const items = saved
    .map((item, n) => (n === reached ? { ...item, ...progress } : item))
    .filter(({ count }, n) => n >= reached && count > 0);
  return items.length > 0 ? items : undefined;
}
