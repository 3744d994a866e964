import type { Numeral } from '../document/types';
import type { ScannedStock } from '../store/stockSearch';

type FromBarcode = 'birim' | 'bar_kodu' | 'renk_id' | 'beden_id';

/** A stock as a list or a scan found it. With a quantity it is added without asking for one. */
export type EntryStock = Omit<ScannedStock, FromBarcode> &
  Partial<Pick<ScannedStock, FromBarcode>> & { miktar?: Numeral };
