import type { Numeral } from '../../base/numbers';
import type { ScannedStock } from '../../store/stock/stockSearch';
import { type Birim, birimlerGetir } from '../../store/stock/units';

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

/** The unit of a scanned barcode. It is open when the card lacks it: a box must not become a piece. */
export function okunanBirim(stok: EntryStock): { birim: Birim | undefined; isOpen: boolean } {
  const birimler = birimlerGetir(stok);
  const birim = birimler.find(({ adi }) => adi === stok.birim);
  // A list names no unit.
  const isOpen = !birim && stok.birim !== undefined && (Boolean(stok.birim) || birimler.length > 1);
  return { birim: birim ?? birimler[0], isOpen };
}

/** A unit that only an order knows counts as the base unit. */
export const birimGetir = (stok: EntryStock, adi: string): Birim =>
  birimlerGetir(stok).find((birim) => birim.adi === adi) ?? { adi, pntr: 1, katsayi: 1 };
