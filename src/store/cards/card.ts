import type { SqlValue } from '../../platform/database';
import type { Rows } from '../import/values';
import { GIVEN, type Register } from './registers';

/** What tells a card from others, here as at the office. */
export interface Card {
  id: SqlValue;
  code: string;
  /** Of an address. */
  cari_kodu: string;
  /** Its name comes first. */
  facts: readonly unknown[];
  /** The same as the office has given them, where they were changed here. */
  given?: readonly unknown[] | undefined;
  /** The representative, where the register has one. */
  maker: string;
}

export const text = (value: unknown): string => String(value ?? '');

export const columnsOf = ({ code, within, facts }: Register): string[] => [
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
export const cardOf = (register: Register, row: Readonly<Record<string, unknown>>): Card =>
  cardBy(register, (column) => row[column]);

/** Cards by their customer, if any, and their code. */
export type CardsByKey = ReadonlyMap<string, Card>;
export const keyOf = ({ code, cari_kodu }: Pick<Card, 'code' | 'cari_kodu'>): string =>
  `${cari_kodu}\n${code}`;

export function cardsIn(register: Register, { members, values }: Rows): CardsByKey {
  const places = new Map(members.map((member, n) => [member.toLowerCase(), n]));
  const cards = values.map((row) => cardBy(register, (column) => row[places.get(column) ?? -1]));
  return new Map(cards.map((card) => [keyOf(card), card]));
}

/** The condition for the card `?1` of the customer `?2`. */
export const whichIn = ({ code, within }: Register): string =>
  `${code} = ?1 AND ${within ?? `''`} = ?2`;
