import type { Engine, Jobs, Row, SqlValue } from '../../platform/database';
import { isMadeHere } from '../deviceRow';
import { noteRecodings } from '../documents/over';
import { NAMED_CARDS, UNSENT_ROWS } from '../import/unsentRows';
import type { Rows } from '../import/values';
import type { MasterTable } from '../schema/masterSchema';
import { type Card, type CardsByKey, cardOf, cardsIn, keyOf, text, whichIn } from './card';
import { freeCodes, noCode } from './codes';
import { forgetIds, takeCode, takeGone } from './gone';
import { cardsMet, listedCard } from './met';
import { ask, letChoose, noteKnown, sentCards } from './newCards';
import {
  isCodeNamed,
  type Recoded,
  type Recoding,
  recodeBackup,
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
import { haveIdsMoved, type Meeting, type OwnCard, verdictOn } from './verdict';

/*
 * A downloaded card may have another code than here, or one that another card has here. Before the rows go in, each
 * card that they concern is judged (`verdict.ts`), and whatever names it follows. The database worker runs this.
 */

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
  const coming = cardsIn(register, rows);
  let met = cardsMet(engine, table, coming);
  if (haveIdsMoved(met)) {
    forgetIds(engine, table);
    met = cardsMet(engine, table, coming);
  }
  const open = met.filter((it) => verdictOn(it) === 'ask');
  if (open.length > 0) {
    ask(engine, name, open);
    return undefined;
  }

  const recodings: Recoding[] = [];
  const recode = ({ code: from, cari_kodu }: Card, to: string, more: Partial<Recoding> = {}) =>
    recodings.push({ from, to, ...(register.within && { cari_kodu }), ...more });
  const nextCode = freeCodes(engine, table, register, coming);
  for (const meeting of [...met, ...takeGone(engine, table, coming)]) {
    const [card, { sameCode }] = meeting;
    const verdict = verdictOn(meeting);
    const isNew = isMadeHere(card) && card.known !== 'accepted';
    if (!verdict) continue;
    if (typeof verdict === 'object') {
      if (isNew) noteKnown(engine, name, card);
      if (verdict.code !== card.code) recode(card, verdict.code);
      // Nothing else keeps the two from standing side by side.
      else if (register.within && !isMadeHere(card)) {
        engine.run(`UPDATE OR REPLACE ${table} SET id = ? WHERE id = ?`, [verdict.id, card.id]);
      }
    } else if (isNew) {
      recode(card, nextCode(card), { isNew });
    } else {
      const isGone = card.known === 'gone';
      recode(card, noCode(engine, table, register, card), {
        ...(isGone && { unlessNamed: text(sameCode?.facts[0]) }),
      });
      if (!isGone) takeCode(engine, table, card);
    }
  }
  const done = recodeCards(engine, name, recodings);
  for (const { to } of recodings.filter(({ isNew }) => isNew)) letChoose(engine, name, to);
  return [done];
}

interface GiveWayJob {
  /** The other document file. */
  file: string;
  /** The tables in use. */
  tables: Readonly<Record<RegisterName, MasterTable>>;
}

/**
 * New cards that another document file has kept, and whose codes others have here by now, give these away before
 * anything of that file comes in. What its documents name follows the cards that are here.
 */
function giveWay(engine: Engine, { file, tables }: GiveWayJob): void {
  for (const name of registerNames) {
    const register: Register = registers[name];
    const table = tables[name];
    const keptIn = (id: string): CardsByKey => {
      const [kept] = engine.rows<{ rows: string | null }>(
        `SELECT _value -> ? AS rows FROM ${file}.doc WHERE _id = ?`,
        [`$.${table}`, id],
      );
      const cards = (JSON.parse(kept?.rows ?? '[]') as Row[]).map((row) => cardOf(register, row));
      return new Map(cards.map((card) => [keyOf(card), card]));
    };
    const cardHere = (which: string, args: SqlValue[]): Card | undefined => {
      const [row] = engine.rows<Row>(`SELECT * FROM ${table} WHERE ${which}`, args);
      return row && cardOf(register, row);
    };
    const withCode = ({ code, cari_kodu }: Card) => cardHere(whichIn(register), [code, cari_kodu]);
    const recoding = ({ code: from, cari_kodu }: Card, to: string): Recoding[] =>
      from === to ? [] : [{ from, to, ...(register.within && { cari_kodu }) }];

    const cards = keptIn(UNSENT_ROWS);
    const sent = sentCards(engine, name, file);
    const nextCode = freeCodes(engine, table, register, cards);
    const given = [...cards].flatMap(([key, card]): Recoding[] => {
      const own: OwnCard = { ...card, known: 'unsent', ...sent.get(key) };
      const verdict = verdictOn([own, { sameCode: withCode(card) }]);
      if (verdict === 'another') return recoding(card, nextCode(card));
      // Nobody can be asked here: the two are taken for one.
      if (verdict) noteKnown(engine, name, card, file);
      return [];
    });
    const named = Array.from(
      keptIn(NAMED_CARDS).values(),
      (card): Meeting => [
        listedCard(card),
        { sameId: cardHere('id = ?', [card.id]), sameCode: withCode(card) },
      ],
    );
    const followed = haveIdsMoved(named)
      ? []
      : named.flatMap((meeting): Recoding[] => {
          const [card] = meeting;
          const verdict = verdictOn(meeting);
          const to = typeof verdict === 'object' ? verdict.code : undefined;
          return recoding(card, to ?? noCode(engine, table, register, card));
        });
    const recodings = [...followed, ...given];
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
