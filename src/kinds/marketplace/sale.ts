import type { PazaryeriDocument } from '../../document/marketplace';
import { SIPARISDISI_STOK_KONTROL_TIP, SIPARISMIKTAR_KONTROL_TIP } from '../../document/options';
import { storedAs } from '../../domain/storedKinds';
import { editorPage } from '../../flow/editor';
import { STORE_FAILED } from '../../flow/failures';
import { type BaseKind, CANCELLED, type Refusal } from '../../flow/kind';
import { marketplaceRecord } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { stokBarkodlariGetir } from '../../store/stock/stockFigures';
import { isSameUnit } from '../../store/stock/units';
import { askConfirm } from '../../ui/dialogs';
import { closeOrder } from './closing';
import { openDraft } from './draft';
import { list } from './list';
import { codePage, JUST_COMPLETED, PAGES } from './pages';

async function checkLines({
  stok_listesi,
  options,
}: PazaryeriDocument): Promise<Refusal | undefined> {
  const beside = stok_listesi.some(({ miktar, sip_miktar }) => miktar > 0 && !sip_miktar);
  // More may have been delivered than was ordered: nobody could make less of what he has not picked.
  const above = stok_listesi.some(
    ({ miktar, sip_miktar, alt_miktar }) =>
      (miktar > 0 || alt_miktar) && miktar > (sip_miktar ?? miktar),
  );
  const BESIDE = 'Siparişte bulunmayan satır(lar) mevcut!';
  const ABOVE = 'Sipariş miktarlarını aşan satır(lar) mevcut!';
  const BOTH = 'Siparişte bulunmayan ve miktar aşımı bulunan satır(lar) mevcut!';

  if (beside && options.siparisdisi_stok_kontrol_tip === SIPARISDISI_STOK_KONTROL_TIP.EKLEME) {
    return { refused: `${BESIDE} İşleme devam edilemez!` };
  }
  if (above && options.siparismiktar_kontrol_tip === SIPARISMIKTAR_KONTROL_TIP.DURDUR) {
    return { refused: `${ABOVE} İşleme devam edilemez!` };
  }
  if (!beside && !above) return undefined;
  const one = beside ? BESIDE : ABOVE;
  const question = `${beside && above ? BOTH : one} Satışı tamamlamak istediğinize emin misiniz?`;
  return (await askConfirm(question)) ? undefined : CANCELLED;
}

/** A picked order that goes up to the back office as an invoice. */
export const marketplaceSale: BaseKind<PazaryeriDocument> = {
  stored: storedAs.PAZARYERI_SATIS,
  title: 'Pazaryeri Satış',
  pages: PAGES,
  open: openDraft,
  editor: {
    title: () => 'Yeni Pazaryeri Satış',
    page: editorPage('document_body_ps'),
    saving: 'Sipariş Durumu Kontrol Ediliyor...',
  },
  check: ({ draft }) => checkLines(draft),
  pay: ({ draft }) => closeOrder(draft, 'upload'),
  savedText: () => '',
  failedText: STORE_FAILED,
  print: {
    record: marketplaceRecord,
    code: PRINT_KIND.FATURA,
    shownAt: ({ is_qr_evrak }, id) => (is_qr_evrak ? codePage(id) : undefined),
  },
  list,
};

export const CODE_TOO_LONG =
  'Satırlar kasa koduna sığmıyor veya barkodları yok! Kod türünün ya da düzeninin değiştirilmesi için yöneticinize danışınız.';

/** A till rings up nothing that has no barcode: the customer would get it for nothing. */
async function findBarcodes({ stok_listesi }: PazaryeriDocument): Promise<Refusal | undefined> {
  for (const line of stok_listesi) {
    if (line.miktar <= 0 || line.barkod) continue;
    const known = (await stokBarkodlariGetir(line.stok_kodu)).find(
      ({ birim_adi, renk_id, beden_id }) =>
        isSameUnit(line.birimadi, birim_adi) &&
        Number(renk_id) === Number(line.renk_id) &&
        Number(beden_id) === Number(line.beden_id),
    );
    if (!known?.bar_kodu)
      return { refused: `Barkodu olmayan ürünü kasa okuyamaz: ${line.stok_adi}` };
    line.barkod = known.bar_kodu;
  }
  return undefined;
}

/** A picked order that a till rings up from a code on the screen. */
export const checkoutSale: BaseKind<PazaryeriDocument> = {
  ...marketplaceSale,
  stored: storedAs.PAZARYERI_QR,
  // Once the order is closed, it is too late to find that there is no code.
  async check({ draft }) {
    const { hasCode } = await import('../../document/checkoutImage');
    return (
      (await findBarcodes(draft)) ??
      (hasCode(draft.stok_listesi) ? checkLines(draft) : { refused: CODE_TOO_LONG })
    );
  },
  pay: ({ draft }) => closeOrder(draft, 'code'),
  continuesAt: () => codePage(JUST_COMPLETED),
};
