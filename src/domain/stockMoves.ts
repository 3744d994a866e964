import type { Numeral } from '../base/numbers';
import { roundTo } from '../base/rounding';

/** Which way a quantity or a balance goes when a normal document and when a return is saved. */
export interface Signs {
  normal: 1 | -1;
  iade: 1 | -1;
}

export const OUT_RETURNS_IN: Signs = { normal: -1, iade: 1 };
export const IN_RETURNS_OUT: Signs = { normal: 1, iade: -1 };
/** From the warehouse `depoid_kaynak` to `depoid_hedef`. */
export const BETWEEN_WAREHOUSES = 'between';

/** How a document moves stock: in the warehouse `depoid`, or from one warehouse to another. */
export type StockRule = Signs | typeof BETWEEN_WAREHOUSES;

interface Moving {
  /** 0 or missing: normal, else a return. */
  normal_iade?: Numeral;
  depoid?: Numeral;
  depoid_kaynak?: Numeral;
  depoid_hedef?: Numeral;
  stok_listesi?: readonly { stok_kodu: string; miktar: number; birim_katsayi: number }[];
}

export const signOf = ({ normal, iade }: Signs, { normal_iade }: Moving): number =>
  Number(normal_iade ?? 0) === 0 ? normal : iade;

function warehousesOf(evrak: Moving, rule: StockRule): [Numeral | undefined, number][] {
  if (rule !== BETWEEN_WAREHOUSES) return [[evrak.depoid, signOf(rule, evrak)]];
  return [
    [evrak.depoid_kaynak, -1],
    [evrak.depoid_hedef, 1],
  ];
}

/** A stock in a warehouse, as a text that both can be read from again. */
export const stockKey = (depo: Numeral | undefined, stok_kodu: string): string =>
  JSON.stringify([String(depo ?? ''), stok_kodu]);

export const fromStockKey = (key: string): [depo: string, stok_kodu: string] => JSON.parse(key);

/** What a document adds to each stock in each warehouse, in base units. */
export function stockMoves(evrak: Moving, rule: StockRule | undefined): Map<string, number> {
  const moves = new Map<string, number>();
  if (!rule) return moves;
  const warehouses = warehousesOf(evrak, rule);
  for (const { stok_kodu, miktar, birim_katsayi } of evrak.stok_listesi ?? []) {
    for (const [depo, sign] of warehouses) {
      const key = stockKey(depo, stok_kodu);
      moves.set(key, (moves.get(key) ?? 0) + sign * miktar * birim_katsayi);
    }
  }
  for (const [key, sum] of moves) moves.set(key, roundTo(sum, 8));
  return moves;
}
