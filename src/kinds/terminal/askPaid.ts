import { formatNumeric } from '../../base/numbers';
import { userText } from '../../domain/user';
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

/** Has a person say what became of a payment, or by what a `known` sale was paid. */
export async function askPaid(
  payment: OpenPayment,
  reason: string,
  known?: PavoSaleResult,
): Promise<Outcome> {
  const onAccount = payment.purpose === 'invoice';
  const sale = known ?? unheard(payment);
  const taken = { StatusId: PAVOPAY_PAYMENT_STATUS.Completed, PaymentAmount: sale.TotalPrice };
  const choices: Choice<Outcome>[] = onAccount
    ? [{ icon: 'check', text: 'Satış Yapıldı', answer: { is: 'paid', sale } }]
    : MEANS.map(([icon, text, PaymentTypeId, PaymentMediatorId]) => {
        const AddedPayments = [{ ...taken, PaymentTypeId, PaymentMediatorId }];
        return { icon, text, answer: { is: 'paid', sale: { ...sale, AddedPayments } } };
      });
  if (!known) {
    const text = onAccount ? 'Satış Yapılmadı' : 'Ödeme Alınmadı';
    choices.push({ icon: 'ban', text, answer: { is: 'unpaid', reason: '' } });
  }
  const question = `${reason} ${describe(payment)} işlemin fişine bakınız.`;
  return (await choose(choices, question)) ?? { is: 'open', reason, waitsFor: 'person' };
}
