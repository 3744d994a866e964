import type { BaseDocument } from '../../document/document';
import { isOfVariant } from '../../document/lines';
import type { PreparedStock, StokItem } from '../../document/types';
import { renk_beden_bilgileri_getir } from '../../entry/line/variants';
import type { StockBarcode } from '../../store/stock/stockFigures';
import { isSold } from './quantities';

/** One colour and size of a stock, with the line that the document has of it at this moment. */
export interface Variant {
  readonly stok: PreparedStock & { renk_label: string; beden_label: string };
  readonly line: StokItem | undefined;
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
    const isOwn = (line: StokItem) => isIt(line) && isSold(document, line);
    if (!is_siparis) {
      return [
        {
          stok,
          get line() {
            return document.stok_listesi.find(isOwn);
          },
        },
      ];
    }
    const others = document.stok_listesi.filter((line) => isOwn(line) && !offered.has(line));
    return others.map((line) => {
      offered.add(line);
      return { stok, line };
    });
  });
}
