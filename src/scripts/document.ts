import { BaseDocument as AnyDocument } from '../document/document';
import { glb_document } from '../document/open';
import { SaleDocument as AnySale } from '../document/sale';
import type { StokItem } from '../document/types';
import { completeOpen } from '../flow/complete';
import { classFace } from './own/faces';

export { listedeki_stok_miktari } from '../document/lines';
export { glb_document } from '../document/open';
export { fiyatOlustur, kdvCarpanGetir, kdvHesaplama, satisyekunhesapla } from '../document/totals';
export { terazibarkodmu } from '../document/weighedBarcodes';

// From now on a script can decide about it, for one document or for all.
AnyDocument.prototype.evrakTamamla = function () {
  return completeOpen(this);
};
export const BaseDocument = classFace(AnyDocument);
export const SaleDocument = classFace(AnySale);

/** Numbers the lines of the open document, and answers with a copy of them. */
export function basedocStokListesiCopy(): StokItem[] {
  const lines = glb_document?.stok_listesi ?? [];
  for (const [stok_idx, line] of lines.entries()) line.stok_idx = stok_idx;
  return structuredClone(lines);
}
