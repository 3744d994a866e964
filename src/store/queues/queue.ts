import * as v from 'valibot';
import { anyRecord, json } from '../../base/schemas';
import { type UserKey, userNumber } from '../../domain/user';
import type { Text } from '../../languages';
import type { Runner } from '../../platform/database';
import { countAccepted } from '../accepted';
import { db } from '../databases';
import { noteOver } from '../documents/over';
import type { MasterTable } from '../schema/masterSchema';
import { table } from '../tables';
import { EDITS, editStatement, type RowEdit } from './edits';

/*
 * Changes to master data wait here, written in the transaction of their row. The state of a record is in which of its
 * queue's lists it stands (`listsOf`), and with which mark:
 *
 * stands in        who has set it                      what its user sees        what follows
 * ---------------  ----------------------------------  ------------------------  -------------------------------------
 * `key`            its user, by a change               one more that waits       the next upload takes it; a download
 *                                                                                of cards sends new ones too
 * + `sentKey`      the upload that takes it            the same                  the office's answer; without one it
 *                                                                                goes up again
 *   MAY_BE_KNOWN   the office fails on this new card   the same                  it counts as refused once the office's
 *                  alone                                                         cards have come without it
 *   COPIED         a backup has taken this new card    the same                  it goes up like a new one, unless the
 *                  along, or has brought it from                                 office's cards show it to be there
 *                  another device
 * + `refusalsKey`  the office names it as refused,     its name in the results   it goes up again with each upload,
 *                  fails on this change alone, or has  of an upload, and how to  corrected or not
 *                  another card of this code           correct it
 * `sentKey` alone  the office accepts this new card    the card                  it is forgotten once the office's card
 *                                                                                has come
 * none             the office accepts this change      what he has changed       no restore brings it back
 *
 * A new card goes up as its maker has changed it by then. Once it may be at the office it stays as it was sent: a
 * change of it waits as a record of its own, and only while it is refused can it get another code. What is about it is
 * held back until it is accepted (`about`). New addresses wait as rows of their table, in place of `key`, which has the
 * refused ones (`rows`).
 */

export type QueueRecord = Record<string, unknown>;

/** Changes of one kind that wait for the back office, as a JSON list in the table `doc`. */
export interface ChangeQueue {
  key: string;
  /** The upload step that sends it, and its name there. */
  step: number;
  text: Text;
  /** The summary of an upload shows it only when this setting is on. */
  shownWith?: UserKey;
  /** The members that say what a record is about; the server's refusals are matched by them. */
  identity: readonly [string, ...string[]];
  /**
   * The tables of whose rows the server gets to know by it. Each has the condition for rows that exist only
   * here and that a download therefore keeps; null where a record just edits or deletes the server's rows.
   */
  tables: { readonly [T in MasterTable]?: string | null };
  /** For new cards: which of them has the card itself. */
  cardTable?: MasterTable;
  /**
   * What an edited row holds now, in the members of its record: the server wants more than the edit. For a new card,
   * only where a change of it waits: else it goes up as it was typed.
   */
  newest?(tx: Runner, record: QueueRecord): Promise<QueueRecord | undefined>;
  /** Where sent records are kept, and which: the last batch, all batches, or all accepted ones. */
  archive?: { key: string; keeps: 'batch' | 'batches' | 'accepted' };
  /** For records that wait as rows of a table. Its `key` then holds only the refused ones. */
  rows?(tx: Runner): Promise<QueueRecord[]>;
  /**
   * The cards that its records are about, by the queue of the new ones, whose identity they have in `by`. They are
   * held back until such a card is accepted: its code may be another's.
   */
  about?: { newCards: NewCardQueue; by: readonly string[] };
  /** For records that wait as rows of a table. */
  remove?(tx: Runner, record: QueueRecord): Promise<unknown>;
  /** For new cards: what was accepted stays known as it was sent until the office's row has come. */
  comesBack?: true;
  /** What follows on the device, in the same transaction, from an accepted record. */
  onAccepted?(tx: Runner, record: QueueRecord): Promise<unknown>;
  /** The same from one that the office doesn't take. */
  onRefused?(tx: Runner, record: QueueRecord): Promise<unknown>;
}

export type NewCardQueue = ChangeQueue & { cardTable: MasterTable };

/** For a condition: the values of a member of the records that wait under a key. */
export const waitingIn = (key: string, member: string): string =>
  `IN (SELECT q.value ->> '${member}' FROM doc, json_each(doc._value) q WHERE doc._id = '${key}')`;

/** An archive that is only appended to keeps this many of the latest records. */
const ARCHIVE_LIMIT = 1000;

const Records = json(v.array(anyRecord));

export async function readList(tx: Runner, key: string): Promise<QueueRecord[]> {
  const row = await tx.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [key]);
  return v.parse(Records, row?._value || '[]');
}

export const writeList = (tx: Runner, key: string, records: readonly QueueRecord[]) =>
  tx.run('INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)', [key, JSON.stringify(records)]);

/** The list of what the server has sent back. */
export const refusalsKey = ({ key, rows }: ChangeQueue): string =>
  rows ? key : `${key}_reddedilen`;
/** The list of what is on its way, or was sent and got no answer, as it went up. */
export const sentKey = ({ key }: Pick<ChangeQueue, 'key'>): string => `${key}_yanitsiz`;
/** The member of a new card on which the office has failed: it may have it all the same. */
export const MAY_BE_KNOWN = 'onceki_yanitsiz';
export const hasFailed = (record: QueueRecord): boolean => MAY_BE_KNOWN in record;
/** The member of a new card that another device may have sent, by way of a backup. The office's cards come first. */
export const COPIED = 'yedekten';
/** Its value says which way the card went. */
export const COPY = { BROUGHT: 1, TAKEN: 2 } as const;
const isCopied = (record: QueueRecord): boolean => COPIED in record;
/** The lists that name what a queue is about. */
export const listsOf = (queue: ChangeQueue): string[] => [
  queue.key,
  refusalsKey(queue),
  sentKey(queue),
];

/** The server may return a number as a text. */
const identityBy = (members: readonly string[], record: QueueRecord): string =>
  JSON.stringify(members.map((member) => String(record[member] ?? '')));
export const identityOf = ({ identity }: ChangeQueue, record: QueueRecord) =>
  identityBy(identity, record);

/** Under which the device remembers that a change is over. */
export const overName = (queue: ChangeQueue, record: QueueRecord): string =>
  `${queue.key}:${identityOf(queue, record)}`;

/** What a record that is over was about. */
export const identified = ({ key, identity }: ChangeQueue, name: string): QueueRecord => {
  const values: string[] = JSON.parse(name.slice(key.length + 1));
  return Object.fromEntries(identity.map((member, n) => [member, values[n]]));
};

/** Tests whether a record is about the same thing as one of `records`. */
export function isAmong(queue: ChangeQueue, records: readonly QueueRecord[]) {
  const identities = new Set(records.map((record) => identityOf(queue, record)));
  return (record: QueueRecord): boolean => identities.has(identityOf(queue, record));
}

/** What waits, oldest first. */
export const queued = (tx: Runner, queue: ChangeQueue): Promise<QueueRecord[]> =>
  queue.rows?.(tx) ?? readList(tx, queue.key);

/**
 * What waits, in two lists: what has not been sent yet, and what has and is still here, the longest untried first.
 * Neither has what is held back for a new card; that is counted.
 */
export async function sendable(tx: Runner, queue: ChangeQueue) {
  const all = await queued(tx, queue);
  const { newCards, by } = queue.about ?? {};
  const cards = new Set(
    newCards && (await queued(tx, newCards)).map((card) => identityOf(newCards, card)),
  );
  const records = all.filter((record) => !by || !cards.has(identityBy(by, record)));
  const sent = (await readList(tx, sentKey(queue))).filter((it) => !isCopied(it));
  const tried = [...(await refusedOf(tx, queue)), ...sent];
  const turns = new Map(tried.map((record, n) => [identityOf(queue, record), n]));
  const turnOf = (record: QueueRecord) => turns.get(identityOf(queue, record)) ?? -1;
  return {
    untried: records.filter((record) => turnOf(record) < 0),
    failed: records
      .filter((record) => turnOf(record) >= 0)
      .sort((one, other) => turnOf(one) - turnOf(other)),
    heldBack: all.length - records.length,
  };
}

/** New cards that the server can't have yet go up as they are by now. */
async function renew(tx: Runner, queue: ChangeQueue): Promise<void> {
  if (!queue.comesBack || !queue.newest) return;
  const sent = (await readList(tx, sentKey(queue))).filter((it) => !isCopied(it));
  const mayBeThere = isAmong(queue, [...sent, ...(await refusedOf(tx, queue)).filter(hasFailed)]);
  const records: QueueRecord[] = [];
  for (const record of await queued(tx, queue)) {
    const newest = mayBeThere(record) ? {} : await queue.newest(tx, record);
    const known = Object.entries(newest ?? {}).filter(([member]) => member in record);
    records.push({ ...record, ...Object.fromEntries(known) });
  }
  await writeList(tx, queue.key, records);
}

/**
 * What goes up next of these records, as the server gets it. From here on a new card may be known there, also
 * when no answer comes: it goes again as it is, and what is changed about it waits as a change of its own.
 */
export const takeForSending = (queue: ChangeQueue, records: readonly QueueRecord[]) =>
  db.transaction(async (tx) => {
    await renew(tx, queue);
    const taken = (await queued(tx, queue)).filter(isAmong(queue, records));
    const isTaken = isAmong(queue, taken);
    const before = (await readList(tx, sentKey(queue))).filter((it) => !isTaken(it));
    await writeList(tx, sentKey(queue), [...before, ...taken]);
    if (queue.comesBack) {
      // It may get in this time: until there is word of that, nobody may give it another code.
      const refused = (await refusedOf(tx, queue)).filter((it) => !isTaken(it));
      await writeList(tx, refusalsKey(queue), refused);
    }
    const wire: QueueRecord[] = [];
    for (const record of taken) wire.push(await outgoing(tx, queue, record));
    return { taken, wire };
  });

/** Whether the server may know a record that it has not accepted yet. */
export const wasSent = async (tx: Runner, queue: ChangeQueue, record: QueueRecord) =>
  isAmong(queue, await readList(tx, sentKey(queue)))(record);

/** What the server refused when it was last sent, and has not been replaced or taken back since. */
export const refusedOf = (tx: Runner, queue: ChangeQueue): Promise<QueueRecord[]> =>
  readList(tx, refusalsKey(queue));

/**
 * Queues a record; call it in the transaction that writes its row. An earlier record about the same
 * thing stays (`append`, unless the server refused it), goes into this one (`merge`) or gives its place
 * (`rewrite`). A rewritten record counts as refused until the server has answered again.
 */
export async function enqueue(
  tx: Runner,
  queue: ChangeQueue,
  record: QueueRecord,
  mode: 'append' | 'merge' | 'rewrite' = 'append',
): Promise<void> {
  const isSame = isAmong(queue, [record]);
  const wasRefused = mode !== 'rewrite' && (await forgetRefusal(tx, queue, record));
  const waiting = await queued(tx, queue);
  const goes = mode === 'append' && !wasRefused ? () => false : isSame;
  const edits = [...waiting.filter(goes), record].flatMap(editsOf);
  const records = waiting.filter((it) => !goes(it));
  const place = mode === 'rewrite' ? waiting.findIndex(isSame) : -1;
  const whole = edits.length > 0 ? { ...record, [EDITS]: edits } : record;
  records.splice(place < 0 ? records.length : place, 0, whole);
  await writeList(tx, queue.key, records);
}

const editsOf = (record: QueueRecord): unknown[] =>
  Array.isArray(record[EDITS]) ? record[EDITS] : [];

/** Writes an edit into its row here. 0: there is none. */
export async function writeRow(tx: Runner, edit: RowEdit): Promise<number> {
  const { sql, args } = editStatement(table(edit.table), edit);
  return (await tx.run(sql, args)).changes;
}

/** Queues edits whose rows are written already. What the server wants beside them is read when they are sent. */
export const enqueueEdits = async (
  tx: Runner,
  queue: ChangeQueue,
  record: QueueRecord,
  edits: readonly RowEdit[],
  mode: 'append' | 'merge' = 'append',
): Promise<void> =>
  enqueue(tx, queue, { ...record, ...(await queue.newest?.(tx, record)), [EDITS]: edits }, mode);

async function outgoing(
  tx: Runner,
  queue: ChangeQueue,
  { [EDITS]: edits, ...record }: QueueRecord,
): Promise<QueueRecord> {
  return edits ? { ...record, ...(await queue.newest?.(tx, record)) } : record;
}

/** Takes back what waits about the same thing as `record`. */
export async function dequeue(tx: Runner, queue: ChangeQueue, record: QueueRecord): Promise<void> {
  await forgetRefusal(tx, queue, record);
  if (queue.rows) return void (await queue.remove?.(tx, record));
  const isSame = isAmong(queue, [record]);
  const others = (await queued(tx, queue)).filter((it) => !isSame(it));
  await writeList(tx, queue.key, others);
}

/** It may be right now. False: nothing about it had been sent back. */
export async function forgetRefusal(tx: Runner, queue: ChangeQueue, record: QueueRecord) {
  const isSame = isAmong(queue, [record]);
  const refused = await refusedOf(tx, queue);
  const others = refused.filter((it) => !isSame(it));
  if (others.length === refused.length) return false;
  await writeList(tx, refusalsKey(queue), others);
  return true;
}

/**
 * Applies the server's answer to a batch in one transaction. Only accepted records leave the queue, so
 * whatever was queued or rewritten during the request stays. `wire` is the batch as the server got it.
 */
export const settle = (
  queue: ChangeQueue,
  sent: readonly QueueRecord[],
  refused: readonly QueueRecord[],
  wire = sent,
): Promise<void> =>
  db.transaction(async (tx) => {
    const isRefused = isAmong(queue, refused);
    const accepted = sent.filter((record) => !isRefused(record));
    if (!queue.rows) {
      await writeList(tx, queue.key, without(await queued(tx, queue), accepted));
    }
    const isSent = isAmong(queue, sent);
    const taken = await readList(tx, sentKey(queue));
    const stays = (it: QueueRecord) => !isSent(it) || (queue.comesBack && !isRefused(it));
    await writeList(tx, sentKey(queue), taken.filter(stays));
    // What other requests brought back stays refused.
    await writeList(tx, refusalsKey(queue), [
      ...(await refusedOf(tx, queue)).filter((it) => !isSent(it)),
      ...sent.filter(isRefused),
    ]);
    for (const record of sent.filter(isRefused)) {
      if (await isAboutNothing(tx, queue, record)) await dequeue(tx, queue, record);
      await queue.onRefused?.(tx, record);
    }

    for (const record of accepted) {
      await noteOver(tx, overName(queue, record));
      await queue.onAccepted?.(tx, record);
    }
    for (const { sql, args } of countAccepted(Object.keys(queue.tables) as MasterTable[]))
      await tx.run(sql, args);
    await archive(
      tx,
      queue,
      wire,
      wire.filter((record) => !isRefused(record)),
    );
  });

/**
 * The office fails on this record, and on nothing else: its maker gets it back. A new card waits for that until the
 * office's cards have come without it. Given another code before, it could be there twice.
 */
export const noteFailure = (queue: ChangeQueue, record: QueueRecord): Promise<void> =>
  queue.comesBack
    ? db.transaction(async (tx) => {
        const isIt = isAmong(queue, [record]);
        const sent = await readList(tx, sentKey(queue));
        const marked = sent.map((it) => (isIt(it) ? { ...it, [MAY_BE_KNOWN]: 1 } : it));
        await writeList(tx, sentKey(queue), marked);
      })
    : settle(queue, [record], [record]);

/** The office's cards have come, and those on which it has failed are not among them. */
export const giveBackFailed = (queue: ChangeQueue): Promise<void> =>
  db.transaction(async (tx) => {
    const sent = await readList(tx, sentKey(queue));
    const failed = sent.filter(hasFailed);
    if (failed.length === 0) return;
    const others = sent.filter((it) => !hasFailed(it));
    await writeList(tx, sentKey(queue), others);
    const refused = await refusedOf(tx, queue);
    const isBack = isAmong(queue, refused);
    await writeList(tx, refusalsKey(queue), [...refused, ...failed.filter((it) => !isBack(it))]);
    for (const record of failed) await queue.onRefused?.(tx, record);
  });

/** The card is gone, here as at the server: it would be refused for ever. */
async function isAboutNothing(tx: Runner, { about }: ChangeQueue, record: QueueRecord) {
  if (!about) return false;
  const { identity, cardTable } = about.newCards;
  const name = table(cardTable);
  const row = await tx.row<{ isThere: number }>(
    `SELECT EXISTS (SELECT 1 FROM ${name} WHERE ${identity.map((it) => `${it} = ?`).join(' AND ')})
       AS isThere FROM ${name} LIMIT 1`,
    about.by.map((member) => String(record[member])),
  );
  // Before the first download nobody can say.
  return row?.isThere === 0;
}

/** Each of `taken` removes one equal record: the same change may have been queued again. */
function without(records: readonly QueueRecord[], taken: readonly QueueRecord[]): QueueRecord[] {
  const counts = new Map<string, number>();
  for (const text of taken.map((it) => JSON.stringify(it))) {
    counts.set(text, (counts.get(text) ?? 0) + 1);
  }
  return records.filter((record) => {
    const text = JSON.stringify(record);
    const count = counts.get(text) ?? 0;
    counts.set(text, count - 1);
    return count <= 0;
  });
}

async function archive(
  tx: Runner,
  queue: ChangeQueue,
  sent: readonly QueueRecord[],
  accepted: readonly QueueRecord[],
): Promise<unknown> {
  if (!queue.archive) return;
  const { key, keeps } = queue.archive;
  if (userNumber('gonderilen_evraklari_sakla') === 0) return writeList(tx, key, []);
  if (keeps === 'batch') return writeList(tx, key, sent);
  const all = [...(await readList(tx, key)), ...(keeps === 'accepted' ? accepted : sent)];
  return writeList(tx, key, all.slice(-ARCHIVE_LIMIT));
}
