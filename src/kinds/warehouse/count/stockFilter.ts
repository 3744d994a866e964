import { fold } from '../../../base/text';
import type { StokItem } from '../../../document/types';

type Line = Pick<StokItem, 'stok_adi' | 'stok_kodu' | 'barkod'>;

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

/** The lines whose name, code or barcode matches, in their order. */
export function doFilter<L extends Line>(stok_listesi: readonly L[], filter_text: string): L[] {
  const isFound = finder(filter_text.trim());
  return stok_listesi.filter(
    ({ stok_adi, stok_kodu, barkod }) =>
      isFound(fold(stok_adi.trim())) || isFound(fold(stok_kodu.trim())) || isFound(barkod),
  );
}
