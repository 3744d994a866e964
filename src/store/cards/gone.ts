import type { Engine, SqlValue } from '../../platform/database';
import { FREE_IDS } from '../deviceRow';
import { forgetDigests } from '../import/digests';
import type { MasterTable } from '../schema/masterSchema';
import { type Card, type CardsByKey, keyOf, text, whichIn } from './card';
import { type Register, registerOf, registers } from './registers';
import type { Meeting } from './verdict';

/*
 * Cards of the office that have gone from here, by `SILINEN_KARTLAR`: what names them doesn't mean the next that get
 * their codes. A card made here is never among them: it comes back under its code, if late.
 */

/** For SQL: whether another table, or another row of this one, has a card of the code that `o` has. */
const hasCode = ({ code, within }: Register, table: string, which = 'TRUE'): string =>
  `EXISTS (SELECT 1 FROM ${table} n
     WHERE n.${code} = o.${code} ${within ? `AND n.${within} = o.${within}` : ''} AND ${which})`;

/** These cards are about to go from here. */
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
     FROM ${table} o WHERE ${which} AND NOT o.id < 0 AND NOT ${hasCode(register, table, 'n.id <> o.id')}`,
    args,
  );
}

/** The same for those that another table lacks, which is about to take the place of this one. */
export function noteMissing(engine: Engine, table: MasterTable, next: string): void {
  const name = registerOf(table);
  if (!name) return;
  // What has no code here is in the other table, if at all.
  leftBehind(engine, table);
  noteGone(engine, table, `NOT ${hasCode(registers[name], next)}`);
}

/**
 * Its code has gone to another. The row waits without one until all cards have come: it may be among them under its
 * new one. An address can't, as it has a number.
 */
export function takeCode(engine: Engine, table: MasterTable, { id }: Card): void {
  const name = registerOf(table);
  if (name === 'addresses') engine.run(`DELETE FROM ${table} WHERE id = ?`, [id]);
  else {
    engine.run(`INSERT INTO SILINEN_KARTLAR (tablo, id, kod, cari_kodu) VALUES (?, ?, '', '')`, [
      table.replace(/_Guid$/, ''),
      id,
    ]);
  }
}

/** All cards have come, and these under no code: the office has deleted them. */
export const leftBehind = (engine: Engine, table: MasterTable): SqlValue[] =>
  engine
    .rows<{ id: string }>(`DELETE FROM SILINEN_KARTLAR WHERE tablo = ? AND kod = '' RETURNING id`, [
      table.replace(/_Guid$/, ''),
    ])
    .map(({ id }) => id);

/** Those whose codes come. They are gone no longer, or another has the code from now on. */
export function takeGone(engine: Engine, table: MasterTable, coming: CardsByKey): Meeting[] {
  const name = registerOf(table);
  if (!name) return [];
  const notes = engine.rows<{ id: string; kod: string; cari_kodu: string; place: number }>(
    'SELECT *, rowid AS place FROM SILINEN_KARTLAR WHERE tablo = ?',
    [registers[name].table],
  );
  if (notes.length === 0) return [];
  const ids = new Set(Array.from(coming.values(), ({ id }) => text(id)));
  const met = notes.map((note) => ({
    ...note,
    other: coming.get(keyOf({ code: note.kod, cari_kodu: note.cari_kodu })),
  }));
  const over = met.filter(({ id, kod, other }) => (kod ? other : ids.has(id)));
  engine.run('DELETE FROM SILINEN_KARTLAR WHERE rowid IN (SELECT value FROM json_each(?))', [
    JSON.stringify(over.map(({ place }) => place)),
  ]);
  const isTaken = (code: string, cari_kodu: string) =>
    engine.rows(`SELECT 1 FROM ${table} WHERE ${whichIn(registers[name])}`, [code, cari_kodu])
      .length > 0;
  return over.flatMap(({ id, kod: code, cari_kodu, other }): Meeting[] => {
    if (!code || !other || isTaken(code, cari_kodu)) return [];
    const card = { id, code, cari_kodu, facts: [], maker: '', known: 'gone' } as const;
    return [[card, text(other.id) === id ? { sameId: other } : { sameCode: other }]];
  });
}

/** The office has given all its cards new ids: those here are known by their codes alone until they come again. */
export function forgetIds(engine: Engine, table: MasterTable): void {
  const [last] = engine.rows<{ id: number }>(
    `SELECT max(${FREE_IDS}, ifnull(max(CAST(id AS INTEGER)), 0)) AS id FROM ${table}`,
  );
  const free = `${last?.id} + rowid`;
  engine.run(
    `UPDATE SILINEN_KARTLAR AS g SET id = ifnull((SELECT ${free} FROM ${table} o WHERE o.id = g.id AND g.kod = ''), '')
     WHERE tablo = ?`,
    [table.replace(/_Guid$/, '')],
  );
  engine.batch(forgetDigests(table));
  engine.run(
    `UPDATE ${table} SET id = ${free} WHERE NOT id < 0 AND CAST(id AS INTEGER) < ${FREE_IDS}`,
  );
}
