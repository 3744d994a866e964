import type { Numeral } from '../base/numbers';
import { isNumeric } from '../base/numbers';

import type { Statement } from '../platform/database';
import { exact } from './totals';
import { type Evrak, isInvoice, isReturn, type StokItem } from './types';

/** What a document does to the local copies of stock and balance, as of one moment. */
export interface Effects {
  /** Warehouse and stock, as a JSON pair, to base units. */
  readonly stock: ReadonlyMap<string, number>;
  /** Customer to amount, in TL. */
  readonly balance: ReadonlyMap<string, number>;
}

export const NO_EFFECTS: Effects = { stock: new Map(), balance: new Map() };

/** Which way a quantity or a balance goes when a normal document and when a return is saved. */
interface Signs {
  normal: 1 | -1;
  iade: 1 | -1;
}

export const OUT_RETURNS_IN: Signs = { normal: -1, iade: 1 };
export const IN_RETURNS_OUT: Signs = { normal: 1, iade: -1 };

export interface MovementRule {
  /** In the warehouse `depoid`, or from one warehouse to another. */
  stock?: Signs | { from: Numeral; to: Numeral };
  /** Of the customer, by an invoice; a dispatch note moves none. */
  balance?: Signs;
}

/** Base units of each stock on the document. */
function anaMiktarlar(lines: readonly StokItem[]): Map<string, number> {
  const sums = new Map<string, number>();
  for (const { stok_kodu, miktar, birim_katsayi } of lines) {
    sums.set(stok_kodu, (sums.get(stok_kodu) ?? 0) + miktar * birim_katsayi);
  }
  for (const [stok_kodu, sum] of sums) sums.set(stok_kodu, exact(sum));
  return sums;
}

function warehousesOf(evrak: Evrak, { stock }: MovementRule, iade: boolean): [Numeral, number][] {
  if (!stock) return [];
  if ('normal' in stock) return [[evrak.depoid ?? '', signOf(stock, iade)]];
  return [
    [stock.from, -1],
    [stock.to, 1],
  ];
}

const signOf = (signs: Signs, iade: boolean): number => (iade ? signs.iade : signs.normal);

const stockKey = (depo: Numeral, stok_kodu: string): string =>
  JSON.stringify([String(depo), stok_kodu]);

/** `payable`: what the document comes to in TL. */
export function effectsOf(evrak: Evrak, rule: MovementRule, payable: number): Effects {
  if (!isNumeric(evrak.normal_iade)) return NO_EFFECTS;
  const iade = isReturn(evrak);

  const stock = new Map<string, number>();
  for (const [stok_kodu, miktar] of anaMiktarlar(evrak.stok_listesi)) {
    for (const [depo, sign] of warehousesOf(evrak, rule, iade)) {
      const key = stockKey(depo, stok_kodu);
      stock.set(key, (stock.get(key) ?? 0) + sign * miktar);
    }
  }
  const balance =
    rule.balance && isInvoice(evrak)
      ? new Map([[evrak.cari_kodu ?? '', signOf(rule.balance, iade) * payable]])
      : NO_EFFECTS.balance;
  return { stock, balance };
}

/** What the document has added to a stock in a warehouse. */
export const appliedTo = (effects: Effects, depo: Numeral | undefined, stok_kodu: string): number =>
  effects.stock.get(stockKey(depo ?? '', stok_kodu)) ?? 0;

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
  const statements: Statement[] = [];
  // Rounded where it is stored too, or many documents of 0.1 would leave a trace.
  for (const [key, change] of changes(before.stock, after.stock)) {
    const [depo, stok_kodu] = JSON.parse(key) as [string, string];
    statements.push({
      sql: `INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar, rezerve_miktar) VALUES (?, ?, ?, 0)
            ON CONFLICT (stokkodu, depo_kodu)
            DO UPDATE SET miktar = ROUND(miktar + excluded.miktar, 8)`,
      args: [stok_kodu, depo, change],
    });
  }
  for (const [cari_kodu, change] of balanceChanges(before, after)) {
    statements.push({
      sql: `UPDATE CARI_HESAPLAR SET bakiye = ROUND(bakiye + ?, 8) WHERE cari_kodu = ?`,
      args: [change, cari_kodu],
    });
  }
  return statements;
}
