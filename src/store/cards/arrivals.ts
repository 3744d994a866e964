import type { Engine, Jobs, Row, SqlValue } from '../../platform/database';
import { NEXT_NUMBER } from '../customers/addressNumbers';
import { FREE_IDS, isMadeHere } from '../deviceRow';
import { noted, noteRecodings } from '../documents/over';
import { NAMED_CARDS, UNSENT_ROWS, unsent } from '../import/unsentRows';
import type { Rows } from '../import/values';
import {
  type ChangeQueue,
  isAmong,
  listsOf,
  MAY_BE_KNOWN,
  overName,
  type QueueRecord,
  RESTORED,
  refusalsKey,
  sentKey,
} from '../queues/queue';
import { newCardsIn } from '../queues/queues';
import type { MasterTable } from '../schema/masterSchema';
import {
  effective,
  folded,
  isCodeNamed,
  type Recoded,
  type Recoding,
  recodeBackup,
  recodeCards,
  recodeInDocuments,
} from './recoding';
import {
  GIVEN,
  type Register,
  type RegisterName,
  registerNames,
  registerOf,
  registers,
} from './registers';

/*
 * A downloaded card may have another code than here, or one that another card has here. Seen before the rows go
 * in, all that names a card follows it, and nothing changes hands. The database worker runs this.
 */

interface Card {
  id: SqlValue;
  code: string;
  /** Of an address. */
  cari_kodu: string;
  /** What tells it from others of its code; the name comes first. */
  facts: readonly unknown[];
  /** The same as the office has given them, where they were changed here. */
  given?: readonly unknown[] | undefined;
  /** The representative, where the register has one. */
  maker: string;
  /** A backup of another device has brought it: that one may have sent it. */
  isRestored?: boolean;
}

/** A card here whose code another has from now on, or which gets another. */
interface Met extends Card {
  /** The card that comes. */
  other: Card;
}

const text = (value: unknown) => String(value ?? '');

const columnsOf = ({ code, within, facts }: Register): string[] => [
  'id',
  code,
  ...(within ? [within] : []),
  ...facts,
  GIVEN,
];

const cardBy = ({ code, within, facts }: Register, get: (column: string) => unknown): Card => ({
  id: (get('id') ?? null) as SqlValue,
  code: text(get(code)),
  cari_kodu: within ? text(get(within)) : '',
  facts: facts.map(get),
  given: get(GIVEN) ? JSON.parse(text(get(GIVEN))) : undefined,
  maker: text(get('plasiyer_kodu')),
});
const cardOf = (register: Register, row: Readonly<Record<string, unknown>>): Card =>
  cardBy(register, (column) => row[column]);

function comingIn(register: Register, { members, values }: Rows): Card[] {
  const places = new Map(members.map((member, n) => [member.toLowerCase(), n]));
  return values.map((row) => cardBy(register, (column) => row[places.get(column) ?? -1]));
}

/** One card, seen from two sides. An empty field tells nothing; the branches of a chain share their tax number. */
const isSame = (one: Card, other: Card): boolean =>
  [one.facts, one.given].some((facts) =>
    facts?.every((fact, n) => {
      const [own, others] = [folded(fact), folded(other.facts[n])];
      return !own || !others || own === others;
    }),
  );

const wordsOf = ({ facts: [name] }: Card) => folded(name).split(/[^\p{L}\p{N}]+/u);
/** Whether the office may have made this one of a card that it was sent. It may have completed the name. */
const isMadeOf = (sent: Card, other: Card): boolean =>
  isSame(sent, other) || wordsOf(sent).every((word) => !word || wordsOf(other).includes(word));

/** The condition for the card `?1` of the customer `?2`. */
const whichIn = ({ code, within }: Register): string => `${code} = ?1 AND ${within ?? `''`} = ?2`;
const keyOf = ({ code, cari_kodu }: Pick<Card, 'code' | 'cari_kodu'>) => `${cari_kodu}\n${code}`;

/** Cards that come, as SQL reads many of them: their ids by `keyOf`. */
const listed = (cards: Iterable<Card>): string =>
  `{${Array.from(cards, (card) => `${JSON.stringify(keyOf(card))}:${JSON.stringify(card.id)}`)}}`;
/** For SQL: the code of a listed card `n`, and whether the card `o` here belongs to the same customer. */
const LISTED_CODE = 'substr(n.key, instr(n.key, char(10)) + 1)';
const hasSameOwner = ({ within }: Register): string =>
  within ? `o.${within} = substr(n.key, 1, instr(n.key, char(10)) - 1)` : 'TRUE';

/**
 * Brings what is here in line with the cards that are about to be stored. Undefined: only the office can say whose a
 * code is, so a new card goes up first.
 */
export function followArrivals(
  engine: Engine,
  table: MasterTable,
  rows: Rows,
): Recoded[] | undefined {
  const name = registerOf(table);
  if (!name) return [];
  const register: Register = registers[name];
  const coming = comingIn(register, rows);
  const { code, within } = register;
  const byKey = new Map(coming.map((card) => [keyOf(card), card]));
  const list = listed(byKey.values());
  const own = columnsOf(register).map((column) => `o.${column}`);
  const meet = (on: string): Met[] =>
    engine
      .rows<Row & { listed: string }>(
        `SELECT n.key AS listed, ${own} FROM json_each(?) n CROSS JOIN ${table} o
         ON ${on} AND ${hasSameOwner(register)}`,
        [list],
      )
      .map((row) => ({ ...cardOf(register, row), other: byKey.get(row.listed) as Card }));

  const recodings: Recoding[] = [];
  const recode = ({ code: from, cari_kodu }: Card, to: string, more: Partial<Recoding> = {}) =>
    recodings.push({ from, to, ...(within && { cari_kodu }), ...more });
  const sent = sentCards(engine, name);
  const isNew = (card: Card) => isMadeHere(card) && isUnsent(engine, table, card.id);
  const bySameCode = () => meet(`o.${code} = ${LISTED_CODE} AND o.id <> n.value`);
  const sameCode = bySameCode();
  const sameId = meet(`o.id = n.value AND o.${code} <> ${LISTED_CODE}`);
  const haveMoved = haveIdsMoved(
    sameId,
    sameCode.filter((card) => !isMadeHere(card) && isSame(card, card.other)),
  );
  if (haveMoved) {
    // Others' rows are about to take these places.
    engine.run(
      `UPDATE ${table} SET id = ${FREE_IDS} + rowid WHERE id IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(sameId.map(({ id }) => id))],
    );
    engine.run(`UPDATE SILINEN_KARTLAR SET id = '' WHERE tablo = ?`, [register.table]);
  }
  const recoded = [...(haveMoved ? [] : sameId), ...recodedSince(engine, table, sent, coming)];
  const isRecoded = new Set(recoded.map(({ id }) => id));
  const met = (haveMoved ? bySameCode() : sameCode).filter(({ id }) => !isRecoded.has(id));
  const open = met.filter((card) => {
    const known = isNew(card) ? sent.get(keyOf(card)) : undefined;
    return known?.isRestored && !isSame(known, card.other) && isMadeOf(known, card.other);
  });
  if (open.length > 0) {
    ask(engine, name, open);
    return undefined;
  }

  for (const card of recoded) {
    if (isNew(card)) noteKnown(engine, name, card);
    recode(card, card.other.code);
  }
  engine.run(
    `DELETE FROM KODSUZ_KARTLAR WHERE tablo = ? AND id IN (SELECT value || '' FROM json_each(?))`,
    [table, JSON.stringify(recoded.map(({ id }) => id))],
  );

  const isFree = freeCodes(engine, table, register, coming);
  for (const card of met) {
    const isOwn = isNew(card);
    // What the office has accepted under this code comes under it.
    if (isMadeHere(card) && !isOwn) continue;
    const known = sent.get(keyOf(card));
    const isBack = isOwn
      ? known && isMadeOf(known, card.other)
      : haveMoved || isSame(card, card.other);
    if (isBack) {
      if (isOwn) noteKnown(engine, name, card);
      // Nothing else keeps the two from standing side by side.
      else if (within) {
        engine.run(`UPDATE OR REPLACE ${table} SET id = ? WHERE id = ?`, [card.other.id, card.id]);
      }
    } else if (isOwn) {
      recode(card, isFree(card), { isNew: true });
    } else {
      recode(card, noCode(engine, table, register, card));
      if (within) engine.run(`DELETE FROM ${table} WHERE id = ?`, [card.id]);
      else engine.run('INSERT INTO KODSUZ_KARTLAR (tablo, id) VALUES (?, ?)', [table, card.id]);
    }
  }
  for (const card of withLostCode(engine, table, name, byKey)) {
    recode(card, noCode(engine, table, register, card), { unlessNamed: text(card.facts[0]) });
  }
  const done = recodeCards(engine, name, recodings);
  for (const { to } of recodings.filter(({ isNew }) => isNew)) letChoose(engine, name, to);
  return [done];
}

/**
 * Whether ids are others' now, as after the office has rebuilt its database: then a card is known by its code alone.
 * `stay` come with their codes and facts under other ids.
 */
function haveIdsMoved(sameId: readonly Met[], stay: readonly Met[]): boolean {
  const known = new Set(stay.flatMap(({ id, other }) => [id, keyOf(other)]));
  // Two cards of one name may have changed their codes.
  return sameId.some(
    (card) => (known.has(card.id) || known.has(keyOf(card.other))) && !isSame(card, card.other),
  );
}

/**
 * The new cards that the office has or may have, as it got them. Only those can come back under another id; any
 * other card of the same code is another's.
 */
function sentCards(engine: Engine, name: RegisterName, file = 'documents'): Map<string, Card> {
  const queue: ChangeQueue = newCardsIn[name];
  const records = engine.rows<{ record: string }>(
    `SELECT r.value AS record FROM ${file}.doc, json_each(_value) r
     WHERE _id = ? OR (_id = ? AND r.value ->> '${MAY_BE_KNOWN}')`,
    [sentKey(queue), refusalsKey(queue)],
  );
  const cards = records.map(({ record }): Card => {
    const row = JSON.parse(record);
    return { ...cardOf(registers[name], row), isRestored: RESTORED in row };
  });
  return new Map(cards.map((card) => [keyOf(card), card]));
}

/** What perhaps never went up is no colleague's card of the same name. */
const mayHaveMade = ({ isRestored, maker }: Card, other: Card): boolean =>
  !isRestored || !maker || !other.maker || maker === other.maker;

/** Cards that the office has accepted, or may have, and given another code before their rows have come. */
function recodedSince(
  engine: Engine,
  table: MasterTable,
  sent: ReadonlyMap<string, Card>,
  coming: readonly Card[],
): Met[] {
  const register: Register = registers[registerOf(table) as RegisterName];
  const isKnown = ({ id }: Card) =>
    engine.rows(`SELECT 1 FROM ${table} WHERE id = ?`, [id]).length > 0;
  return [...sent.values()].flatMap((card): Met[] => {
    const like = coming.filter(
      (it) => it.cari_kodu === card.cari_kodu && isSame(card, it) && mayHaveMade(card, it),
    );
    if (like.length === 0 || like.some(({ code }) => code === card.code)) return [];
    const [row] = engine.rows<{ id: SqlValue }>(
      `SELECT id FROM ${table} WHERE ${whichIn(register)} AND id < 0 AND (?3 OR NOT (${unsent(table)}))`,
      [card.code, card.cari_kodu, Number(card.isRestored)],
    );
    const [other, ...others] = row ? like.filter((it) => !isKnown(it)) : [];
    return row && other && others.length === 0 ? [{ ...card, id: row.id, other }] : [];
  });
}

/** All cards have come, and these under no code: the office has deleted them. */
export function leftBehind(engine: Engine, table: MasterTable): SqlValue[] {
  const rows = engine.rows<{ id: SqlValue }>('SELECT id FROM KODSUZ_KARTLAR WHERE tablo = ?', [
    table,
  ]);
  engine.run('DELETE FROM KODSUZ_KARTLAR WHERE tablo = ?', [table]);
  return rows.map(({ id }) => id);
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

const isUnsent = (engine: Engine, table: MasterTable, id: SqlValue): boolean =>
  engine.rows(`SELECT 1 FROM ${table} WHERE id = ? AND (${unsent(table)})`, [id]).length > 0;

/** A code that no card has: the office sends back what names this one, unless it comes under another yet. */
function noCode(engine: Engine, table: MasterTable, register: Register, card: Card): string {
  if (register.within) return '0';
  const isAnothers = (code: string) =>
    engine.rows(`SELECT 1 FROM ${table} WHERE ${register.code} = ? AND id <> ?`, [code, card.id])
      .length > 0;
  let code = `${card.code}#${card.id}`;
  while (isAnothers(code)) code += '#';
  return code;
}

/** A function that finds the next code for a card that has to give its own away. */
function freeCodes(
  engine: Engine,
  table: MasterTable,
  register: Register,
  coming: readonly Card[],
) {
  const { code: column, within } = register;
  let taken: Set<string>;
  const isTaken = (code: string, cari_kodu: string) =>
    taken.has(`${cari_kodu}\n${code}`) ||
    (!within &&
      (engine.rows(`SELECT 1 FROM ${table} WHERE ${column} = ?`, [code]).length > 0 ||
        isCodeNamed(engine, register, code)));
  return ({ code, cari_kodu }: Card): string => {
    taken ??= new Set(coming.map(keyOf));
    const [next] = within
      ? engine.rows<{ no: number }>(`SELECT ${NEXT_NUMBER} AS no`, [cari_kodu])
      : [];
    const nth = (n: number) => (next ? String(next.no + n) : `${code}-${n + 2}`);
    let n = 0;
    while (isTaken(nth(n), cari_kodu)) n++;
    taken.add(`${cari_kodu}\n${nth(n)}`);
    return nth(n);
  };
}

/** For SQL: whether another table, or another row of this one, has a card of the code that `o` has. */
const hasCode = ({ code, within }: Register, table: string, which = 'TRUE'): string =>
  `EXISTS (SELECT 1 FROM ${table} n
     WHERE n.${code} = o.${code} ${within ? `AND n.${within} = o.${within}` : ''} AND ${which})`;

/** These cards are about to go from here: what names them doesn't mean the next that get their codes. */
export function noteGone(
  engine: Engine,
  table: MasterTable,
  which: string,
  args: SqlValue[] = [],
): void {
  const name = registerOf(table);
  if (!name) return;
  const register: Register = registers[name];
  engine.run(
    `INSERT INTO SILINEN_KARTLAR (tablo, id, kod, cari_kodu)
     SELECT '${register.table}', o.id, o.${register.code}, ${register.within ? `o.${register.within}` : `''`}
     FROM ${table} o WHERE ${which} AND NOT ${hasCode(register, table, 'n.id <> o.id')}`,
    args,
  );
}

/** The same for those that another table lacks, which is about to take the place of this one. */
export function noteMissing(engine: Engine, table: MasterTable, next: string): void {
  const name = registerOf(table);
  if (name) noteGone(engine, table, `NOT ${hasCode(registers[name], next)}`);
}

/** Those that get the code of one that has gone, where something here still names that. */
function withLostCode(
  engine: Engine,
  table: MasterTable,
  name: RegisterName,
  coming: ReadonlyMap<string, Card>,
): Card[] {
  const gone = engine.rows<{ id: string; kod: string; cari_kodu: string; place: number }>(
    'SELECT *, rowid AS place FROM SILINEN_KARTLAR WHERE tablo = ?',
    [registers[name].table],
  );
  const back = gone.flatMap(({ id, kod: code, cari_kodu, place }) => {
    const card = coming.get(keyOf({ code, cari_kodu }));
    return card ? [{ card, place, isAnother: text(card.id) !== id }] : [];
  });
  engine.run('DELETE FROM SILINEN_KARTLAR WHERE rowid IN (SELECT value FROM json_each(?))', [
    JSON.stringify(back.map(({ place }) => place)),
  ]);
  const isTaken = ({ code, cari_kodu }: Card) =>
    engine.rows(`SELECT 1 FROM ${table} WHERE ${whichIn(registers[name])}`, [code, cari_kodu])
      .length > 0;
  const recodings = back
    .filter(({ isAnother, card }) => isAnother && !isTaken(card))
    .map(({ card: { code: from, cari_kodu, facts } }): [string, Recoding] => [
      keyOf({ code: from, cari_kodu }),
      { from, to: '', cari_kodu, unlessNamed: text(facts[0]) },
    ]);
  return effective(engine, name, new Map(recodings)).map((key) => coming.get(key) as Card);
}

/** For the queues: a record that is about this card. */
const recordOf = ({ code, within }: Register, card: Card) => ({
  [code]: card.code,
  ...(within && { [within]: card.cari_kodu }),
});

/** From now on these count as sent without an answer: they go up before others come down. */
function ask(engine: Engine, name: RegisterName, cards: readonly Card[]): void {
  const queue: ChangeQueue = newCardsIn[name];
  const isAsked = isAmong(
    queue,
    cards.map((card) => recordOf(registers[name], card)),
  );
  const [sent] = engine.rows<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [
    sentKey(queue),
  ]);
  const records: QueueRecord[] = JSON.parse(sent?._value ?? '[]');
  const asked = records.map((it) => (isAsked(it) ? { ...it, [RESTORED]: undefined } : it));
  engine.run('UPDATE doc SET _value = ? WHERE _id = ?', [JSON.stringify(asked), sentKey(queue)]);
}

/** The office has this new card already: it is no longer sent, and its row gives way to the one that comes. */
function noteKnown(engine: Engine, name: RegisterName, card: Card, file?: string): void {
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
function letChoose(engine: Engine, name: RegisterName, code: string, file = 'documents'): void {
  if (name === 'addresses') return;
  const { key, identity } = newCardsIn[name];
  engine.run(
    `INSERT INTO ${file}.doc (_id, _value)
     SELECT ?, json_array(json(r.value)) FROM ${file}.doc d, json_each(d._value) r WHERE _id = ? AND r.value ->> ? = ?
     ON CONFLICT (_id) DO UPDATE SET _value = json_insert(_value, '$[#]', json(excluded._value -> 0))`,
    [refusalsKey(newCardsIn[name]), key, identity[0], code],
  );
}

interface GiveWayJob {
  /** The other document file. */
  file: string;
  /** The tables in use. */
  tables: Readonly<Record<RegisterName, MasterTable>>;
}

/**
 * New cards that another document file has kept, and whose codes others have here by now, give these away before
 * anything of that file comes in.
 */
function giveWay(engine: Engine, { file, tables }: GiveWayJob): void {
  for (const name of registerNames) {
    const register: Register = registers[name];
    const table = tables[name];
    const keptIn = (id: string): Card[] => {
      const [kept] = engine.rows<{ rows: string | null }>(
        `SELECT _value -> ? AS rows FROM ${file}.doc WHERE _id = ?`,
        [`$.${table}`, id],
      );
      return (JSON.parse(kept?.rows ?? '[]') as Row[]).map((row) => cardOf(register, row));
    };
    const recoding = ({ code: from, cari_kodu }: Card, to: string): Recoding[] =>
      from === to ? [] : [{ from, to, ...(register.within && { cari_kodu }) }];

    const cards = keptIn(UNSENT_ROWS);
    const sent = sentCards(engine, name, file);
    const isFree = freeCodes(engine, table, register, cards);
    const given = cards.flatMap((card): Recoding[] => {
      const [other] = engine.rows(`SELECT * FROM ${table} WHERE ${whichIn(register)}`, [
        card.code,
        card.cari_kodu,
      ]);
      if (!other) return [];
      const known = sent.get(keyOf(card));
      if (!known || !isMadeOf(known, cardOf(register, other))) return recoding(card, isFree(card));
      noteKnown(engine, name, card, file);
      return [];
    });
    const named = keptIn(NAMED_CARDS);
    const meet = (which: string, argsOf: (card: Card) => SqlValue[]): Met[] =>
      named.flatMap((card) => {
        const [now] = engine.rows<Row>(`SELECT * FROM ${table} WHERE ${which}`, argsOf(card));
        return now ? [{ ...card, other: cardOf(register, now) }] : [];
      });
    const byId = meet('id = ?', ({ id }) => [id]);
    const sameCode = meet(whichIn(register), (card) => [card.code, card.cari_kodu]);
    const stay = sameCode.filter((card) => card.id !== card.other.id && isSame(card, card.other));
    const isThere = new Set([...byId, ...stay].map(({ id }) => id));
    const recoded = haveIdsMoved(byId, stay)
      ? []
      : [
          ...byId.flatMap((card) => recoding(card, card.other.code)),
          ...named
            .filter(({ id }) => !isThere.has(id))
            .flatMap((card) => recoding(card, noCode(engine, table, register, card))),
        ];
    const recodings = [...recoded, ...given];
    engine.run(noteRecodings(file), [name, JSON.stringify(recodings)]);
    recodeInDocuments(engine, name, recodings, file);
    for (const { to } of given) letChoose(engine, name, to, file);
  }
}

export const cardJobs = {
  isCodeNamed: (engine: Engine, job: { register: RegisterName; code: string }) =>
    isCodeNamed(engine, registers[job.register], job.code),
  recodeCards: (engine: Engine, job: { register: RegisterName; recodings: readonly Recoding[] }) =>
    recodeCards(engine, job.register, job.recodings),
  recodeBackup,
  giveWay,
} satisfies Jobs;
