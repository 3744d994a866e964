import type { Engine, Row, SqlValue } from '../../platform/database';
import { FREE_IDS, isMadeHere } from '../deviceRow';
import type { MasterTable } from '../schema/masterSchema';
import { type Card, type CardsByKey, cardOf, columnsOf, keyOf, whichIn } from './card';
import { isUnsent, sentCards } from './newCards';
import { folded } from './recoding';
import { type Register, type RegisterName, registerOf, registers } from './registers';
import type { Coming, Meeting, OwnCard } from './verdict';

/* Finds what `verdict.ts` judges: the cards here that others may concern which are about to be stored. */

/** Each with what comes and may concern it. */
export function cardsMet(engine: Engine, table: MasterTable, coming: CardsByKey): Meeting[] {
  const name = registerOf(table) as RegisterName;
  const register: Register = registers[name];
  const { code, within } = register;
  const sent = sentCards(engine, name);
  const met = new Map<SqlValue, Meeting>();
  const add = (row: Row, its: Coming) => {
    const here = cardOf(register, row);
    const [card, others] = met.get(here.id) ?? [ownCard(engine, table, here, sent), {}];
    met.set(here.id, [card, { ...others, ...its }]);
  };

  // SQL looks for all of them at once: it gets their ids by `keyOf`.
  const ids = Array.from(coming, ([key, { id }]) => `${JSON.stringify(key)}:${JSON.stringify(id)}`);
  const itsCode = 'substr(n.key, instr(n.key, char(10)) + 1)';
  const hasSameOwner = within
    ? `o.${within} = substr(n.key, 1, instr(n.key, char(10)) - 1)`
    : 'TRUE';
  for (const [its, condition] of [
    ['sameId', `o.id = n.value AND o.${code} <> ${itsCode}`],
    ['sameCode', `o.${code} = ${itsCode} AND o.id <> n.value`],
  ] as const) {
    const rows = engine.rows<Row & { listed: string }>(
      `SELECT n.key AS listed, ${columnsOf(register).map((column) => `o.${column}`)}
       FROM json_each(?) n CROSS JOIN ${table} o ON ${condition} AND ${hasSameOwner}`,
      [`{${ids}}`],
    );
    for (const row of rows) add(row, { [its]: coming.get(row.listed) });
  }
  for (const [card, others] of underOtherCodes(sent, coming)) {
    const [row] = engine.rows(`SELECT * FROM ${table} WHERE ${whichIn(register)} AND id < 0`, [
      card.code,
      card.cari_kodu,
    ]);
    if (row) add(row, { others: others.filter((it) => isNewHere(engine, table, register, it)) });
  }
  return [...met.values()];
}

/** Cards that went up, with those of the same name that come under other codes. One that is back is no other's. */
function underOtherCodes(sent: CardsByKey, coming: CardsByKey): [Card, Card[]][] {
  const cards = [...sent.values()];
  if (cards.length === 0) return [];
  const nameOf = ({ cari_kodu, facts: [name] }: Card) => `${cari_kodu}\n${folded(name)}`;
  const byName = new Map<string, Card[]>(cards.map((card) => [nameOf(card), []]));
  for (const [key, card] of coming) {
    const own = sent.get(key);
    if (!own || nameOf(own) !== nameOf(card)) byName.get(nameOf(card))?.push(card);
  }
  return cards
    .map((card): [Card, Card[]] => [card, byName.get(nameOf(card)) ?? []])
    .filter(([, others]) => others.length > 0);
}

/** No card here has its id, nor its code where ids have moved. */
const isNewHere = (
  engine: Engine,
  table: MasterTable,
  register: Register,
  { id, code, cari_kodu }: Card,
): boolean =>
  engine.rows(
    `SELECT 1 FROM ${table} WHERE id = ?3 OR (${whichIn(register)} AND CAST(id AS INTEGER) >= ${FREE_IDS})`,
    [code, cari_kodu, id],
  ).length === 0;

/** One of the office. */
export const listedCard = (card: Card): OwnCard => ({
  ...card,
  known: Number(card.id) >= FREE_IDS ? 'renumbered' : 'listed',
});

function ownCard(
  engine: Engine,
  table: MasterTable,
  card: Card,
  sent: ReadonlyMap<string, OwnCard>,
): OwnCard {
  if (!isMadeHere(card)) return listedCard(card);
  const { id } = card;
  const own: OwnCard = { ...card, known: 'unsent', ...sent.get(keyOf(card)), id };
  return isUnsent(engine, table, id) ? own : { ...own, known: 'accepted' };
}
