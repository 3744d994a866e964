/*
 * Describes a sale to the document flow: how its header is made, how its draft is priced and
 * checked, and what goes with completing, changing and deleting it. The form of the start page
 * runs through `create`, which settles type, counter and header and hands them to `open` for the
 * draft. `saleRules`, `invoiceRecord` and `INVOICE_STEPS` are exported apart, so that another kind
 * of sale can be built from the same pieces. The steps also look after the suspended invoice: a
 * change of its sale is written to it, and a delete passes its place on. Whatever can be refused
 * returns the refusal as a value, which has to be tested before going on.
 */
import { html, nothing } from 'lit-html';
import type { Numeral } from '../../base/numbers';
import type { StorageValues } from '../../base/storage';
import { balanceMove } from '../../document/movements';
import { documentOptions } from '../../document/options';
import { SALES_PRICES } from '../../document/prices';
import { SaleDocument } from '../../document/sale';
import {
  type DocumentContext,
  type Evrak,
  type EvrakGirdisi,
  isInvoice,
  isReturn,
} from '../../document/types';
import { EVRAK_SERI_TIP, MODUL_TIP } from '../../domain/enums';
import { IN_RETURNS_OUT } from '../../domain/stockMoves';
import { storedAs } from '../../domain/storedKinds';
import { userNumber } from '../../domain/user';
import { type HeaderForm, headerFault, tradeRecord } from '../../entry/header';
import { editorPage } from '../../flow/editor';
import { isRefusal, type Kind, type Refusal, type SavedDocument } from '../../flow/kind';
import { edit, editHeader, print, printLast, voidAndRemove } from '../../flow/listActions';
import { cariAdi, depoCari, genelToplam, listLine, tarihSaat } from '../../flow/listLines';
import { summaryEntry } from '../../flow/summary';
import { words } from '../../languages/words';
import { saleRecord } from '../../print/record/builders';
import { is_cari_acikhesap_allowed } from '../../store/customers/lookups';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import { offerCollection, offersCollection } from '../payments/offer';
import { hasTerminal } from '../terminal/pairing';
import { paySale } from '../terminal/paySale';
import { voidSale, voidUnfinished } from '../terminal/voids';
import { stok_bakiye_kontrol } from './depositBalance';
import { howManyDeposits } from './depositQuestion';
import {
  eDocumentKey,
  eDocumentType,
  faturaKesilmeyecekCariMi,
  nextOf,
  numberedBy,
} from './eDocuments';
import { CUSTOMER_HEADER, HEADER_EDIT_FIELDS } from './fields';
import { pdf, pdfOfSent } from './pdf';
import { hasRiskLimit, mustCollectFirst, risk_limiti_kontrol } from './riskLimit';
import {
  askida_fatura_ust_bilgi_guncelle,
  askidan_fatura_indir,
  suspendedAs,
} from './suspendedInvoice';
import { texts } from './texts';

/** The header of an invoice or a dispatch note. */
export interface SaleEvrak extends Evrak {
  /** The counter that numbers it. */
  seri_kaynak?: EVRAK_SERI_TIP;
  PostBoxAlias?: string;
  cha_vade?: number;
  /**
   * `create` copies it from the customer for a sale and adds none for a return.
   */
  cari_iskonto_oran?: number | null;
  ozel_fiyat_liste_no?: Numeral;
}

export type Sale = SaleDocument<SaleEvrak>;

/** How a sale is priced, checked and booked, whether it is collected at once or not. */
export const saleRules = (own: { depozito?: true } = {}) =>
  ({
    options: documentOptions({
      depoMiktarKontrol: 'depo_miktarkontrol_satis',
      depoMiktarGoster: 'yetki_depomiktar_satis',
      rezerveGoster: true,
      ayniKodlu: 'aynikodlu_satis',
      ...own,
    }),
    prices: SALES_PRICES,
    stock: storedAs.SATIS.stock,
    stoppedBy: 'satisdursun',
  }) as const;

/** What the headers of a sale and of one with collection take from the start page. */
export const invoiceRecord = (form: HeaderForm) => ({
  ...tradeRecord(form),
  cha_vade: Number(form.cari?.cari_odemeplan_no),
  PostBoxAlias: '',
  ozel_fiyat_liste_no: form.cari?.fiyat_liste_no,
  ettn: crypto.randomUUID(),
});

/**
 * Adds to the shared rules those of a plain sale. `depozito` has to go in through `saleRules`,
 * because it belongs inside the nested `options` and would end up beside them if it were listed
 * here.
 */
const open = (evrak: EvrakGirdisi<SaleEvrak>, context: DocumentContext): Sale =>
  new SaleDocument<SaleEvrak>(
    evrak,
    {
      ...saleRules({ depozito: true }),
      balance: IN_RETURNS_OUT,
      checksZeroPrices: true,
      offersStockInHand: true,
      switchesPriceList: true,
      keepsToRange: true,
      takesBack: true,
      howManyDeposits,
    },
    context,
  );

/**
 * Without a terminal each currency passes. With one, the symbol has to be exactly 'TL' or 'TRY',
 * so 'USD' is refused.
 */
export const notForTerminal = (doviz_sembol: string): Refusal | undefined =>
  hasTerminal() && !['TL', 'TRY'].includes(doviz_sembol)
    ? { refused: 'Pavopay ile Yalnızca TL İşlem Yapılabilir!' }
    : undefined;

/** Chooses the counter: it decides series and number, and whether the document goes out on paper. */
async function create(form: HeaderForm): Promise<Sale | Refusal> {
  const { values, cari } = form;
  // Compared as text: '0' is a sale, and everything else, a missing value included, counts as a
  // return.
  const iade = values.normal_iade !== '0';
  // A return keeps the type chosen on the page. That of a sale is worked out from the choice and
  // the customer, so the key below must be looked up with this result and not with the form's
  // value.
  const evrak_turu = iade ? values.evrak_turu : eDocumentType(values.evrak_turu, cari);
  const eKey = iade ? undefined : eDocumentKey(evrak_turu, cari);
  // A return has no `eKey` and ends at SERI_IADE; a sale ends at SERI_SATIS when its type and
  // customer give no key of their own.
  const key = eKey ?? (iade ? EVRAK_SERI_TIP.SERI_IADE : EVRAK_SERI_TIP.SERI_SATIS);

  const withoutInvoice = !iade && faturaKesilmeyecekCariMi(cari?.cari_kodu ?? '');
  // Skipped as a whole for a sale with a key of its own or a customer who gets no invoice. A
  // return is checked in any case, since both conditions are false for it.
  const fault = eKey || withoutInvoice ? undefined : headerFault(form, ['belge_no']);
  if (fault) return { refused: fault };
  // Only a plain sale keeps the number that the page shows.
  const number = key === EVRAK_SERI_TIP.SERI_SATIS ? {} : await nextOf(key);
  // The result is spread into the header below, so a refusal has to leave here or its fields would
  // end up in the document.
  if (isRefusal(number)) return number;

  const header = invoiceRecord(form);
  // False for a return, which therefore passes in any currency even with a terminal;
  // `sellsAnything` keeps returns away from the terminal later.
  const unpayable = !iade && notForTerminal(header.doviz_sembol);
  if (unpayable) return unpayable;
  // Later entries win: what `nextOf` gave replaces the number that came with the form, while the
  // empty object of a plain sale leaves that one standing.
  return open(
    {
      ...header,
      modul_tip: MODUL_TIP.SATIS,
      evrak_turu,
      ...(withoutInvoice && userNumber('belgeno_zorunlu') !== 1 ? { belge_no: '' } : {}),
      ...number,
      ...numberedBy(key),
      cari_id: cari?.cari_id,
      cari_adres_id: cari?.cari_adres_id,
      ...(iade ? {} : { cari_iskonto_oran: cari?.cari_iskonto_oran }),
    },
    { cari },
  );
}

/** The payment terminal takes no returns. */
const sellsAnything = ({ evrak, stok_listesi }: Sale): boolean =>
  !isReturn(evrak) && stok_listesi.some(({ miktar }) => miktar > 0);

/**
 * Only an invoice needs the customer's permission for an open account. For other documents the
 * first condition already decides, and the customer isn't looked up.
 */
async function checkOpenAccount(sale: Sale): Promise<Refusal | undefined> {
  if (!isInvoice(sale.evrak) || (await is_cari_acikhesap_allowed(sale.evrak.cari_kodu ?? '')))
    return undefined;
  return { refused: 'Açık Hesap İzni Olmayan Cariyle İşleme Devam Edilemez!' };
}

/** The suspended invoice goes with the sale that it is. */
async function suspendedWithout({ draft, applied }: SavedDocument<Sale>): Promise<StorageValues> {
  const { evrak } = draft;
  // `suspendedAs` compares series and number where a uuid is missing, and those can coincide, so
  // the customer has to agree too before the invoice is given up.
  const isIt = !isReturn(evrak) && suspendedAs(evrak)?.cari_kodu === evrak.cari_kodu;
  // The stored balance is lowered by this movement before the next invoice is worked out: with a
  // balance of 1200, a limit of 1000 and a movement of 50, the next one owes 150.
  return isIt ? askidan_fatura_indir(balanceMove(applied)) : {};
}

/** Marks the suspended invoice, as long as it has to be collected. */
const askidaFatura = listLine(['uuid', 'seri_no', 'sira_no'], ({ evrak }) => {
  // Needs the three fields listed above, by which `suspendedAs` compares.
  const fatura = suspendedAs(evrak);
  return fatura && !fatura.tahsil_edildi
    ? html`<strong class="bad to-collect">ASKIDA FATURA</strong>`
    : nothing;
});

/** What it takes to complete, change and delete a sale, whether made from orders or not. */
export const INVOICE_STEPS = {
  // The deposits come first: a refusal there ends the check, and the risk limit is asked only if
  // there is none.
  check: async (document) =>
    (await stok_bakiye_kontrol(document.draft, document.before)) ?? risk_limiti_kontrol(document),
  // A document with an `id` has been stored before, so completing an edit starts no second payment
  // on the terminal.
  pay: async (document, checked) =>
    hasTerminal() && document.id === undefined && sellsAnything(document.draft)
      ? paySale(document, checked, 'invoice')
      : undefined,
  // Looked up by the state before the edit, as the number may have changed since. The invoice gets
  // the new number, and the difference counts only if it has an `irsaliye_meblag`: 100 that
  // becomes 130 adds 30, and a smaller sale adds a negative amount.
  changes: (before, after) =>
    before && after && suspendedAs(before.evrak)
      ? { values: askida_fatura_ust_bilgi_guncelle(after.evrak, after.payable - before.payable) }
      : {},
  async beforeDelete(document) {
    // The void comes before everything else: if it is refused, the sale stays and so does its
    // suspended invoice.
    const voided = await voidSale(document);
    if (isRefusal(voided)) return voided;
    const values = await suspendedWithout(document);
    // `voided` may be undefined, and then only `values` remain. They stand last, so they would
    // replace an entry of the same name from the void.
    return (stored) => ({ ...voided?.(stored), values });
  },
} satisfies Partial<Kind<Sale>>;

export const sale: Kind<Sale> = {
  stored: storedAs.SATIS,
  title: words.sale,
  pages: {
    start: '/zpages/pelmor_satis/satis/satissecim/',
    list: '/zpages/pelmor_satis/satis/satis/',
  },
  stampsVisit: true,
  start: {
    layout: {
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
    fault: mustCollectFirst,
    create,
    prepare: checkOpenAccount,
  },
  open,
  editor: {
    title: () => 'Yeni Satış',
    page: editorPage('document_body'),
    catalogue: { right: 'yetki_satis', name: 'Satış', completion: 'Satış Tamamla' },
    // The start page asks `mustCollectFirst` unconditionally, the editor only where there is a
    // risk limit.
    fault: () => (hasRiskLimit() ? mustCollectFirst() : undefined),
  },
  ...INVOICE_STEPS,
  // Returns are entered under a type of their own, so the day's report shows them beside the sales
  // instead of subtracting them.
  summary: ({ total }, evrak) => [
    summaryEntry(isReturn(evrak) ? VERI_TIPI.SATIS_IADE : VERI_TIPI.SATIS, evrak, total),
  ],
  savedText: () => (offersCollection() ? '' : undefined),
  // Hands over a function, so the collection doesn't begin until that is called. A return has
  // nothing to collect and offers none.
  offer: ({ draft: { evrak } }) =>
    offersCollection() && !isReturn(evrak) ? () => offerCollection(evrak) : undefined,
  print: { record: saleRecord, code: ({ evrak_turu }) => Number(evrak_turu), remembered: true },
  list: {
    unsent: [cariAdi, tarihSaat, depoCari, genelToplam, askidaFatura, voidUnfinished],
    sent: [tarihSaat, depoCari],
    actions: [edit, editHeader, voidAndRemove, print, pdf],
    sentActions: [print, pdfOfSent],
    button: printLast,
  },
  headerEdit: {
    evrak_baslik: texts.saleHeader,
    fields: HEADER_EDIT_FIELDS,
    checks: ['seri', 'seri_uzunluk', 'sira', 'sira_uzunluk', 'evrak_tarihi'],
  },
};
