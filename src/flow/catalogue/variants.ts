import type { BaseDocument } from '../../document/document';
import { isOfVariant } from '../../document/lines';
import type { PreparedStock, StokItem } from '../../document/types';
import { renk_beden_bilgileri_getir } from '../../entry/line/variants';
import type { StockBarcode } from '../../store/stock/stockFigures';
import { isSold } from './quantities';

/** One colour and size of a stock, with its line of the document. */
export interface Variant {
  stok: PreparedStock & { renk_label: string; beden_label: string };
  line: StokItem | undefined;
}

/** The barcodes that name a colour or a size. An order offers only its own lines, each by itself. */
export function variantsOf(
  document: BaseDocument,
  card: PreparedStock,
  barcodes: readonly StockBarcode[],
): Variant[] {
  const { renk_kodu = null, beden_kodu = null } = card;
  const { is_siparis } = document.options;
  // A colour may have several barcodes, but its order line is one.
  const offered = new Set<StokItem>();
  return barcodes.flatMap(({ bar_kodu, renk_id, beden_id }): Variant[] => {
    const labels = renk_beden_bilgileri_getir(renk_kodu, beden_kodu, renk_id ?? 0, beden_id ?? 0);
    if (!labels.renk_label && !labels.beden_label) return [];
    const stok = { ...card, ...labels, renk_id, beden_id, tmp_barkod: bar_kodu ?? '' };
    const isIt = (line: StokItem) =>
      is_siparis
        ? line.stok_kodu === stok.stok_kodu && isOfVariant(line, stok, stok.tmp_barkod)
        : line.barkod === stok.tmp_barkod;
    const lines = document.stok_listesi.filter((line) => isIt(line) && isSold(document, line));
    if (!is_siparis) return [{ stok, line: lines[0] }];
    const others = lines.filter((line) => !offered.has(line));
    return others.map((line) => {
      offered.add(line);
      return { stok, line };
    });
  });
}
