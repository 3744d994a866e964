import { html } from 'lit-html';
import { formatTurkishDateTimeString2 } from '../../base/dates';
import { formatNumeric } from '../../base/numbers';
import { application_name } from '../../base/settings';
import { userText } from '../../domain/user';
import { whenUncovered } from '../../entry/line/addPopup';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import type { Outcome } from '../../services/terminal/outcome';
import {
  PAVOPAY_MEDIATOR_TYPES as MEDIATORS,
  PAVOPAY_PAYMENT_STATUS,
  PAVOPAY_STATUS,
  type PavoSaleResult,
  PAVOPAY_PAYMENT_TYPES as TYPES,
} from '../../services/terminal/protocol';
import type { OpenPayment } from '../../store/documents/paymentJournal';
import { type Choice, choose } from '../../ui/choose';
import { ask } from '../../ui/dialogs';

/** Whose payment it is, and of how much. */
export function describe({ evrak, amount, kullanici_adi }: OpenPayment): string {
  const who =
    kullanici_adi && kullanici_adi !== userText('kullanici_adi')
      ? `${kullanici_adi} kullanıcısının `
      : '';
  return `${who}${evrak.cari_adi} için ${formatNumeric(amount, 2)} TL tutarındaki`;
}

const MEANS = [
  ['credit-card', 'Kartla Ödendi', TYPES.KREDI_KARTI, MEDIATORS.BKMTechPos],
  ['money-bill', 'Nakit Ödendi', TYPES.NAKIT, MEDIATORS.Nakit],
  ['building-columns', 'Havaleyle Ödendi', TYPES.ACIK_HESAP, MEDIATORS['Havale/EFT']],
] as const;

/** The sale as the terminal would have told of it. Of its numbers only the one that it was asked with is known. */
const unheard = ({ uuid, amount, invoiced }: OpenPayment): PavoSaleResult => ({
  Id: '',
  SaleUid: '',
  SaleNumber: uuid,
  OrderNo: uuid,
  StatusId: PAVOPAY_STATUS.Completed,
  TotalPrice: invoiced ?? amount,
  AddedPayments: [],
  FinancialDocuments: [],
});

type Told = Exclude<Outcome, { is: 'open' }>;

const SURE: Record<Told['is'], { text: string; yes: string }> = {
  paid: {
    text: 'fişini gördünüz mü? Evrak kaydedilir ve sunucuya gönderilebilir.',
    yes: 'Fişini Gördüm',
  },
  unpaid: {
    text: "PavoPay'den fiş çıkmadığına emin misiniz? Çıktıysa müşteri iki kez ödeyebilir ya da satışı belgesiz kalır.",
    yes: 'Fiş Çıkmadı',
  },
};

/**
 * Two taps out of habit would cost a document, or store one that nobody has paid: the button that looks like "Tamam"
 * leaves, and none lies where that usually is.
 */
async function isSure({ evrak }: OpenPayment, told: Told): Promise<boolean> {
  const { text, yes } = SURE[told.is];
  const answer = await ask({
    title: application_name,
    text: `${evrak.cari_adi}: ${text}`,
    unasked: true,
    buttons: [
      { text: yes, answer: true },
      { text: ceviriGetir(words.cancel), answer: false, strong: true },
    ],
  });
  return answer === true;
}

/** Has a person say what became of a payment, or by what a `known` sale was paid. */
export async function askPaid(
  payment: OpenPayment,
  reason: string,
  known?: PavoSaleResult,
): Promise<Outcome> {
  const onAccount = payment.purpose === 'invoice';
  const sale = known ?? unheard(payment);
  const taken = { StatusId: PAVOPAY_PAYMENT_STATUS.Completed, PaymentAmount: sale.TotalPrice };
  const choices: Choice<Told>[] = onAccount
    ? [{ icon: 'check', text: 'Satış Yapıldı', answer: { is: 'paid', sale } }]
    : MEANS.map(([icon, text, PaymentTypeId, PaymentMediatorId]) => {
        const AddedPayments = [{ ...taken, PaymentTypeId, PaymentMediatorId }];
        return { icon, text, answer: { is: 'paid', sale: { ...sale, AddedPayments } } };
      });
  if (!known) {
    const text = onAccount ? 'Satış Yapılmadı' : 'Ödeme Alınmadı';
    choices.push({ icon: 'ban', text, answer: { is: 'unpaid', reason: '' } });
  }
  const { evrak, begun, kullanici_adi } = payment;
  const total = `${formatNumeric(sale.TotalPrice, 2)} TL`;
  const question = onAccount
    ? `${evrak.cari_adi} için ${total} tutarında satış yapıldı mı?`
    : `${evrak.cari_adi} ${known ? `${total} tutarını neyle ödedi` : `${total} ödedi mi`}?`;
  // It may come up before another customer's payment, and must not be taken for a question about that.
  const when = begun ? [formatTurkishDateTimeString2(new Date(begun)), kullanici_adi] : [];
  const title = html`
    ${question}
    <span class="quiet">${[...when, `${reason} Fişine bakınız.`].filter(Boolean).join(' · ')}</span>
  `;
  // It may come by itself, while something else is asked.
  await whenUncovered();
  const answer = await choose(choices, title);
  const isTold = answer && (known || (await isSure(payment, answer)));
  return isTold ? answer : { is: 'open', reason, waitsFor: 'person' };
}
