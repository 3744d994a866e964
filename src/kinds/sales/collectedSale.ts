/*
 * Defines a sale that is completed together with its payments. The start form gives an invoice
 * record, the editor fills the lines, and the collection page enters the payments. Completion then
 * checks the payments, the risk limit and any overpayment, in that order, before a terminal
 * payment is run. The summary books the sale and, where one was stored with it, the collection.
 * The draft's `isOnTerminal` steers much of this: such a sale skips the checks of payments and
 * change, and counts as fully paid for the risk limit.
 */
import { CollectedSaleDocument } from '../../document/collectedSale';
import { type DocumentContext, type EvrakGirdisi, isReturn } from '../../document/types';
import { EVRAK_SERI_TIP, MODUL_TIP, ODEME_CINSI } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { inLira } from '../../domain/money';
import type { PaymentEntry } from '../../domain/payments';
import { storedAs } from '../../domain/storedKinds';
import { userNumber } from '../../domain/user';
import type { HeaderForm } from '../../entry/header';
import { IN_PAYMENT } from '../../flow/complete';
import { editorPage } from '../../flow/editor';
import { CANCELLED, isRefusal, type Kind, type OpenDocument, type Refusal } from '../../flow/kind';
import { edit, print, takeBackAndRemove } from '../../flow/listActions';
import { cariAdi, depoCari, genelToplamSembolsuz, tarihSaat } from '../../flow/listLines';
import { summaryEntry } from '../../flow/summary';
import { ceviriGetir } from '../../languages';
import { collectedSaleRecord } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import { askConfirm } from '../../ui/dialogs';
import { hasTerminal, pairOnce } from '../terminal/pairing';
import { paySale } from '../terminal/paySale';
import { voidSale, voidUnfinished } from '../terminal/voids';
import { isForTerminal, tahsilatEkraninaGec } from './collectionPopup';
import { numberedBy } from './eDocuments';
import { CUSTOMER_HEADER } from './fields';
import { aboveRiskLimit } from './riskLimit';
import { invoiceRecord, notForTerminal, type SaleEvrak, sale, saleRules } from './sale';
import { texts } from './texts';

interface CollectedSaleEvrak extends SaleEvrak {
  islem_listesi: PaymentEntry[];
  /** The collection that it is stored with, under a number of its own. */
  tahsilat?: Header;
}

/** The screen on which its prices follow its payments. */
export const TWO_TABS = '/zpages/pelmor_satis/tahsilatlisatis/tahsilatlisatisstokliste/';

type CollectedSale = CollectedSaleDocument<CollectedSaleEvrak>;

/**
 * The empty payment list stands before the spread, so a stored document keeps its own payments and
 * a new one starts with none.
 */
const open = (
  evrak: EvrakGirdisi<SaleEvrak> & Partial<CollectedSaleEvrak>,
  context: DocumentContext,
): CollectedSale =>
  new CollectedSaleDocument<CollectedSaleEvrak>(
    { islem_listesi: [], ...evrak },
    // There a customer with an agreed range gets nothing else.
    { ...saleRules(), ...(evrak.iki_sekmede && { keepsToRange: true }) },
    context,
  );

/**
 * A currency that the terminal cannot take is refused before a document is made. Unless
 * `belgeno_zorunlu` is 1, the entered document number is blanked; the numbering is spread
 * afterwards and has the last word on the fields it sets.
 */
function create(form: HeaderForm): CollectedSale | Refusal {
  const { cari } = form;
  const header = invoiceRecord(form);
  return (
    notForTerminal(header.doviz_sembol) ??
    open(
      {
        ...header,
        modul_tip: MODUL_TIP.TAHSILATLI_SATIS,
        ...(userNumber('belgeno_zorunlu') !== 1 && { belge_no: '' }),
        ...numberedBy(EVRAK_SERI_TIP.SERI_SATIS),
        cari_iskonto_oran: cari?.cari_iskonto_oran,
      },
      { cari },
    )
  );
}

/** Of money that was taken on the device. */
function checkPayments(document: OpenDocument<CollectedSale>): Refusal | undefined {
  const { draft } = document;
  if (draft.isOnTerminal) return undefined;
  if (draft.outcomeFirst) return { refused: IN_PAYMENT };
  // Payments have to match the total only when the user's setting is 0 and there is no terminal.
  // Otherwise a part payment passes this step, but an empty list is still refused below.
  const mustMatch = userNumber('yetki_tsat_tahsilat_serbest') === 0 && !hasTerminal();
  if (mustMatch && !draft.tahsilatliSatisUyumluMu()) {
    return { refused: 'Fatura tutarı kadar tahsilat yapılmalıdır!' };
  }
  if (draft.islem_listesi.length === 0) {
    return { refused: 'Tahsilat işlemi gerçekleştirmeden evrak tamamlanamaz!' };
  }
  return isForTerminal(document)
    ? { refused: 'Tahsilat yalnızca PavoPay ile alınabilir!' }
    : undefined;
}

/** Unlike a sale it is never suspended. A customer who is over the limit already gets nothing. */
async function checkRisk(document: OpenDocument<CollectedSale>) {
  // Only the unpaid part can add to the customer's risk: on a sale of 100 with 70 paid that is 30,
  // and on the terminal it is 0. A result of zero or less is within the limit.
  const { isOnTerminal, unpaid } = document.draft;
  const above = await aboveRiskLimit(document, isOnTerminal ? 0 : unpaid);
  if (isRefusal(above)) return above;
  if (above <= 0) return undefined;
  // Either answer leads back to the payments.
  await askConfirm('Risk limitini aştınız!');
  return CANCELLED;
}

/** What was paid too much goes to the customer's account, unless the cashier has given it back. */
async function checkChange({ draft }: OpenDocument<CollectedSale>): Promise<Refusal | undefined> {
  const { isOnTerminal, unpaid, islem_listesi } = draft;
  // A negative `unpaid` means too much was paid. With a total of 100 and payments of 120 it is
  // -20, and the question names 20. Payments that count as matching the total raise no question.
  if (isOnTerminal || unpaid >= 0 || draft.tahsilatliSatisUyumluMu()) return undefined;
  // One cash entry among the payments is enough to choose the wording for cash.
  const isCash = islem_listesi.some(({ cinsi }) => cinsi === ODEME_CINSI.Nakit);
  const question = ceviriGetir(isCash ? texts.overpaidInCash : texts.overpaid);
  // Saying no cancels the completion without an error, so the cashier can correct the payments.
  return (await askConfirm(question.replace('#', inLira(-unpaid)))) ? undefined : CANCELLED;
}

export const collectedSale: Kind<CollectedSale> = {
  stored: storedAs.TAHSILATLI_SATIS,
  title: 'Tahsilatlı Satış',
  pages: {
    start: '/zpages/pelmor_satis/tahsilatlisatis/tahsilatlisatissecim/',
    list: '/zpages/pelmor_satis/tahsilatlisatis/tahsilatlisatis/',
  },
  stampsVisit: true,
  start: {
    layout: {
      fields: ['ticaret_turu', 'evrak_turu', 'normal_iade', ...CUSTOMER_HEADER],
      seri_anahtari: EVRAK_SERI_TIP.SERI_SATIS,
      evrak_turu_yetkisi: 'yetki_evrak_turu_satis',
      iadesiz: true,
      limits: { seri_no: 6 },
    },
    checks: sale.start.checks,
    create,
    connect: pairOnce,
  },
  open,
  editor: {
    title: () => 'Yeni Tahsilatlı Satış',
    // A document with `iki_sekmede` set goes to the two-tab page; others use the common editor
    // page.
    page: (document) =>
      document.draft.evrak.iki_sekmede ? TWO_TABS : editorPage('document_body')(document),
    catalogue: {
      right: 'yetki_tahsilatli_satis',
      name: 'Tahsilatlı Satış',
      heading: 'Satış',
      // The catalogue leaves out documents of the two-tab page, which have a screen of their own.
      takes: ({ iki_sekmede }) => !iki_sekmede,
    },
    next: { icon: 'coins', text: 'Tahsilat', run: tahsilatEkraninaGec },
    // The payments are entered again, for the total that the edit comes to.
    reopened: (draft) => void draft.islem_listesi.splice(0),
  },
  // Each step runs only if the one before it found nothing. The question about change comes last,
  // so it is not asked for a sale that is going to be refused anyway.
  check: async (document) =>
    checkPayments(document) ?? (await checkRisk(document)) ?? checkChange(document),
  // Undefined means there is nothing to charge here: the payments were already entered in the
  // draft.
  pay: async (document, checked) =>
    document.draft.isOnTerminal ? paySale(document, checked, 'paidSale') : undefined,
  // A paid sale gives two entries, the sale with its total and the collection with the amount
  // paid. The second carries the sale's `uuid`, or an empty text if it has none, along with the
  // payments.
  summary({ total, paid, islem_listesi }, evrak) {
    const { tahsilat, uuid = '' } = evrak;
    const sold = summaryEntry(
      isReturn(evrak) ? VERI_TIPI.SATIS_IADE : VERI_TIPI.SATIS,
      evrak,
      total,
    );
    return tahsilat
      ? [sold, { ...summaryEntry(VERI_TIPI.TAHSILAT, tahsilat, paid), uuid, islem_listesi }]
      : [sold];
  },
  print: {
    // The draft's own copy of the collection has the payments from before an edit.
    record: (evrak, moved) =>
      collectedSaleRecord({ ...evrak, tahsilat: { islem_listesi: evrak.islem_listesi } }, moved),
    code: PRINT_KIND.TAHSILATLI_SATIS,
    // The type can be held as text, as in '1', so it is turned into a number first.
    offeredWith: ({ evrak_turu }) => Number(evrak_turu),
    printedText: 'Yazdırma İşlemi Tamamlandı',
  },
  list: {
    unsent: [cariAdi, tarihSaat, depoCari, genelToplamSembolsuz, voidUnfinished],
    sent: [tarihSaat, depoCari],
    actions: [edit, takeBackAndRemove, print],
  },
  beforeDelete: voidSale,
};
