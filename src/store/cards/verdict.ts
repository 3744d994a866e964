import { isMadeHere } from '../deviceRow';
import type { Card } from './card';
import { folded } from './recoding';

/*
 * What becomes of a card here when cards of the office come. The one that has its id is it, whatever its code is now.
 * Else the table tells, by what is known of the card and what comes. Its columns are read from left to right, and the
 * first that something comes for wins: under its code one with the same facts, or one with all words of its name and
 * more; elsewhere, under another code, the only new one with the same facts; and last, under its code one with neither.
 *
 * `it`: the two are one card, and what names the one here follows to its code. `another`: the code is that one's from
 * now on. A new card here gets the next free code; one of the office has none until it comes itself. `ask`: only the
 * office can say, so the card here goes up before that one comes in. `undefined`: nobody looks there.
 */
// biome-ignore format: a table
const VERDICTS = {
  //           same facts  longer name  elsewhere  neither
  accepted:   ['it',       'it',        'it',      'it'], // It went up, and the office has taken it.
  sent:       ['it',       'it',        undefined, 'another'], // It went up, and got no answer or an error.
  restored:   ['ask',      'ask',       'it',      'another'], // A backup has brought it: another device may have sent it.
  copied:     ['ask',      'ask',       undefined, 'another'], // A backup has taken it along: likewise, if restored.
  unsent:     ['another',  'another',   undefined, 'another'], // It never went up, or was refused.
  listed:     ['it',       'another',   undefined, 'another'], // It came from the office.
  renumbered: ['it',       'it',        undefined, 'it'], // Likewise, but all cards have got new ids since.
  gone:       ['another',  'another',   undefined, 'another'], // It came from the office, and is here no more.
} as const;

/** A card here. Of one that went up, the facts are those that it had then. */
export interface OwnCard extends Card {
  known: keyof typeof VERDICTS;
}

/** What comes and may concern a card. */
export interface Coming {
  sameId?: Card | undefined;
  sameCode?: Card | undefined;
  /** Under other codes, and new here. */
  others?: readonly Card[];
}
export type Meeting = readonly [OwnCard, Coming];

/** Answers with the card that is it, if one is. Undefined: nothing that comes concerns it. */
export function verdictOn([card, coming]: Meeting): Card | 'another' | 'ask' | undefined {
  const { sameId, sameCode, others = [] } = coming;
  if (sameId) return sameId;
  const [same, longer, elsewhere, neither] = VERDICTS[card.known];
  const underItsCode = (verdict: 'it' | 'another' | 'ask') =>
    verdict === 'it' ? sameCode : verdict;
  if (sameCode && isSame(card, sameCode)) return underItsCode(same);
  if (sameCode && hasAllWords(card, sameCode)) return underItsCode(longer);
  const [alike, ...more] = elsewhere ? others.filter((it) => isAlike(card, it)) : [];
  if (alike && more.length === 0) return alike;
  return sameCode && underItsCode(neither);
}

/** One card, seen from two sides. An empty field tells nothing; the branches of a chain share their tax number. */
const isSame = (card: Card, other: Card): boolean =>
  [card.facts, card.given].some((facts) =>
    facts?.every((fact, n) => {
      const [own, others] = [folded(fact), folded(other.facts[n])];
      return !own || !others || own === others;
    }),
  );

/** What perhaps never went up is no colleague's card of the same name. */
const isAlike = (card: OwnCard, other: Card): boolean =>
  isSame(card, other) &&
  (card.known !== 'restored' || !card.maker || !other.maker || card.maker === other.maker);

const wordsOf = ({ facts: [name] }: Card) => folded(name).split(/[^\p{L}\p{N}]+/u);
const hasAllWords = (card: Card, other: Card): boolean => {
  const words = new Set(wordsOf(other));
  return wordsOf(card).every((word) => !word || words.has(word));
};

/**
 * Whether ids are others' now, as after the office has rebuilt its database: a card comes under the id of another, and
 * one of the two has kept its code and facts, but not its id. Two cards of one name may have changed their codes.
 */
export function haveIdsMoved(met: readonly Meeting[]): boolean {
  const changed = new Set(
    met.flatMap(([card, { sameCode }]) =>
      sameCode && !isMadeHere(card) && isSame(card, sameCode)
        ? [String(card.id), String(sameCode.id)]
        : [],
    ),
  );
  return met.some(
    ([card, { sameId }]) => sameId && changed.has(String(sameId.id)) && !isSame(card, sameId),
  );
}
