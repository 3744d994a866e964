import { fold } from '../../../base/text';
import type { StokItem } from '../../../document/types';

type Line = Pick<StokItem, 'stok_adi' | 'stok_kodu' | 'barkod' | 'stok_idx'>;

/** The text as a pattern; one that is no valid pattern is searched as it stands. */
function finder(text: string): (within: string) => boolean {
  // Folded, \d would become \D and mean the opposite.
  const source = text.replace(/\\.|[^\\]+/g, (part) => (part.startsWith('\\') ? part : fold(part)));
  try {
    const pattern = new RegExp(source);
    return (within) => pattern.test(within);
  } catch {
    const literal = fold(text);
    return (within) => within.includes(literal);
  }
}

let latestText = '';

export const stockFilter = {
  /** The lines whose name, code or barcode matches, in their order and marked with their place. */
  doFilter<L extends Line>(stok_listesi: readonly L[], filter_text: string) {
    latestText = filter_text;
    const isFound = finder(filter_text.trim());
    const filtered_stok_listesi: L[] = [];
    for (const [place, line] of stok_listesi.entries()) {
      const texts = [fold(line.stok_adi.trim()), fold(line.stok_kodu.trim()), line.barkod];
      if (!texts.some(isFound)) continue;
      line.stok_idx = place;
      filtered_stok_listesi.push(line);
    }
    return {
      filtered_stok_listesi,
      total: stok_listesi.length,
      filtered_total: filtered_stok_listesi.length,
    };
  },
  clearFilter(): void {
    latestText = '';
  },
  getLatestFilterText: (): string => latestText,
};
