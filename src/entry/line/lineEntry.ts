import type { Numeral } from '../../base/numbers';
import type { ScannedStock } from '../../store/stock/stockSearch';

type FromBarcode = 'birim' | 'bar_kodu' | 'renk_id' | 'beden_id';

/** A stock as a list or a scan found it. With a quantity it is added without asking for one. */
export type EntryStock = Omit<ScannedStock, FromBarcode> &
  Partial<Pick<ScannedStock, FromBarcode>> & { miktar?: Numeral };

/** What the user entered for a line. An empty price or barcode means the stock's own. */
export interface SatirAlanlari {
  miktar: string;
  birim: string;
  fiyat: string;
  aciklama: string;
  barkod: string;
  /** Goods that come back. */
  iade: boolean;
}

export interface Birim {
  adi: string;
  /** 1 to 4 */
  pntr: number;
  /** Base units in one of it. */
  katsayi: number;
}

/** The units that a stock is sold in. Some servers send factors below zero: only their size counts. */
export function birimlerGetir(stok: EntryStock): Birim[] {
  return ([1, 2, 3, 4] as const)
    .map((pntr) => ({
      adi: stok[`birim${pntr}_adi`] ?? '',
      pntr,
      katsayi: Math.abs(Number(stok[`birim${pntr}_katsayi`])) || 1,
    }))
    .filter(({ adi }) => adi !== '');
}

/** A unit that only an order knows counts as the base unit. */
export const birimGetir = (stok: EntryStock, adi: string): Birim =>
  birimlerGetir(stok).find((birim) => birim.adi === adi) ?? { adi, pntr: 1, katsayi: 1 };
