/*
 * Turns an order or return that the user has claimed into a document ready for editing.
 * `satispazaryeribasla` goes step by step through connection, customer, number and lines, and a
 * refusal at one step ends the work before a draft exists. The customer comes first because the
 * choice of number series depends on him. When lines cannot be fetched, the list of waiting orders
 * is asked for the reason.
 */
import { formatYYYYMMDDTIME } from '../../base/dates';
import { exact } from '../../base/rounding';
import {
  type PazaryeriDocument,
  type PazaryeriEvrak,
  type PazaryeriSatir,
  paidWhole,
} from '../../document/marketplace';
import { fiyatOlustur } from '../../document/totals';
import { EVRAK_TURU, TICARET_TURU } from '../../document/types';
import { ENTEGRASYON_TIP, EVRAK_SERI_TIP, MODUL_TIP } from '../../domain/enums';
import { userNumber, userText } from '../../domain/user';
import { secilen_cari_getir } from '../../entry/header';
import type { SecilenCari } from '../../entry/header/types';
import { type BaseKind, isRefusal, type OpenDocument, type Refusal } from '../../flow/kind';
import { tradeLines } from '../../flow/orders/lines';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { connectionType } from '../../platform/device';
import { PazaryeriService } from '../../services/marketplace/client';
import type { OrderRow, SiparisBilgileri } from '../../services/marketplace/rows';
import { withCardCodes } from '../../store/cardCodes';
import { DB_TABLES } from '../../store/import/dataSets';
import { downloadEnded } from '../../sync/download/download';
import type { OrderNumbers } from '../../sync/online/orderLines';
import { btn_veri_indir_nwo } from '../../templates/sync/download';
import { suspendWaits } from '../../ui/waiting';
import { nextOf, numberedBy } from '../sales/eDocuments';
import { openDraft } from './draft';
import { tellOffline, UNKNOWN_FAILURE } from './replies';
import { marketplaceReturn } from './return';
import { checkoutSale, marketplaceSale } from './sale';

/**
 * A function, so that the setting is read when it is needed and not once when the module loads.
 */
const depo = () => userText('varsayilan_kaynak_depo_kodu');

/** What a claimed order or return is fetched by. */
type Claim = OrderNumbers &
  Pick<SiparisBilgileri, 'is_iade' | 'sip_guid' | 'sip_no' | 'sip_kaynak'>;

async function linesOf(rows: readonly OrderRow[], siparis: Claim): Promise<PazaryeriSatir[]> {
  const hasVat = userNumber('entegrasyon_tipi') === ENTEGRASYON_TIP.KX4;
  // The price is multiplied by the unit's factor first: 2.5 with a factor of 12 goes in as 30.
  const withVat = ({ fiyat, birim_katsayi, vergi_id }: Omit<OrderRow, 'claimItemId'>) =>
    fiyatOlustur(hasVat, TICARET_TURU.PERAKENDE, fiyat * birim_katsayi, 0, vergi_id);
  // `claimItemId` is taken off every row and put back for returns alone, where each line also gets
  // its own uuid. The sort works on the new array, so the server's rows keep their order. Equal
  // categories compare as 0 and stay in the order they came in; by character codes "Zeytin" comes
  // before "Çay".
  const priced = rows
    .map(({ claimItemId, ...row }) => ({
      ...row,
      ...(siparis.is_iade && { uuid: crypto.randomUUID(), claimItemId }),
      fiyat: exact(withVat(row)),
    }))
    // By character codes, not by the alphabet.
    .sort(
      (a, b) => Number(a.kategori_adi > b.kategori_adi) - Number(a.kategori_adi < b.kategori_adi),
    );
  // If `tradeLines` gives nothing, the document gets an empty list.
  return ((await tradeLines(priced, siparis, depo())) ?? []).map(paidWhole);
}

/** The lines of an order or a return, none of them picked yet. */
export async function fetchLines(
  siparis: Claim,
): Promise<Pick<PazaryeriEvrak, 'stok_listesi' | 'eksik_satir_var'> | Refusal> {
  const reply = await (siparis.is_iade
    ? PazaryeriService.iade_detaylar_getir(siparis.sip_guid)
    : PazaryeriService.siparis_detaylar_getir(siparis));
  // The presence of data decides here, not the status.
  if (reply.data) {
    const { satirlar, eksik_satir_var } = reply.data;
    return { stok_listesi: await linesOf(satirlar, siparis), eksik_satir_var };
  }
  // The offline message is an extra: the refusal is still returned, with `UNKNOWN_FAILURE` when
  // `lossOf` finds no reason.
  await tellOffline(reply);
  return { refused: (await lossOf(siparis)) ?? UNKNOWN_FAILURE };
}

/** Why an order that was claimed can no longer be opened; undefined when nobody has taken it away. */
async function lossOf({ sip_no, sip_kaynak }: Claim): Promise<string | undefined> {
  const { data } = await PazaryeriService.siparisler_getir();
  if (!data) return undefined;
  // Number and source are compared together, so an order with the same number from another source
  // does not match.
  const order = data.find((it) => it.sip_no === sip_no && it.sip_kaynak === sip_kaynak);
  if (!order) return `#${sip_no} artık beklemiyor: iptal edilmiş veya tamamlanmış.`;
  const { sip_toplayan_adi: picker } = order;
  return picker && picker !== userText('tam_adi')
    ? `#${sip_no} artık sizde değil, toplayan: ${picker}`
    : undefined;
}

/** The customer of an order is often newer than the last download. */
async function customerOf(siparis: SiparisBilgileri): Promise<SecilenCari | undefined> {
  // Run anew after each download, because the card code may be found only then. The default falls
  // back on the order's own code if `withCardCodes` returns an empty list.
  const onDevice = async () => {
    const [{ cari_kodu } = siparis] = await withCardCodes([siparis]);
    return secilen_cari_getir(cari_kodu);
  };
  const known = await onDevice();
  // A return goes on without a customer, so no download is started for it.
  if (known || siparis.is_iade) return known;
  // One that runs may bring him, and lets no other begin.
  await downloadEnded();
  const arrived = await onDevice();
  if (arrived) return arrived;
  // The download shows its own progress.
  await btn_veri_indir_nwo(
    [DB_TABLES.CARI_HESAPLAR, DB_TABLES.CARI_HESAP_ADRESLERI],
    false,
  ).finally(suspendWaits());
  // The last look: undefined here makes the caller refuse the sale. A download that throws does
  // not get this far, since `finally` passes the error on.
  return onDevice();
}

/**
 * The order of the tests matters. A return has its own series whatever the customer is. An
 * e-invoice needs the flag on both sides: with the user's `is_efatura` and `is_earsiv` at 1 and
 * the customer's `is_efatura` at 0, the result is `SERI_EARSIV`. A missing customer counts as not
 * registered.
 */
function counterOf({ is_iade }: SiparisBilgileri, cari: SecilenCari | undefined): EVRAK_SERI_TIP {
  if (is_iade) return EVRAK_SERI_TIP.SERI_IADE;
  if (userNumber('is_efatura') === 1 && Number(cari?.is_efatura) === 1)
    return EVRAK_SERI_TIP.SERI_EFATURA;
  return userNumber('is_earsiv') === 1
    ? EVRAK_SERI_TIP.SERI_EARSIV
    : EVRAK_SERI_TIP.SERI_PAZARYERI_SATIS;
}

/** The kind in which a claimed order or return is edited. */
export function marketplaceKind(is_iade: boolean): BaseKind<PazaryeriDocument> {
  if (is_iade) return marketplaceReturn;
  return userNumber('qr_kapat_pazaryeri_satis') === 1 ? checkoutSale : marketplaceSale;
}

/** The document of an order or a return that the user has claimed. */
export async function satispazaryeribasla(
  claimed: SiparisBilgileri,
): Promise<OpenDocument<PazaryeriDocument> | Refusal> {
  if (connectionType() === 'none') return { refused: ceviriGetir(words.noInternet) };
  const now = formatYYYYMMDDTIME(new Date());
  const cari = await customerOf(claimed);
  // From here on `siparis` is used instead of `claimed`, so that lines and draft carry the code of
  // the customer who was found.
  const siparis = { ...claimed, cari_kodu: cari?.cari_kodu ?? claimed.cari_kodu };
  if (!cari && !siparis.is_iade) {
    return { refused: 'Cari Bilgilerine Ulaşılamadı! Lütfen sistem yönetinicinize danışınız.' };
  }
  const counter = counterOf(siparis, cari);
  const number = await nextOf(counter);
  if (isRefusal(number)) return number;
  const lines = await fetchLines(siparis);
  if (isRefusal(lines)) return lines;

  // These three are taken out so that the spread of `order` does not put them into the document.
  // Later keys win in the literal below, so its own dates and defaults override fields of the same
  // name in the order.
  const { is_iade, sip_tarih, sip_toplayan_adi, ...order } = siparis;
  const draft = openDraft(
    {
      belge_no: '',
      ...number,
      ...(is_iade ? { seri_kaynak: counter } : numberedBy(counter)),
      ...order,
      evrak_tarihi: now,
      belge_tarihi: now,
      depoid: depo(),
      depoadi: '',
      cari_adres_no: cari?.adres_no ?? 0,
      cari_adres: cari?.adres ?? '',
      aciklama: '',
      sorumluluk_merkezi: '',
      proje_alani: '',
      temsilci_kodu: userText('plasiyer_kodu'),
      modul_tip: MODUL_TIP.PAZARYERI_SATIS,
      evrak_turu: EVRAK_TURU.FATURA,
      ticaret_turu: TICARET_TURU.PERAKENDE,
      normal_iade: 0,
      ...lines,
    },
    { cari },
  );
  return { kind: marketplaceKind(is_iade), draft };
}
