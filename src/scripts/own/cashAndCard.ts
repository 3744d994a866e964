/*
 * Opens a popup in which an amount is split between cash and card, and resolves with both parts.
 * The three exported functions differ only in the form they give to askSplit: a fixed total, free
 * amounts, or a part of a total. The keyed amounts live in one object in kuruş, which the fields,
 * the checks and the result share.
 */
import { html, nothing } from 'lit-html';
import { inLira } from '../../domain/money';
import { amountPage, partOf } from '../../kinds/terminal/amountDialog';
import { cashRegister, inKurus, NO_AMOUNT, TOO_MUCH } from '../../kinds/terminal/register';
import { showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { oneAtATime } from '../../ui/guard';
import { openPopup } from '../../ui/popup';

/* The forms of the amount dialog that split a payment into cash and card. Scripts open them. */

/** For a script that names none. */
export const DEFAULT_TOTAL = 10;

interface Split {
  cashInputValue: number;
  creditCardInputValue: number;
}

/**
 * Amounts come in and go out in lira; only the popup itself counts in kuruş.
 */
interface Form extends Partial<Split> {
  /** Each of the two fields shows what the other leaves of this. */
  total?: number;
  /** The user may collect only a part of the total. */
  isPartial?: true;
  paymentTotalAmount?: number;
}

/**
 * own and other are the keys of the shared kuruş object, so one function can draw both fields.
 */
const MEANS = [
  { name: 'Nakit', own: 'cash', other: 'card' },
  { name: 'Kredi Kartı', own: 'card', other: 'cash' },
] as const;

const askSplit = ({ total, isPartial, ...given }: Form) =>
  openPopup<Split>((popup) => {
    // Whole kuruş, so that sums and comparisons are exact, which fractions of a lira would not be.
    const kurus = {
      cash: inKurus(given.cashInputValue ?? 0),
      card: inKurus(given.creditCardInputValue ?? 0),
    };
    const register = cashRegister(popup.redraw);
    const empty = () => Object.assign(kurus, { cash: 0, card: 0 });
    const part =
      isPartial && total ? partOf(total, register, given.paymentTotalAmount, empty) : undefined;
    // The chosen part comes first, then the total. With neither, the limit is infinite and both
    // fields are free.
    const due = () => inKurus(part?.amount() ?? total ?? Number.POSITIVE_INFINITY);

    function fault(): string | undefined {
      if (kurus.cash + kurus.card === 0) return NO_AMOUNT;
      // A card can't be charged more than is due, whereas cash may be more, as when a customer
      // hands over a larger note. Only a partial collection refuses a sum above its amount.
      if (kurus.card > due()) return 'Kredi Kartı Ödemesi Toplam Tutarı Geçemez!';
      return part && kurus.cash + kurus.card > due() ? TOO_MUCH : undefined;
    }
    const complete = oneAtATime(async () => {
      const text = fault();
      if (text) return showAlert(text);
      // Reports no more cash than is due: 150 handed over for a total of 100 gives 100.
      popup.close({
        cashInputValue: Math.min(kurus.cash, due()) / 100,
        creditCardInputValue: kurus.card / 100,
      });
    });

    function means({ name, own, other }: (typeof MEANS)[number]) {
      const enter = (keyed = 0) => {
        kurus[own] = keyed;
        // With a total of 100, keying 30 in cash puts 70 on the card; keying 150 puts 0 there and
        // nothing negative.
        if (total) kurus[other] = Math.max(due() - keyed, 0);
      };
      const all = html`<button type="button" class="button button-outline" @click=${() => enter(due())}>
        ${part ? 'Tümü' : 'Tamamı'} ${name}
      </button>`;
      return html`<div>${register.field(name, kurus[own] / 100, enter)}${total ? all : nothing}</div>`;
    }
    const content = () => [
      html`<div class="means">${MEANS.map(means)}</div>`,
      part?.fields() ?? (total ? facts([{ label: 'Toplam', value: inLira(total) }]) : nothing),
    ];
    return () => amountPage(register, content(), part?.button, complete);
  });

/**
 * A total of 0 is replaced by the default too, not only a missing one.
 */
export const showPavoTahsilat = (total?: number) => askSplit({ total: total || DEFAULT_TOTAL });

export const showPavoTahsilat2 = (values: Partial<Split> = {}) => askSplit(values);

/**
 * total and isPartial come after the spread, so the values of a script can't override them.
 */
export const showPavoTahsilat3 = (total?: number, values: Omit<Form, 'total' | 'isPartial'> = {}) =>
  askSplit({ ...values, total: total || DEFAULT_TOTAL, isPartial: true });
