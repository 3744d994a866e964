import { isRecord } from '../../base/payload';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import { table } from '../tables';
import { isAmong, type QueueRecord, queued, refusedOf } from './queue';
import { queues } from './queues';

/*
 * Until the server has accepted a new card, its code may be another's there. A download then puts the
 * other's row in its place, and only the name tells the two apart.
 */

export const NEW_CUSTOMERS = {
  queue: queues.newCustomers,
  table: 'CARI_HESAPLAR',
  code: 'cari_kodu',
  name: 'cari_adi',
} as const;

export const NEW_ITEMS = {
  queue: queues.newItems,
  table: 'STOKLAR',
  code: 'stok_kodu',
  name: 'stok_adi',
} as const;

export type NewCards = typeof NEW_CUSTOMERS | typeof NEW_ITEMS;

export interface UnsentCard {
  of: NewCards;
  code: string;
  record: QueueRecord;
  /** Of the server's row with this code, once a download has brought one. */
  serverName: string | undefined;
}

async function described(tx: Runner, of: NewCards, record: QueueRecord): Promise<UnsentCard> {
  const code = String(record[of.code]);
  const row = await tx.row<{ name: string }>(
    `SELECT IFNULL(${of.name}, '') AS name FROM ${table(of.table)} WHERE ${of.code} = ? AND id > 0`,
    [code],
  );
  return { of, code, record, serverName: row?.name };
}

export async function unsentCardOf(
  tx: Runner,
  of: NewCards,
  code: string,
): Promise<UnsentCard | undefined> {
  const record = (await queued(tx, of.queue)).find((it) => it[of.code] === code);
  return record && described(tx, of, record);
}

export async function unsentCards(): Promise<UnsentCard[]> {
  const cards: UnsentCard[] = [];
  for (const of of [NEW_CUSTOMERS, NEW_ITEMS]) {
    for (const record of await queued(db, of.queue)) cards.push(await described(db, of, record));
  }
  return cards;
}

/** Under the same name the server's row is this very card, whose reply was lost. */
export const isAnothers = ({ of, record, serverName }: UnsentCard): boolean =>
  serverName !== undefined && serverName !== record[of.name];

/** The server has refused it, or its code has turned out to be another's: it may take a new one. */
export const isDisputed = async (tx: Runner, card: UnsentCard): Promise<boolean> =>
  isAnothers(card) || isAmong(card.of.queue, await refusedOf(tx, card.of.queue))(card.record);

/**
 * The records within `value`, at any depth, that name this card and not the server's row of its code.
 * One without a name goes by that of the record around it.
 */
export function mentionsOf(card: UnsentCard, value: unknown, outerName?: unknown): QueueRecord[] {
  if (Array.isArray(value)) return value.flatMap((it) => mentionsOf(card, it, outerName));
  if (!isRecord(value)) return [];
  const name = value[card.of.name] ?? outerName;
  const isServers = card.serverName !== undefined && name === card.serverName;
  const within = mentionsOf(card, Object.values(value), name);
  return value[card.of.code] === card.code && !isServers ? [value, ...within] : within;
}
