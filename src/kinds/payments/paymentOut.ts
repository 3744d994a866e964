/*
 * Describes to the document flow how money is paid out to a customer, which raises the balance. It
 * builds on the same receiptSteps as the collection, with MONEY_OUT, and adds two barriers: create
 * can refuse to begin the document, and checkRiskLimit can refuse to complete it. Both answer with
 * a Refusal instead of throwing.
 */
import { storedAs } from '../../domain/storedKinds';
import { askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import { type HeaderForm, headerFault } from '../../entry/header';
import { isRefusal, type Kind, type OpenDocument, type Refusal } from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { paymentOutRecord } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import { aboveRiskLimit, hasRiskLimit } from '../sales/riskLimit';
import { MONEY_OUT, Receipt } from './draft';
import {
  RECEIPT_CHECKS,
  RECEIPT_HEADER,
  receiptHeaderEdit,
  receiptRecord,
  receiptSteps,
} from './receipt';
import { texts } from './texts';

const FIELDS = RECEIPT_HEADER.filter((field) => field !== 'aciklama');

/** A suspended invoice is told of before the fields are checked: mending them would not help. */
function create(form: HeaderForm): Receipt | Refusal {
  // The order decides which message is seen: with a suspended invoice and an empty series, the
  // invoice is the one reported. Without a chosen customer the first test is passed over and
  // headerFault judges the form.
  const refused =
    hasRiskLimit() && form.cari && askida_fatura_var_mi(form.cari.cari_kodu)
      ? 'İlgili carinin askıda faturası bulunmaktadır. Tediye evrakı oluşturamazsınız!'
      : headerFault(form, RECEIPT_CHECKS);
  return refused ? { refused } : new Receipt(receiptRecord(form), MONEY_OUT);
}

/** Unlike a sale, a payment above what the customer may still owe can't be made at all. */
async function checkRiskLimit(document: OpenDocument<Receipt>): Promise<Refusal | undefined> {
  // A refusal from aboveRiskLimit is passed on as it is; otherwise the answer is the amount above
  // the limit. With a balance of 500 and a limit of 1000, paying 500 gives nothing above and
  // passes, while 500.01 is refused.
  const above = await aboveRiskLimit(document, document.draft.total);
  if (isRefusal(above)) return above;
  return above > 0 ? { refused: ceviriGetir(texts.overRiskLimit) } : undefined;
}

/**
 * The start has no checks of its own because create runs RECEIPT_CHECKS itself, after looking for
 * a suspended invoice. Listing them here too would put them outside that order.
 */
export const paymentOut: Kind<Receipt> = {
  ...receiptSteps(MONEY_OUT, VERI_TIPI.TEDIYE),
  stored: storedAs.TEDIYE,
  title: words.paying,
  pages: {
    start: '/zpages/pelmor_satis/tediye/tediyesecim/',
    list: '/zpages/pelmor_satis/tediye/tediye/',
  },
  start: {
    layout: { fields: FIELDS, seri_anahtari: 'seri_tediye', limits: { seri_no: 6 } },
    checks: [],
    create,
  },
  editor: {
    title: () => texts.newPayment,
    page: () => '/zpages/pelmor_satis/tediye/tediyeodemeliste/',
    saving: texts.loading,
  },
  check: checkRiskLimit,
  print: { record: paymentOutRecord, code: PRINT_KIND.TEDIYE },
  headerEdit: { evrak_baslik: texts.paymentHeader, ...receiptHeaderEdit(FIELDS) },
};
