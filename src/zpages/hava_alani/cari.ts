/*
 * Draws a form over the buyer held in the shared desk and writes each keystroke straight into it,
 * so a hire completed later takes its payer from there. Leaving the number field, or saving, looks
 * the number up, and a match brings mailboxes and a name. Saving goes on to the payment page once
 * that lookup is done and buyerFault finds nothing wrong.
 */
import { html, nothing } from 'lit-html';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { formFields, numberField, selectField, textField } from '../../ui/fields';
import { formBar, heading } from '../../ui/formPage';
import { navigate, type Screen } from '../../ui/screen';
import { buyerFault, efatura_kontrol, isEfaturaCari, newBuyer } from './desk.buyer';
import { desk, refuse } from './desk.checks';
import { texts } from './texts';

/** Who pays the fee of a hire. */
const screen: Screen = (page) => {
  // The closures below hold on to this object, so it must be changed in place. A new object in
  // desk.buyer would leave the form writing to the old one.
  const { buyer } = desk;
  const focusNumber = () => page.el.querySelector<HTMLElement>('#vergi_numarasi')?.focus();
  const lookUp = () => efatura_kontrol(buyer).then(page.redraw);
  const bilgilerim_gizli_kalsin = () => {
    // Either way the buyer starts afresh: leaving anonymity empties number, name and address, and
    // returning to it restores the defaults. Mailboxes found before go too.
    Object.assign(buyer, newBuyer(!buyer.bilgileri_gizli));
    page.redraw();
    if (!buyer.bilgileri_gizli) focusNumber();
  };
  const odemeEkraninaGec = async () => {
    // Has to come before the check, because the lookup may replace the name and decide whether a
    // surname is needed.
    await lookUp();
    const fault = buyerFault(buyer);
    return fault ? refuse(fault) : navigate('/zpages/hava_alani/odeme/');
  };
  const onLeft = ({ target }: Event) => {
    // Unlike blur, focusout bubbles, so one listener on the container hears each field and has to
    // pick out the number by id.
    if (target instanceof Element && target.id === 'vergi_numarasi') lookUp().catch(console.error);
  };
  const bar = formBar(page, { title: texts.buyerPage, save: odemeEkraninaGec });
  page.onShow(focusNumber);

  type Typed = 'vergi_numarasi' | 'cari_adi' | 'alias_secim2' | 'vergi_dairesi' | 'cari_adres';
  const field = (id: Typed, label: Text, hint = label) => ({
    id,
    label: ceviriGetir(label),
    placeholder: ceviriGetir(hint),
    value: buyer[id],
    write: (value: string) => {
      // Digits alone are kept, so "123 456" becomes "123456", and buyerFault can judge the number
      // by its length.
      buyer[id] = id === 'vergi_numarasi' ? value.replace(/\D/g, '') : value;
      page.redraw();
    },
  });
  const aliases = () =>
    selectField({
      ...field('alias_secim2', 'Alias'),
      options: buyer.mailboxes.map(({ id, PostBoxAlias }) => ({ value: id, text: PostBoxAlias })),
    });

  return () => html`
    ${bar()}
    <div class="page-content" @focusout=${onLeft}>
      ${heading(texts.buyer)}
      <div class="list list-strong media-list">
        <ul>
          <li>
            <label class="item-checkbox item-checkbox-icon-start item-content">
              <input id="bilgileri_gizli" type="checkbox" .checked=${buyer.bilgileri_gizli} @change=${bilgilerim_gizli_kalsin} />
              <i class="icon icon-checkbox"></i>
              <div class="item-inner">
                <b>${ceviriGetir(texts.anonymous)}</b>
                <div class="quiet">${ceviriGetir(texts.anonymousHint)}</div>
              </div>
            </label>
          </li>
        </ul>
      </div>
      ${formFields(
        numberField({
          ...field('vergi_numarasi', texts.taxNumber, texts.taxNumberHint),
          maxLength: 11,
        }),
        textField({ ...field('cari_adi', words.customerName), locked: isEfaturaCari(buyer) }),
        isEfaturaCari(buyer) ? aliases() : nothing,
        textField({
          ...field('vergi_dairesi', texts.taxOffice, texts.taxOfficeHint),
          maxLength: 20,
        }),
        textField(field('cari_adres', texts.address)),
      )}
    </div>
  `;
};

export default screen;
