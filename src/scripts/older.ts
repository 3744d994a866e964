/*
 * Lets scripts written for the older screens work on the document that is open now. Proxies
 * present its record under the old global names, and the functions look up the open document on
 * each call and hand the work to it or to its payment prices. When the open document is of another
 * class, the operations do nothing.
 */
import { CollectedSaleDocument } from '../document/collectedSale';
import { DepoSayimDocument } from '../document/count';
import { glb_document } from '../document/open';
import { SaleDocument } from '../document/sale';
import type { StokItem } from '../document/types';
import { userNumber } from '../domain/user';
import { openDocument } from '../flow/editor';
import { kaydedilsin_mi } from '../flow/saveOrDiscard';
import { type Group, pricesOf } from '../kinds/older/paymentPrices';
import { loadPaymentPrices } from '../kinds/older/payments';
import { meblag_getir } from '../kinds/sales/collectionPopup';
import { showAlert } from '../ui/dialogs';

export { tahsilatliSatisOdemeToplamGetir } from '../domain/payments';
export { hesaplaSatirKalanTutar, tahsilatlisatisyekunhesapla } from './own/sums';

/* The records and operations of the older screens, as faces of the open document. */

/** Reads the open document's header while it is of one of these classes, and is empty otherwise. */
function faceOf(...classes: (abstract new (...args: never) => object)[]): object {
  // Looked up on each access, because glb_document is a live import that changes as documents open
  // and close. Scripts can keep one face throughout. The empty lists spare them a check before
  // they loop.
  const record = (): object =>
    (classes.some((it) => glb_document instanceof it) && glb_document?.evrak) || {
      stok_listesi: [],
      islem_listesi: [],
    };
  return new Proxy(
    {},
    {
      get: (_, name) => Reflect.get(record(), name),
      // Reaches the record of the open document directly. The empty record is made anew for each
      // access, so nothing written to it lasts.
      set: (_, name, value) => Reflect.set(record(), name, value),
      has: (_, name) => name in record(),
      ownKeys: () => Reflect.ownKeys(record()),
      // Needed along with ownKeys: spreading and Object.keys ask for each key's descriptor and
      // would find none on the empty target.
      getOwnPropertyDescriptor: (_, name) => Reflect.getOwnPropertyDescriptor(record(), name),
    },
  );
}

export const glb_satis = faceOf(SaleDocument, CollectedSaleDocument);
export const glb_satis_tahsilat = faceOf(CollectedSaleDocument);
export const glb_depo_sayim = faceOf(DepoSayimDocument);

const collected = () => (glb_document instanceof CollectedSaleDocument ? glb_document : undefined);

/**
 * Undefined unless a collected sale is open, which is why the callers below use ?. and then change
 * nothing.
 */
function prices() {
  const draft = collected();
  return draft && pricesOf(draft);
}

export async function satis_kaydedilsin_mi(): Promise<void> {
  // Goes by the draft in the editor and not by glb_document, since kaydedilsin_mi needs the open
  // document as a whole.
  if (openDocument?.draft instanceof SaleDocument) await kaydedilsin_mi(openDocument);
}

/** Why lines and payments don't go together; empty when they do. */
export function tahsilat_fatura_uyumlu_mu(): string {
  // The order of the checks decides which message appears. Lines and at least one payment are
  // required even where free collection is allowed; only the comparison of amounts is skipped
  // then.
  const draft = collected();
  if (!draft?.stok_listesi.length) return 'Stok eklemeden evrak kaydedilemez!';
  if (draft.islem_listesi.length === 0) return 'Tahsilat satırı eklemeden evrak kaydedilemez!';
  if (userNumber('yetki_tsat_tahsilat_serbest') !== 0) return '';
  // Something is still to be collected. For a total of 118.30, a payment of 100 ends here, 120
  // gets the mismatch below, and 118.30 gives the empty text.
  if (meblag_getir(draft) > 0)
    return 'Lütfen tahsil edilmesi gereken tutarın tamamını tahsil ediniz!';
  return draft.unpaid === 0
    ? ''
    : 'Fatura toplamı ile Tahsilat toplamları arasında bir uyumsuzluk bulunduğu için işleme devam edilemiyor!';
}

export async function debug_butun_fiyat_kirilimlarini_getir(): Promise<void> {
  const draft = collected();
  if (draft) await loadPaymentPrices(draft);
}
export const debug_stoklari_guncelle = (tip: number): void =>
  prices()?.debug_stoklari_guncelle(tip);
export const kasa_hareket_vazgec = (tip: number): void => prices()?.kasa_hareket_vazgec(tip);
export const stok_fiyatlari_tanima_gore_guncelle = (group: Group): void =>
  prices()?.stok_fiyatlari_tanima_gore_guncelle(group);

export async function depozito_stok_ekle(
  ctx: readonly StokItem[],
  idx: number,
  render_call?: () => void,
): Promise<void> {
  const line = ctx[idx];
  // An index outside the list, or an open document that is no sale, ends the call without a
  // redraw.
  if (!line || !(glb_document instanceof SaleDocument)) return;
  await glb_document.depozitoStokEkle(line);
  render_call?.();
}

export async function depozito_iade_cagir(
  _ctx: readonly StokItem[],
  p_barkod: string,
  render_call?: () => void,
): Promise<void> {
  // The return is booked in the open sale, whatever list the script passes.
  if (!(glb_document instanceof SaleDocument)) return;
  const { status, message } = await glb_document.depozitoIadeCagir(p_barkod);
  if (status) render_call?.();
  else await showAlert(message);
}
