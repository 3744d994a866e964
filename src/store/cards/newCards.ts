import type { Engine, SqlValue } from '../../platform/database';
import { noted } from '../documents/over';
import { unsent } from '../import/unsentRows';
import {
  type ChangeQueue,
  COPIED,
  COPY,
  isAmong,
  listsOf,
  MAY_BE_KNOWN,
  overName,
  type QueueRecord,
  refusalsKey,
  sentKey,
} from '../queues/queue';
import { newCardsIn } from '../queues/queues';
import type { MasterTable } from '../schema/masterSchema';
import { type Card, cardOf, keyOf } from './card';
import { type Register, type RegisterName, registerOf, registers } from './registers';
import type { Meeting, OwnCard } from './verdict';

/* What the queues know of the cards that were made here, as the database worker reads and changes it. */

const COPIES: Readonly<Record<number, OwnCard['known']>> = {
  [COPY.BROUGHT]: 'restored',
  [COPY.TAKEN]: 'copied',
};

/** Whether the office has not accepted it yet. */
export const isUnsent = (engine: Engine, table: MasterTable, id: SqlValue): boolean =>
  engine.rows(`SELECT 1 FROM ${table} WHERE id = ? AND (${unsent(table)})`, [id]).length > 0;

/** Those that the office has or may have, as it got them. */
export function sentCards(
  engine: Engine,
  name: RegisterName,
  file = 'documents',
): ReadonlyMap<string, OwnCard> {
  const queue: ChangeQueue = newCardsIn[name];
  const records = engine.rows<{ record: string }>(
    `SELECT r.value AS record FROM ${file}.doc, json_each(_value) r
     WHERE _id = ? OR (_id = ? AND r.value ->> '${MAY_BE_KNOWN}')`,
    [sentKey(queue), refusalsKey(queue)],
  );
  const cards = records.map(({ record }): OwnCard => {
    const row = JSON.parse(record);
    return { ...cardOf(registers[name], row), known: COPIES[row[COPIED]] ?? 'sent' };
  });
  return new Map(cards.map((card) => [keyOf(card), card]));
}

/** For the queues: a record that is about this card. */
const recordOf = ({ code, within }: Register, card: Card) => ({
  [code]: card.code,
  ...(within && { [within]: card.cari_kodu }),
});

/** From now on these count as sent without an answer: they go up before others come down. */
export function ask(engine: Engine, name: RegisterName, cards: readonly Meeting[]): void {
  const queue: ChangeQueue = newCardsIn[name];
  const isAsked = isAmong(
    queue,
    cards.map(([card]) => recordOf(registers[name], card)),
  );
  const [sent] = engine.rows<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [
    sentKey(queue),
  ]);
  const records: QueueRecord[] = JSON.parse(sent?._value ?? '[]');
  const asked = records.map((it) => (isAsked(it) ? { ...it, [COPIED]: undefined } : it));
  engine.run('UPDATE doc SET _value = ? WHERE _id = ?', [JSON.stringify(asked), sentKey(queue)]);
}

/** The office has this new card already: it is no longer sent, and its row gives way to the one that comes. */
export function noteKnown(engine: Engine, name: RegisterName, card: Card, file?: string): void {
  const queue: ChangeQueue = newCardsIn[name];
  engine.run(noted('?'), [overName(queue, recordOf(registers[name], card))]);
  if (!queue.rows) forget(engine, queue, card.code, file);
  else if (!file)
    engine.run('UPDATE CARI_HESAP_ADRESLERI SET dl_pending = 1 WHERE id = ?', [card.id]);
}

function forget(engine: Engine, queue: ChangeQueue, code: string, file = 'documents'): void {
  engine.run(
    `UPDATE ${file}.doc SET _value = (SELECT json_group_array(json(value)) FROM json_each(_value) WHERE value ->> ? IS NOT ?)
     WHERE _id IN (SELECT value FROM json_each(?))`,
    [queue.identity[0], code, JSON.stringify(listsOf(queue))],
  );
}

/** Its maker may give it another code than the next free one, as if the office had sent it back. */
export function letChoose(
  engine: Engine,
  name: RegisterName,
  code: string,
  file = 'documents',
): void {
  if (name === 'addresses') return;
  const { key, identity } = newCardsIn[name];
  engine.run(
    `INSERT INTO ${file}.doc (_id, _value)
     SELECT ?, json_array(json(r.value)) FROM ${file}.doc d, json_each(d._value) r WHERE _id = ? AND r.value ->> ? = ?
     ON CONFLICT (_id) DO UPDATE SET _value = json_insert(_value, '$[#]', json(excluded._value -> 0))`,
    [refusalsKey(newCardsIn[name]), key, identity[0], code],
  );
}

/** What was accepted has come by now, or is gone: the office says no more about it. */
export function forgetAccepted(engine: Engine, table: MasterTable): void {
  const name = registerOf(table);
  if (!name) return;
  const { identity, key }: ChangeQueue = newCardsIn[name];
  const isIt = identity.map((member) => `o.${member} = r.value ->> '${member}'`).join(' AND ');
  engine.run(
    `UPDATE doc SET _value = (SELECT json_group_array(json(r.value)) FROM json_each(_value) r
       WHERE EXISTS (SELECT 1 FROM ${table} o WHERE ${isIt} AND (${unsent(table)})))
     WHERE _id = ? AND _value <> '[]'`,
    [sentKey({ key })],
  );
}
