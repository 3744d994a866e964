import { glb_document } from '../document/open';
import type { StokItem } from '../document/types';

export { listedeki_stok_miktari } from '../document/lines';
export { glb_document } from '../document/open';
export { fiyatOlustur, kdvCarpanGetir, kdvHesaplama, satisyekunhesapla } from '../document/totals';
export { terazibarkodmu } from '../document/weighedBarcodes';

/** Numbers the lines of the open document, and answers with a copy of them. */
export function basedocStokListesiCopy(): StokItem[] {
  const lines = glb_document?.stok_listesi ?? [];
  for (const [stok_idx, line] of lines.entries()) line.stok_idx = stok_idx;
  return structuredClone(lines);
}
