/*
 * Puts the document classes and the open document within reach of scripts. It first adds
 * operations to the prototypes, so that instances inherit them, and then wraps five classes with
 * classFace, each paired with a maker for its MODUL_TIP. The originals are imported under Any
 * names because the exported faces take the plain ones.
 */
import type { Numeral } from '../base/numbers';
import { generateOrderString } from '../document/checkoutCode';
import { generateQR } from '../document/checkoutImage';
import { CollectedSaleDocument as AnyCollectedSale } from '../document/collectedSale';
import { DepoSayimDocument as AnyCount } from '../document/count';
import { BaseDocument as AnyDocument } from '../document/document';
import { PazaryeriDocument as AnyPicking } from '../document/marketplace';
import { glb_document } from '../document/open';
import { SaleDocument as AnySale } from '../document/sale';
import type { ClosedFor } from '../document/sources';
import type { StokItem } from '../document/types';
import { MODUL_TIP } from '../domain/enums';
import { completeOpen } from '../flow/complete';
import { evrakIptal, openDocument } from '../flow/editor';
import { sipYenile } from '../kinds/marketplace/orderActions';
import { ceviriGetir } from '../languages';
import { documentMaker } from './own/documentClasses';
import { classFace, faceOf } from './own/faces';

export { glb_document } from '../document/open';
export {
  AYNIKODLU_STOK_KONTROL_TIP,
  DEPOMIKTAR_KONTROL_TIP,
  SIPARISDISI_STOK_KONTROL_TIP,
  SIPARISMIKTAR_KONTROL_TIP,
} from '../document/options';
export { fiyatOlustur, kdvCarpanGetir, kdvHesaplama } from '../document/totals';
export { EVRAK_TURU, TICARET_TURU } from '../document/types';
export { terazibarkodmu } from '../document/weighedBarcodes';
export { listedeki_stok_miktari, stok_ekli_mi } from './own/lines';
export { satisyekunhesapla } from './own/sums';

// From now on a script can decide about it, for one document or for all.
AnyDocument.prototype.evrakTamamla = function () {
  return completeOpen(this);
};
AnyPicking.prototype.siparisYenile = function () {
  return sipYenile(this);
};
/** What differs from kind to kind, under one name. */
Object.defineProperty(AnyDocument.prototype, 'process_handler', {
  // A getter, so each read builds the handler around the document it is read from. The arrow
  // functions keep that document as their this, however they are called.
  get(this: AnyDocument) {
    return faceOf({
      fiyatGetir: (stok_kodu: string, fiyat_liste_no?: Numeral) =>
        this.fiyatGetir(stok_kodu, fiyat_liste_no),
      evrakTamamla: () => completeOpen(this),
      // Cancels only the draft that the editor has open. For another document the comparison
      // fails, nothing is cancelled and the answer is false.
      evrakIptal: () => openDocument?.draft === this && evrakIptal(openDocument),
      stokDepoKontrol: (row: ClosedFor) => {
        // A key from closedBy means the row is closed: status turns false and message is the
        // translated key. Without one, status is true and message is empty.
        const closed = this.closedBy(row);
        return { status: !closed, message: closed ? ceviriGetir(closed) : '' };
      },
    });
  },
});
// Without a kind it sums its lines, and moves neither stock nor balance.
export const BaseDocument = classFace(AnyDocument, documentMaker(MODUL_TIP.TEKLIF));
export const SaleDocument = classFace(AnySale, documentMaker(MODUL_TIP.SATIS));
export const CollectedSaleDocument = classFace(
  AnyCollectedSale,
  documentMaker(MODUL_TIP.TAHSILATLI_SATIS),
);
export const DepoSayimDocument = classFace(AnyCount, documentMaker(MODUL_TIP.DEPO_SAYIM));
export const PazaryeriDocument = classFace(AnyPicking, documentMaker(MODUL_TIP.PAZARYERI_SATIS), {
  generateOrderString,
  generateQR,
});

/** Numbers the lines of the open document, and answers with a copy of them. */
export function basedocStokListesiCopy(): StokItem[] {
  const lines = glb_document?.stok_listesi ?? [];
  // Written into the live lines before the copy is taken, so both carry the same numbers: three
  // lines get 0, 1 and 2.
  for (const [stok_idx, line] of lines.entries()) line.stok_idx = stok_idx;
  // A deep copy, so what a script changes in it doesn't reach the document. Without an open
  // document it is an empty list.
  return structuredClone(lines);
}
