import { html, nothing, type TemplateResult } from 'lit-html';
import { inLira } from '../../domain/money';
import { ceviriGetir } from '../../languages';
import { type OpenPayment, openPayments } from '../../store/documents/paymentJournal';
import type { Choice } from '../../ui/choose';
import { oneAtATime } from '../../ui/guard';
import { listButton } from '../../ui/listButton';
import { texts } from './texts';

/*
 * Payments whose outcome the payment terminal has not told: the customer may have paid, and no document says so.
 * Whoever counts what is left to do or hands over his cash sees them, and can have the terminal asked again.
 */

let ask = async (): Promise<void> => {};

/** The documents of these payments are made in rooms below. */
export function leadToTerminal(askAgain: typeof ask): void {
  ask = askAgain;
}

export const askTerminalAgain = oneAtATime(() => ask());

/** Ahmet Bakkaliyesi: 360,00 TL */
const nameOf = ({ evrak, invoiced, amount }: OpenPayment): string =>
  `${evrak.cari_adi}: ${inLira(invoiced ?? amount)}`;

/** What is said of them in a question; empty when there are none. */
export async function openPaymentsText(): Promise<string> {
  const payments = await openPayments();
  if (payments.length === 0) return '';
  return [`${ceviriGetir(texts.noOutcome)}:`, ...payments.map(nameOf)].join('\n');
}

/** In a menu, if there are any. */
export async function openPaymentsChoice(): Promise<Choice<() => Promise<unknown>>[]> {
  const payments = await openPayments();
  if (payments.length === 0) return [];
  return [
    {
      icon: 'credit-card',
      text: ceviriGetir(texts.askTerminal),
      note: payments.map(nameOf).join(', '),
      answer: askTerminalAgain,
    },
  ];
}

/** Lists them below the figures that lack them. */
export const openPaymentList = (
  payments: readonly OpenPayment[],
  chosen: () => unknown,
): TemplateResult | typeof nothing =>
  payments.length === 0
    ? nothing
    : html`
        <div class="list list-strong">
          <ul>
            ${payments.map((payment) =>
              listButton(
                'credit-card',
                `${ceviriGetir(texts.noOutcome)}: ${nameOf(payment)}`,
                chosen,
              ),
            )}
          </ul>
        </div>
      `;
