import { fold } from '../../base/text';
import type { MasterRow } from '../schema/masterSchema';

type UnitColumn = Extract<keyof MasterRow<'STOKLAR'>, `birim${number}_${'adi' | 'katsayi'}`>;
/** A stock card as far as its units go. */
export type CardUnits = Pick<MasterRow<'STOKLAR'>, UnitColumn>;

/** A stock card has room for so many. */
export const UNITS = [1, 2, 3, 4] as const;
export type UnitNo = (typeof UNITS)[number];

export interface Birim {
  adi: string;
  pntr: UnitNo;
  /** Base units in one of it. */
  katsayi: number;
}

/** What the base unit is called on a card that names only others. */
const PIECE = 'ADET';

/** The names of a card's units by slot. An empty slot has an empty name. */
export function unitNamesOf(card: CardUnits): string[] {
  const [base, ...others] = UNITS.map((n) => card[`birim${n}_adi`] ?? '');
  // Another slot may bear that name, with a factor of its own.
  const isFree = others.some(Boolean) && !others.some((adi) => isSameUnit(adi, PIECE));
  return [base || (isFree ? PIECE : ''), ...others];
}

/**
 * The units that a stock is sold in. The first is the base unit; another without a factor has no price.
 * Some servers send factors below zero: only their size counts.
 */
export function birimlerGetir(stok: CardUnits): Birim[] {
  const names = unitNamesOf(stok);
  return UNITS.map((pntr) => ({
    adi: names[pntr - 1] ?? '',
    pntr,
    katsayi: Math.abs(Number(stok[`birim${pntr}_katsayi`])) || Number(pntr === 1),
  })).filter(({ adi, katsayi }) => adi !== '' && katsayi > 0);
}

export const isSameUnit = (a: string, b: string | null | undefined): boolean =>
  a === b || fold(a).trim() === fold(b ?? '').trim();

/** A unit's name as the card has it: barcodes and orders may write KOLİ for its Koli. */
export const cardUnitName = <Name extends string | null | undefined>(
  stok: CardUnits,
  name: Name,
): Name | string => (name && unitNamesOf(stok).find((adi) => adi && isSameUnit(adi, name))) || name;
