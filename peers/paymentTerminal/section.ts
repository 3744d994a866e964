/*
 * Renders the terminal's part of the demo page: a prompt with buttons while a sale waits, and a
 * table of the ledger, newest sale first; each button names the action `tender` and carries what
 * the customer does.
 */
import { html } from '../demo/html';
import { button, money, note, sent, table } from '../demo/pieces';
import type { Section } from '../standIn';
import { MEDIATOR, type Sale, STATUS, settledBy } from './sales';

const STATES = {
  [STATUS.inPayment]: 'Waits for the customer',
  [STATUS.completed]: 'Completed',
  [STATUS.abandoned]: 'Declined',
  [STATUS.undocumented]: 'Paid, without a document',
  [STATUS.cancelled]: 'Voided',
};

/**
 * Has no label for a voucher; `choices` then falls back to `Approve`.
 */
const MEANS = {
  [MEDIATOR.cash]: 'Pay cash',
  [MEDIATOR.card]: 'Approve the card',
  [MEDIATOR.transfer]: 'Pay by transfer',
  [MEDIATOR.account]: 'Owe it',
};

function choices({ SaleNumber, allowed }: Sale) {
  // Keyed by mediator below, so wishes that come to the same one share a button: with `allowed`
  // [28], card and cash both give 28, and one `Pay by transfer` remains, carrying `cash`.
  const means = (['card', 'cash'] as const).map(
    (wish) => [settledBy(wish, allowed), wish] as const,
  );
  return html`
    ${note(`${SaleNumber} waits for the customer.`)}
    ${[...new Map(means)].map(([by = 0, wish]) =>
      button(MEANS[by] ?? 'Approve', 'tender', { given: { means: wish } }),
    )}
    ${button('Decline', 'tender', { given: { means: 'decline' } })}
    ${button('Approve, but garble the reply', 'tender', { given: { means: 'card', reply: 'nonsense' } })}`;
}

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
