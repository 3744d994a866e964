import { html } from '../demo/html';
import { button, money, note, sent, table } from '../demo/pieces';
import type { Section } from '../standIn';
import { type Sale, STATUS } from './sales';

const STATES = {
  [STATUS.inPayment]: 'Waits for the customer',
  [STATUS.completed]: 'Completed',
  [STATUS.abandoned]: 'Declined',
  [STATUS.cancelled]: 'Voided',
};

const choices = ({ SaleNumber }: Sale) => html`
  ${note(`${SaleNumber} waits for the customer.`)}
  ${button('Approve the card', 'tender', { given: { means: 'card' } })}
  ${button('Pay cash', 'tender', { given: { means: 'cash' } })}
  ${button('Decline', 'tender', { given: { means: 'decline' } })}
  ${button('Approve, but garble the reply', 'tender', { given: { means: 'card', reply: 'nonsense' } })}`;

export const terminalSection = (ledger: readonly Sale[], waiting: Sale | undefined): Section => ({
  title: 'Payment terminal',
  content: html`
    ${waiting ? choices(waiting) : note('Sign in as “pos” and complete a sale: it waits here for the customer.')}
    ${table(
      ledger.toReversed(),
      {
        Sale: (sale) => sent(sale.SaleNumber, sale),
        Amount: (sale) => money(sale.TotalPrice),
        State: (sale) => STATES[sale.StatusId] ?? '',
      },
      'No sale yet.',
    )}`,
});
