import type { ChangeQueue } from '../queues/queue';
import { queues } from '../queues/queues';
import type { MasterTable } from '../schema/masterSchema';

/** Rows that no queue sends and that must stay: forgotten, a vehicle could be loaded twice on a day. */
const LOADED = `log_tipi IN ('EVRAK_KAYIT_ARACY', 'EVRAK_KAYIT_ARACB')`;

const unsentRows = new Map<string, string>([['LOG', LOADED]]);
for (const { tables } of Object.values<ChangeQueue>(queues)) {
  for (const [table, condition] of Object.entries(tables)) {
    if (!condition) continue;
    const other = unsentRows.get(table);
    unsentRows.set(table, other ? `(${other}) OR (${condition})` : condition);
  }
}

/** Where a document file keeps them while nobody is signed in: JSON lists, by their tables. */
export const UNSENT_ROWS = 'gonderilmemis_kayitlar';
/** Likewise the cards that waiting documents name: the office may give them other codes meanwhile. */
export const NAMED_CARDS = 'belgelerdeki_kartlar';
/** Likewise a user's day, by his name. */
export const USER_DAY = 'kullanici_gunu:';

/**
 * The condition for the rows of a table, or of its twin, that were made or confirmed here and that the back
 * office lacks: they exist nowhere else and must never be deleted. Undefined when it has none. (Text ids
 * also sort below 0.)
 */
export const unsent = (table: MasterTable): string | undefined =>
  unsentRows.get(table.replace(/_Guid$/, ''));
