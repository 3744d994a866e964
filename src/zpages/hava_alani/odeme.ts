/*
 * Builds the payment page around one payment object that lives as long as the page. The fee field
 * and the radio rows write to it through change, which redraws, so the label, the lira total and
 * the chosen rows follow the same values. Saving checks the fee, completes the hire, keeps the
 * receipt, reports success, leaves the page and prints, in that order.
 */
import { html, nothing } from 'lit-html';
import { fixed, toField } from '../../base/numbers';
import { userNumber } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { guarded } from '../../platform/tab';
import { showAlert } from '../../ui/dialogs';
import { formFields, numberField } from '../../ui/fields';
import { formBar, heading } from '../../ui/formPage';
import { radioRow } from '../../ui/radioRow';
import { goBackTo, type Screen } from '../../ui/screen';
import { refuse } from './desk.checks';
import { type Currency, feeFault, getDovizKur, islemTamamla, type Payment } from './desk.fee';
import { keepReceipt } from './desk.receipt';
import { texts as messages } from './desk.texts';
import { texts } from './texts';

/** Takes the fee of a hire, and completes it. */
const screen: Screen = (page) => {
  const payment: Payment = { meblag: '', odeme_tipi: 'nakit' };
  // An empty change still redraws. The fee field sends one when the typed text holds anything but
  // digits, so "12a" leaves the former amount in payment.
  const change = (changes: Partial<Payment>) => {
    Object.assign(payment, changes);
    page.redraw();
  };
  const focusFee = () => page.el.querySelector<HTMLElement>('#meblag_arac')?.focus();

  // The currency is stored before the fee is looked at, so the choice survives the refusal.
  // Number('') is 0, which makes an empty fee count as missing here.
  const tutarHesapla = (doviz: Currency) => {
    change({ doviz });
    if (Number(payment.meblag) === 0) void refuse(messages.feeRequired).then(focusFee);
  };
  const odemetamamla = async () => {
    const fault = feeFault(payment.meblag);
    if (fault) {
      await refuse(fault);
      change({ meblag: '' });
      return focusFee();
    }
    const hire = await islemTamamla(payment);
    if (!hire) return;
    // Kept before anybody has to answer: the application may end before it is printed.
    const receipt = keepReceipt(hire);
    // allSettled waits for the receipt without throwing, so a failure to keep it cannot hide that
    // the payment went through. The same failure surfaces at the later await, after the page has
    // been left.
    await Promise.allSettled([receipt]);
    await showAlert(ceviriGetir(messages.paid));
    goBackTo('/workgroup/');
    const print = await receipt;
    await print();
  };
  // A sign-out takes the printers and the kept receipt along.
  const bar = formBar(page, { title: texts.paymentPage, save: () => guarded(odemetamamla) });
  page.onShow(focusFee);

  const kind = (odeme_tipi: Payment['odeme_tipi'], text: Text) =>
    radioRow('odemetipi', ceviriGetir(text), payment.odeme_tipi === odeme_tipi, () =>
      change({ odeme_tipi }),
    );
  // A currency without a rate, or with a rate of 0, gets no row.
  const currency = (doviz: Currency) => {
    const kur = getDovizKur(doviz);
    const isChosen = (payment.doviz ?? 'TL') === doviz;
    return kur
      ? radioRow('merkezdoviz', `${doviz} (${toField(kur)} ₺)`, isChosen, () => tutarHesapla(doviz))
      : nothing;
  };
  // A fee of "50" at a rate of 30 gives 1500 before formatting; a missing rate gives 0.
  const inLira = () =>
    fixed(
      Number(payment.meblag) * (getDovizKur(payment.doviz) ?? 0),
      userNumber('ondalik_basamak_miktar'),
    );

  return () => html`
    ${bar()}
    <div class="page-content">
      ${formFields(
        numberField({
          id: 'meblag_arac',
          label: `${ceviriGetir(texts.fee)} (${payment.doviz ?? 'TL'})`,
          placeholder: ceviriGetir(texts.feeHint),
          value: payment.meblag,
          write: (typed) => change(/^\d*$/.test(typed) ? { meblag: typed } : {}),
        }),
        html`<b id="dovizTlDonusumTutari" role="status">${ceviriGetir(texts.fee)} : ${inLira()} ₺</b>`,
      )}
      ${heading(texts.paymentKind)}
      <div class="list list-strong"><ul>${kind('nakit', texts.cash)}${kind('kredi', texts.card)}</ul></div>
      ${heading(texts.currency)}
      <div class="list list-strong"><ul>${(['TL', 'USD', 'EUR'] as const).map(currency)}</ul></div>
    </div>
  `;
};

export default screen;
