import { formatYYYYMMDDTIME } from '../../base/dates';
import { CollectedSaleDocument } from '../../document/collectedSale';
import type { BaseDocument } from '../../document/document';
import { isReturn } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { userNumber } from '../../domain/user';
import { isInHandOnly } from '../../entry/search/offered';
import type { Target } from '../../entry/search/searchPrefs';
import { type Card, type CardSearch, cardOf, SEARCHED } from '../../flow/catalogue/cards';
import type { OpenDocument } from '../../flow/kind';
import { cari_stok_temini_var } from '../../store/customers/lookups';
import { stok_fiyat_getir } from '../../store/prices/stockPrice';
import { askConfirm } from '../../ui/dialogs';
import { PAGE_SIZE } from '../../ui/pagedList';
import type { Step } from '../../ui/stepper';
import { loadPaymentPrices } from './payments';

export type Listing = CardSearch & { target: Target };

interface CardMode {
  title: string;
  /** On the basket's main button. */
  leadsOn: string;
  /** Where that button leads, if not to the completion. */
  next?(open: OpenDocument): Promise<void>;
}

/** The collection popup switches no prices itself; a script may. */
async function tahsilatBasla(open: OpenDocument): Promise<void> {
  if (open.draft instanceof CollectedSaleDocument) await loadPaymentPrices(open.draft);
  await open.kind.editor.next?.run(open);
}

/** The kinds that the card screen serves, by `modul_tip`. */
export const SATISV2TIPLER: Readonly<Record<string, CardMode>> = {
  [MODUL_TIP.SATIS]: { title: 'Satış', leadsOn: 'Satış Tamamla' },
  [MODUL_TIP.TAHSILATLI_SATIS]: {
    title: 'Tahsilatlı Satış',
    leadsOn: 'Tahsilata Geç',
    next: tahsilatBasla,
  },
  [MODUL_TIP.SUBE_SIPARIS]: { title: 'Şube Sipariş', leadsOn: 'Sipariş Tamamla' },
};

/** Goods that come back take nothing from the warehouse. */
const stopsAtStock = ({ evrak }: BaseDocument): boolean =>
  !isReturn(evrak) && userNumber('depo_miktarkontrol_satis') === 2;

/** A sale is offered what has a price. A branch may order anything, at the default list's price. */
export async function stoklari_yenile(
  document: BaseDocument,
  { text, target, ...groups }: Listing,
  page_index: number,
): Promise<Card[]> {
  const { cari_kodu = '', depoid = '', modul_tip } = document.evrak;
  const forSale = async () => ({
    cari_kodu,
    fiyat_liste_no: document.context.cari?.fiyat_liste_no ?? '',
    fiyati_olanlar_listelensin: true,
    miktari_olanlar_listelensin: stopsAtStock(document) || isInHandOnly(document),
    ...((await cari_stok_temini_var(cari_kodu, true)) && {
      cariTeminSartlari: { cari_kodu, temin_tipler: [1, 2] },
    }),
  });
  const rows = await stok_fiyat_getir({
    ...(Number(modul_tip) === MODUL_TIP.SUBE_SIPARIS ? { withUnpriced: true } : await forSale()),
    ...groups,
    [SEARCHED[target]]: text.trim(),
    depo_kodu: depoid,
    datenow: formatYYYYMMDDTIME(new Date()),
    page_length: PAGE_SIZE,
    page_index,
  });
  return rows.map((row) => cardOf(row, document));
}

/** A step that ends above the warehouse's quantity is not taken: by the setting of sales, in every mode. */
export const withinStock =
  (document: BaseDocument, depodaki_miktar: number, step: Step): Step =>
  (now) => {
    const next = step(now);
    if (!stopsAtStock(document) || next <= Math.max(depodaki_miktar, now)) return next;
    void askConfirm('Depodaki miktardan daha fazla sepete ekleyemezsiniz!');
    return now;
  };
