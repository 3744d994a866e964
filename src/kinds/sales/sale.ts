import type { Numeral } from '../../base/numbers';
import { toDecimal } from '../../base/numbers';
import type { StorageValues } from '../../base/storage';
import type { BaseDocument } from '../../document/document';
import { makeDocument } from '../../document/open';
import { exact } from '../../document/totals';
import { EVRAK_TURU, type Evrak, isReturn } from '../../document/types';
import { EVRAK_SERI_TIP } from '../../domain/enums';
import { documentKinds, MODUL_TIP } from '../../domain/storedKinds';
import { askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import { userNumber } from '../../domain/user';
import { type HeaderForm, headerFault, headerRecord } from '../../entry/header';
import { words } from '../../languages/words';
import { is_cari_acikhesap_allowed, riskOf } from '../../store/customers/lookups';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import { DocumentRefused, evrak_getir } from '../../store/documents/documents';
import { askConfirm } from '../../ui/dialogs';
import {
  CUSTOMER_HEADER,
  HEADER_EDIT_FIELDS,
  type Kind,
  type Particulars,
  type Refusal,
} from '../flow/kind';
import { askidaFatura, cariAdi, depoCari, genelToplam, tarihSaat } from '../flow/listLines';
import { stok_bakiye_kontrol } from './depositBalance';
import {
  eDocumentKey,
  eDocumentType,
  faturaKesilmeyecekCariMi,
  nextOf,
  numberedBy,
} from './eDocuments';
import {
  askida_fatura_durum_guncelle,
  askida_fatura_ust_bilgi_guncelle,
  askidan_fatura_indir,
  fatura_askiya_al,
  suspendedAs,
} from './suspendedInvoice';
import { texts } from './texts';

/** Chooses the counter: it decides series and number, and whether the document goes out on paper. */
async function particulars(form: HeaderForm): Promise<Particulars | Refusal> {
  const { values, cari } = form;
  const iade = values.normal_iade !== '0';
  const evrak_turu = iade ? values.evrak_turu : eDocumentType(values.evrak_turu, cari);
  const eKey = iade ? undefined : eDocumentKey(evrak_turu, cari);
  const key = eKey ?? (iade ? EVRAK_SERI_TIP.SERI_IADE : EVRAK_SERI_TIP.SERI_SATIS);

  const withoutInvoice = !iade && faturaKesilmeyecekCariMi(cari?.cari_kodu ?? '');
  const fault = eKey || withoutInvoice ? undefined : headerFault(form, ['belge_no']);
  if (fault) return { refused: fault };
  // Only a plain sale keeps the number that the page shows.
  const number = key === EVRAK_SERI_TIP.SERI_SATIS ? {} : await nextOf(key);
  if ('refused' in number) return number as Refusal;

  const isForeign = !['TL', 'TRY'].includes(headerRecord(form).doviz_sembol);
  if (isForeign && !iade && userNumber('plasiyer_pavopay_cihaz_id') !== 0) {
    return { refused: 'Pavopay ile Yalnızca TL İşlem Yapılabilir!' };
  }
  return {
    evrak: {
      ticaret_turu: values.ticaret_turu,
      evrak_turu,
      normal_iade: values.normal_iade,
      ...(withoutInvoice && userNumber('belgeno_zorunlu') !== 1 ? { belge_no: '' } : {}),
      ...number,
      ...numberedBy(key),
      cari_id: cari?.cari_id,
      cari_adres_id: cari?.cari_adres_id,
      ...(iade ? {} : { cari_iskonto_oran: cari?.cari_iskonto_oran }),
      cha_vade: Number(cari?.cari_odemeplan_no),
      PostBoxAlias: '',
      ozel_fiyat_liste_no: cari?.fiyat_liste_no,
      ettn: crypto.randomUUID(),
    },
  };
}

async function mayOpen(evrak: Partial<Evrak>): Promise<Refusal | undefined> {
  const isInvoice = Number(evrak.evrak_turu) === EVRAK_TURU.FATURA;
  if (!isInvoice || (await is_cari_acikhesap_allowed(evrak.cari_kodu ?? ''))) return undefined;
  return { refused: 'Açık Hesap İzni Olmayan Cariyle İşleme Devam Edilemez!' };
}

const COLLECT_FIRST =
  'Askıda faturanın tahsilatını gerçekleştirmeden satış işlemi yapamazsınız. Lütfen önce ilgili faturanın tahsilatını yapınız.';
const SUSPEND =
  'Risk limitini aştınız! Faturayı askıya almak ister misiniz? (Fatura askıya alındığı takdirde satış işlemleri, askıdaki faturanın tahsilatı yapılana kadar kilitlenecektir!)';

const hasRiskLimit = (): boolean => userNumber('yetki_risklimiti') === 1;

/**
 * Holds a sale against what its customer may still owe. Above it the user may go on: the invoice is
 * then suspended until the difference is collected.
 */
async function risk_limiti_kontrol(
  { evrak, dip_toplam }: BaseDocument,
  stored: BaseDocument | undefined,
): Promise<Refusal | ((stored: Evrak) => StorageValues)> {
  const free = () => ({});
  if (isReturn(evrak) || !hasRiskLimit()) return free;
  const cari_kodu = evrak.cari_kodu ?? '';
  const cari = await riskOf(cari_kodu);
  if (!cari) return { refused: 'Tanımsız bir hata oldu!' };
  const risklimiti = Number(cari.risklimiti);
  if (risklimiti <= 0) return free;

  const kalan_limit = exact(risklimiti - Number(cari.bakiye));
  const bakiye_fark = toDecimal(
    dip_toplam.yekun - (stored?.dip_toplam.yekun ?? 0),
    userNumber('ondalik_basamak_fiyat'),
  );
  if (bakiye_fark <= kalan_limit) return free;
  if (!(await askConfirm(SUSPEND))) return { refused: '' };
  return ({ seri_no, sira_no }) =>
    fatura_askiya_al({
      seri_no: String(seri_no),
      sira_no: sira_no as Numeral,
      cari_kodu,
      acikta_kalan_meblag: exact(bakiye_fark - kalan_limit),
      tahsil_edildi: false,
    });
}

/** The document as it stands in the store, before the edit. */
async function storedSale(doc_index: number): Promise<BaseDocument> {
  const stored = await evrak_getir(doc_index);
  if (!stored) throw new DocumentRefused('gone');
  return makeDocument(stored.evrak as Evrak);
}

export const sale: Kind = {
  document: documentKinds[MODUL_TIP.SATIS],
  title: words.sale,
  header: {
    fields: [
      'evrak_giris_barkodu',
      'ticaret_turu',
      'evrak_turu',
      'normal_iade',
      ...CUSTOMER_HEADER,
    ],
    seri_anahtari: EVRAK_SERI_TIP.SERI_SATIS,
    evrak_turu_yetkisi: 'yetki_evrak_turu_satis',
    sira_no_okutulur: true,
    limits: { seri_no: 6 },
  },
  checks: [
    'doviz',
    'seri',
    'seri_uzunluk',
    'sira',
    'sira_uzunluk',
    'depo',
    'cari',
    'adres',
    'evrak_tarihi',
  ],
  particulars,
  mayOpen,
  headerEdit: {
    evrak_baslik: texts.saleHeader,
    fields: HEADER_EDIT_FIELDS,
    checks: ['seri', 'seri_uzunluk', 'sira', 'sira_uzunluk', 'evrak_tarihi'],
  },
  lines: {
    unsent: [cariAdi, tarihSaat, depoCari, genelToplam, askidaFatura],
    sent: [tarihSaat, depoCari],
  },
  ozet: { normal: VERI_TIPI.SATIS, iade: VERI_TIPI.SATIS_IADE },
  startFault: () => (askida_fatura_var_mi() ? COLLECT_FIRST : undefined),
  editFault: () => (hasRiskLimit() && askida_fatura_var_mi() ? COLLECT_FIRST : undefined),

  async beforeStoring(document, doc_index) {
    const stored = doc_index === undefined ? undefined : await storedSale(doc_index);
    return (await stok_bakiye_kontrol(document, stored)) ?? risk_limiti_kontrol(document, stored);
  },
  renumbered: (before, after) =>
    suspendedAs(before.seri_no, before.sira_no)
      ? askida_fatura_ust_bilgi_guncelle(String(after.seri_no), after.sira_no as Numeral)
      : {},
  async deleted({ evrak, dip_toplam: { yekun } }) {
    if (!hasRiskLimit()) return {};
    const cari_kodu = evrak.cari_kodu ?? '';
    if (isReturn(evrak)) return askida_fatura_durum_guncelle(cari_kodu, yekun, false);
    if (suspendedAs(evrak.seri_no, evrak.sira_no)?.cari_kodu === cari_kodu) {
      return askidan_fatura_indir(Number(evrak.evrak_turu) === EVRAK_TURU.FATURA ? yekun : 0);
    }
    return askida_fatura_durum_guncelle(cari_kodu, yekun, true);
  },
};
