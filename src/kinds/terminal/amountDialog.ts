/*
 * Lets the user key an amount up to a given total on a cash register pad and hands it back in
 * lira. partOf keeps the amount in a closure and offers it as a getter, as fields and as a button,
 * and amountPage lays these out around the one register they share. Each redraw of the popup reads
 * the amount anew, and Tamamla closes with whatever stands at that moment.
 */
import { html, type TemplateResult } from 'lit-html';
import { inLira } from '../../domain/money';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { cashRegister, inKurus, TOO_MUCH } from './register';

type Register = ReturnType<typeof cashRegister>;

/** What all forms of the dialog look like. */
export const amountPage = (
  register: Register,
  content: unknown,
  button: unknown,
  complete: () => unknown,
): TemplateResult => html`
  <div class="page terminal-amount" @click=${register.close}>
    ${navbar({ title: 'Tahsilat Ekranı' })}
    ${actionBar(html`
      ${button}
      <button type="button" class="button button-fill button-large" @click=${complete}>Tamamla</button>
    `)}
    <div class="page-content">${content}</div>
  </div>
  ${register.pad()}
`;

/** The part of a total that is collected now. While nothing is keyed the whole total stands. */
export function partOf(total: number, register: Register, first?: number, changed?: () => void) {
  const name = 'Tahsil Edilecek Toplam';
  // A previous amount of 0 is kept, since only a missing one falls back to the total.
  let amount = first ?? total;
  function enter(keyed: number | undefined): false | undefined {
    // Digits are keyed in kuruş while the total is in lira. With a total of 150.50, keying 7525
    // gives 75.25, whereas 15051 is more than 15050: the amount returns to 150.50, the alert
    // appears and the register gets false.
    const isTooMuch = (keyed ?? 0) > inKurus(total);
    amount = keyed === undefined || isTooMuch ? total : keyed / 100;
    changed?.();
    if (!isTooMuch) return undefined;
    void showAlert(TOO_MUCH);
    return false;
  }
  return {
    amount: () => amount,
    fields: () => [
      register.field(name, amount, enter),
      facts([{ label: 'Tahsil Edilebilir Fatura(lar) Toplamı', value: inLira(total) }]),
    ],
    button: html`<button type="button" class="button button-large" @click=${register.begin(name, enter)}>
      Tutar Düzenle
    </button>`,
  };
}

/** Asks how much of an open total is collected now; nothing when the user leaves. */
export const showPavoTahsilat4 = (total: number, previous?: number): Promise<number | undefined> =>
  openPopup<number>((popup) => {
    const register = cashRegister(popup.redraw);
    const { amount, fields, button } = partOf(total, register, previous);
    return () => amountPage(register, fields(), button, () => popup.close(amount()));
  });
