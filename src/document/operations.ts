import { glb_document } from './open';
import type { StokItem } from './types';

export { listedeki_stok_miktari } from './lines';
export { glb_document } from './open';
export { fiyatOlustur, kdvCarpanGetir, kdvHesaplama, satisyekunhesapla } from './totals';
export { terazibarkodmu } from './weighedBarcodes';

/** Numbers the lines of the open document, and answers with a copy of them. */
export function basedocStokListesiCopy(): StokItem[] {
  const lines = glb_document?.stok_listesi ?? [];
  for (const [stok_idx, line] of lines.entries()) line.stok_idx = stok_idx;
  return structuredClone(lines);
}
