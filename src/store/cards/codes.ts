import type { Engine } from '../../platform/database';
import { NEXT_NUMBER } from '../customers/addressNumbers';
import type { MasterTable } from '../schema/masterSchema';
import { type Card, type CardsByKey, keyOf } from './card';
import { isCodeNamed } from './recoding';
import type { Register } from './registers';

/* The codes of cards whose own are others' from now on. */

/** A code that no card has: the office sends back what names this one, unless it comes under another yet. */
export function noCode(engine: Engine, table: MasterTable, register: Register, card: Card): string {
  if (register.within) return '0';
  const isAnothers = (code: string) =>
    engine.rows(`SELECT 1 FROM ${table} WHERE ${register.code} = ? AND id <> ?`, [code, card.id])
      .length > 0;
  let code = `${card.code}#${card.id}`;
  while (isAnothers(code)) code += '#';
  return code;
}

/** A function that finds the next code for a card that has to give its own away. */
export function freeCodes(
  engine: Engine,
  table: MasterTable,
  register: Register,
  coming: CardsByKey,
) {
  const { code: column, within } = register;
  const taken = new Set<string>();
  const isTaken = (code: string, cari_kodu: string) => {
    const key = keyOf({ code, cari_kodu });
    if (taken.has(key) || coming.has(key)) return true;
    if (within) return false;
    const isThere = engine.rows(`SELECT 1 FROM ${table} WHERE ${column} = ?`, [code]).length > 0;
    return isThere || isCodeNamed(engine, register, code);
  };
  return ({ code, cari_kodu }: Card): string => {
    const [next] = within
      ? engine.rows<{ no: number }>(`SELECT ${NEXT_NUMBER} AS no`, [cari_kodu])
      : [];
    const nth = (n: number) => (next ? String(next.no + n) : `${code}-${n + 2}`);
    let n = 0;
    while (isTaken(nth(n), cari_kodu)) n++;
    taken.add(keyOf({ code: nth(n), cari_kodu }));
    return nth(n);
  };
}
