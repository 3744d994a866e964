import type { Engine, Jobs, Row, SqlValue } from '../../platform/database';
import { NEXT_NUMBER } from '../customers/addressNumbers';
import { isMadeHere } from '../deviceRow';
import { EVRAK_AKTARIM_DURUM } from '../documents/row';
import { NAMED_CARDS, UNSENT_ROWS, unsent } from '../import/unsentRows';
import type { Rows } from '../import/values';
import { type ChangeQueue, listsOf, refusalsKey } from '../queues/queue';
import { newCardsIn } from '../queues/queues';
import type { MasterTable } from '../schema/masterSchema';
import {
  folded,
  isCodeNamed,
  type Recoded,
  type Recoding,
  recodeCards,
  recodeInDocuments,
} from './recoding';
import {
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

/** A card that comes. */
interface Coming {
  id: SqlValue;
  code: string;
  name: string;
  /** Of an address. */
  cari_kodu: string;
  vkn: string;
}

/** A card here whose code another has from now on, or which gets another. */
interface Met extends Coming {
  place: number;
}

const text = (value: unknown) => String(value ?? '');

function comingIn(register: Register, { members, values }: Rows): Coming[] {
  const at = (column?: string) => members.findIndex((member) => member.toLowerCase() === column);
  const [id, code, name, owner, vkn] = [
    'id',
    register.code,
    register.name,
    register.within,
    'vergi_numarasi',
  ].map(at) as [number, number, number, number, number];
  return values.map((row) => ({
    id: row[id] as SqlValue,
    code: text(row[code]),
    name: folded(row[name]),
    cari_kodu: text(row[owner]),
    vkn: text(row[vkn]),
  }));
}

/**
 * One card under two ids: the reply to its maker was lost, or the office has entered it anew. The branches of a
 * chain share their tax number.
 */
const isSame = (one: Coming, other: Coming): boolean =>
  one.name === other.name && (!one.vkn || !other.vkn || one.vkn === other.vkn);

/**
 * Brings what is here in line with the cards that are about to be stored. `knowsAll`: until now the table has held
 * every card.
 */
export function followArrivals(
  engine: Engine,
  table: MasterTable,
  rows: Rows,
  knowsAll: boolean,
): Recoded[] {
  const name = registerOf(table);
  // After a sign-in nothing here has ever met them.
  if (!name || engine.rows(`SELECT 1 FROM ${table} LIMIT 1`).length === 0) return [];
  const register: Register = registers[name];
  const coming = comingIn(register, rows);
  const { code, within } = register;
  const own = `o.id, o.${code} AS code, o.${register.name} AS name, n.key AS place,
    ${within ? `o.${within}` : `''`} AS cari_kodu, ${name === 'customers' ? 'o.vergi_numarasi' : `''`} AS vkn`;
  const meet = (on: string) =>
    engine
      .rows<Met>(`SELECT ${own} FROM json_each(?) n CROSS JOIN ${table} o ON ${on}`, [
        JSON.stringify(coming.map((it) => [it.id, it.code, it.cari_kodu])),
      ])
      .map((it) => ({ ...it, code: text(it.code), name: folded(it.name), vkn: text(it.vkn) }));
  const sameOwner = within ? `o.${within} = n.value ->> 2` : 'TRUE';

  const recodings: Recoding[] = [];
  const recode = ({ code: from, cari_kodu }: Coming, to: string, more: Partial<Recoding> = {}) =>
    recodings.push({ from, to, ...(within && { cari_kodu }), ...more });
  const recoded = meet(`o.id = n.value ->> 0 AND ${sameOwner} WHERE o.${code} <> n.value ->> 1`);
  for (const card of recoded) recode(card, coming[card.place]?.code ?? '');

  const isRecoded = new Set(recoded.map(({ id }) => id));
  const isFree = freeCodes(engine, table, register, coming);
  for (const card of meet(
    `o.${code} = n.value ->> 1 AND ${sameOwner} WHERE o.id <> n.value ->> 0`,
  )) {
    if (isRecoded.has(card.id)) continue;
    const other = coming[card.place] as Coming;
    const isNew = isMadeHere(card) && isUnsent(engine, table, card.id);
    if (isMadeHere(card) && !isNew) continue;
    if (isSame(card, other)) {
      if (isNew) noteKnown(engine, name, card);
    } else if (isNew) {
      recode(card, isFree(card), { isNew });
    } else {
      recode(card, goneCode(register, card));
      if (within) engine.run(`DELETE FROM ${table} WHERE id = ?`, [card.id]);
    }
  }
  for (const card of knowsAll ? withUnknownCode(engine, table, register, coming) : []) {
    recode(card, goneCode(register, card), { unlessNamed: card.name });
  }
  const done = recodeCards(engine, name, recodings);
  for (const { to } of recodings.filter(({ isNew }) => isNew)) letChoose(engine, name, to);
  return [done];
}

/** Cards whose code has gone to another, and that have come under no other: the office has deleted them. */
export function leftBehind(engine: Engine, table: MasterTable): SqlValue[] {
  const name = registerOf(table);
  if (!name || name === 'addresses') return [];
  const { code } = registers[name];
  return engine
    .rows<{ id: SqlValue }>(`SELECT id FROM ${table} WHERE ${code} GLOB '*#' || id`)
    .map(({ id }) => id);
}

const isUnsent = (engine: Engine, table: MasterTable, id: SqlValue): boolean =>
  engine.rows(`SELECT 1 FROM ${table} WHERE id = ? AND (${unsent(table)})`, [id]).length > 0;

/** No card has it: the office sends back what names this one. */
const goneCode = ({ within }: Register, { code, id }: Coming): string =>
  within ? '0' : `${code}#${id}`;

/** A function that finds the next code for a card that has to give its own away. */
function freeCodes(
  engine: Engine,
  table: MasterTable,
  register: Register,
  coming: readonly Coming[],
) {
  const { code: column, within } = register;
  const taken = new Set(coming.map(({ code, cari_kodu }) => `${cari_kodu}\n${code}`));
  const isTaken = (code: string, cari_kodu: string) =>
    taken.has(`${cari_kodu}\n${code}`) ||
    (!within &&
      (engine.rows(`SELECT 1 FROM ${table} WHERE ${column} = ?`, [code]).length > 0 ||
        isCodeNamed(engine, register, code)));
  return ({ code, cari_kodu }: Coming): string => {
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

/** Those whose code no card has here. What names it all the same may mean one that is gone. */
function withUnknownCode(
  engine: Engine,
  table: MasterTable,
  { code, within }: Register,
  coming: readonly Coming[],
): Coming[] {
  const waits = `SELECT 1 FROM doc2 WHERE evrakAktarimDurum <> ${EVRAK_AKTARIM_DURUM.AKTARILDI} LIMIT 1`;
  if (engine.rows(waits).length === 0) return [];
  const places = engine.rows<{ place: number }>(
    `SELECT n.key AS place FROM json_each(?) n
     WHERE NOT EXISTS (SELECT 1 FROM ${table} o WHERE o.${code} = n.value ->> 1
         ${within ? `AND o.${within} = n.value ->> 2` : ''})`,
    [JSON.stringify(coming.map((it) => [it.id, it.code, it.cari_kodu]))],
  );
  return places.map(({ place }) => coming[place] as Coming);
}

/** The office has this new card already: it is no longer sent, and its row gives way to the one that comes. */
function noteKnown(engine: Engine, name: RegisterName, { id, code }: Coming): void {
  if (name === 'addresses') {
    engine.run('UPDATE CARI_HESAP_ADRESLERI SET dl_pending = 1 WHERE id = ?', [id]);
  } else {
    forget(engine, newCardsIn[name], code);
  }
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

/**
 * New cards that another document file has kept, and whose codes others have here by now, give these away before
 * anything of that file comes in.
 */
function giveWay(engine: Engine, file: string): void {
  for (const name of registerNames) {
    const register: Register = registers[name];
    const { table, code, within } = register;
    const cardOf = (row: Row): Coming => ({
      id: row.id ?? null,
      code: text(row[code]),
      name: folded(row[register.name]),
      cari_kodu: within ? text(row[within]) : '',
      vkn: text(row.vergi_numarasi),
    });
    const keptIn = (id: string): Coming[] => {
      const [kept] = engine.rows<{ rows: string | null }>(
        `SELECT _value -> ? AS rows FROM ${file}.doc WHERE _id = ?`,
        [`$.${table}`, id],
      );
      return (JSON.parse(kept?.rows ?? '[]') as Row[]).map(cardOf);
    };
    const cards = keptIn(UNSENT_ROWS);
    const isFree = freeCodes(engine, table, register, cards);
    const recodings = cards.flatMap((card): Recoding[] => {
      const [other] = engine.rows(
        `SELECT * FROM ${table} WHERE ${code} = ? ${within ? `AND ${within} = ?` : ''}`,
        within ? [card.code, card.cari_kodu] : [card.code],
      );
      if (!isMadeHere(card) || !other) return [];
      if (isSame(card, cardOf(other))) {
        if (!within) forget(engine, newCardsIn[name], card.code, file);
        return [];
      }
      return [{ from: card.code, to: isFree(card), ...(within && { cari_kodu: card.cari_kodu }) }];
    });
    const recoded = keptIn(NAMED_CARDS).flatMap((card): Recoding[] => {
      const [now] = engine.rows<Row>(`SELECT * FROM ${table} WHERE id = ?`, [card.id]);
      const to = now ? text(now[code]) : goneCode(register, card);
      return to === card.code
        ? []
        : [{ from: card.code, to, ...(within && { cari_kodu: card.cari_kodu }) }];
    });
    recodeInDocuments(engine, name, [...recoded, ...recodings], file);
    for (const { to } of recodings) letChoose(engine, name, to, file);
  }
}

export const cardJobs = {
  isCodeNamed: (engine: Engine, job: { register: RegisterName; code: string }) =>
    isCodeNamed(engine, registers[job.register], job.code),
  recodeCards: (engine: Engine, job: { register: RegisterName; recodings: readonly Recoding[] }) =>
    recodeCards(engine, job.register, job.recodings),
  giveWay,
} satisfies Jobs;
