import type { Numeral } from '../base/numbers';
import { exact } from '../base/rounding';

import {
  fromStockKey,
  type Signs,
  type StockRule,
  signOf,
  stockKey,
  stockMoves,
} from '../domain/stockMoves';
import type { Statement } from '../platform/database';
import { stockMoved } from '../store/stock/stockFigures';
import { type Evrak, isInvoice } from './types';

/** What a document does to the local copies of stock and balance, as of one moment. */
export interface Effects {
  /** Warehouse and stock, as a JSON pair, to base units. */
  readonly stock: Map<string, number>;
  /** Customer to amount, in TL. */
  readonly balance: Map<string, number>;
}

/** Brings effects in line with cards that have got other codes. `recode` puts these into a value that names some. */
export function recodeEffects({ stock, balance }: Effects, recode: (value: unknown) => void): void {
  const recoded = <Named>(
    sums: Map<string, number>,
    read: (key: string) => Named,
    write: (named: Named) => string,
  ) => {
    const entries = [...sums].map(([key, sum]) => {
      const named = read(key);
      recode(named);
      return [write(named), sum] as const;
    });
    sums.clear();
    for (const [key, sum] of entries) sums.set(key, sum);
  };
  recoded(
    stock,
    (key) => {
      const [depo, stok_kodu] = fromStockKey(key);
      return { depo, stok_kodu };
    },
    ({ depo, stok_kodu }) => stockKey(depo, stok_kodu),
  );
  recoded(
    balance,
    (cari_kodu) => ({ cari_kodu }),
    ({ cari_kodu }) => cari_kodu,
  );
}

export const NO_EFFECTS: Effects = { stock: new Map(), balance: new Map() };

export interface MovementRule {
  stock?: StockRule;
  /** Of the customer, by an invoice; a dispatch note moves none. */
  balance?: Signs;
}

/** `payable`: what the document comes to in TL. */
export function effectsOf(evrak: Evrak, rule: MovementRule, payable: number): Effects {
  const balance =
    rule.balance && isInvoice(evrak)
      ? new Map([[evrak.cari_kodu ?? '', signOf(rule.balance, evrak) * payable]])
      : NO_EFFECTS.balance;
  return { stock: stockMoves(evrak, rule.stock), balance };
}

/** What the document has added to a stock in a warehouse. */
export const appliedTo = (effects: Effects, depo: Numeral | undefined, stok_kodu: string): number =>
  effects.stock.get(stockKey(depo, stok_kodu)) ?? 0;

/** What a document adds to the balance of its one customer. */
export const balanceMove = ({ balance } = NO_EFFECTS): number => [...balance.values()][0] ?? 0;

function* changes(before: ReadonlyMap<string, number>, after: ReadonlyMap<string, number>) {
  for (const key of new Set([...before.keys(), ...after.keys()])) {
    const change = exact((after.get(key) ?? 0) - (before.get(key) ?? 0));
    if (change !== 0) yield [key, change] as const;
  }
}

/** By how much each customer owes more. */
export const balanceChanges = (before = NO_EFFECTS, after = NO_EFFECTS) => [
  ...changes(before.balance, after.balance),
];

/** Brings stock and balance from what was applied to what is to be applied. */
export function getirBakiyeGuncellemeBatch(before = NO_EFFECTS, after = NO_EFFECTS): Statement[] {
  const statements = [...changes(before.stock, after.stock)].map((move) => stockMoved(...move));
  for (const [cari_kodu, change] of balanceChanges(before, after)) {
    statements.push({
      sql: `UPDATE CARI_HESAPLAR SET bakiye = ROUND(bakiye + ?, 8) WHERE cari_kodu = ?`,
      args: [change, cari_kodu],
    });
  }
  return statements;
}
