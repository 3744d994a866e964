/*
 * Edits a customer card and lists its addresses, which can be changed, deleted or added to. The
 * card as read and the card as typed both live on the shownCard object, not in the screen, so
 * typed values outlast a visit to an address page. Showing the page runs fill, which reads what is
 * lacking and then the addresses; saving hands both versions of the card to db_cari_duzenle.
 */
import { html, nothing } from 'lit-html';
import { ceviriGetir } from '../../../languages';
import { followCards, mayRecode } from '../../../store/cards/following';
import { addressesOf, deleteAddress, type StoredAddress } from '../../../store/customers/addresses';
import { cardOf } from '../../../store/customers/cards';
import { cari_adres_duzenle } from '../../../templates/customers/addressPage';
import { CARD_PAGES, db_cari_duzenle, shownCard } from '../../../templates/customers/cardForm';
import { fieldsOf, savingBar } from '../../../templates/customers/form';
import { texts } from '../../../templates/customers/texts';
import { askConfirm, dbErrorHandler, showAlert } from '../../../ui/dialogs';
import { facts } from '../../../ui/facts';
import { formFields } from '../../../ui/fields';
import { formButton, heading } from '../../../ui/formPage';
import { oneAtATime } from '../../../ui/guard';
import { goBack, navigate, type Screen } from '../../../ui/screen';
import './cari_duzenle.less';

const FIELDS = ['cari_kodu', 'cari_adi', 'vergi_dairesi', 'vergi_numarasi', 'eposta'] as const;

const cari_duzenle: Screen = (page) => {
  // Held for the life of the screen, so that reading, drawing and saving work on one object even
  // if shownCard is set to another one meanwhile.
  const shown = shownCard;
  let addresses: StoredAddress[] | undefined;
  // Passed as a function because addresses is replaced by a new array at each reading.
  followCards(() => addresses, page.signal);

  const listAddresses = async () => {
    addresses = await addressesOf(shown.cari_kodu);
    page.redraw();
  };
  const fill = async () => {
    // Asked again on each fill. When the answer is false, content singles out cari_kodu in its
    // call of fieldsOf.
    shown.hasOpenCode = await mayRecode('customers', shown.cari_kodu);
    const card = shown.shown ?? (await cardOf(shown.cari_kodu));
    if (!card) return showAlert(ceviriGetir(texts.cardGone)).then(goBack);
    shown.shown = card;
    // A copy, so that typing leaves shown.shown as it was read and the save can be given both. A
    // later fill finds typed already set and keeps what the user entered.
    shown.typed ??= { ...card };
    await listAddresses();
  };
  page.onShow(() => fill().catch(dbErrorHandler));

  const bar = savingBar(page, {
    title: texts.editCustomer,
    // Until fill has found the card there is nothing to save, and the bar gets the text for a
    // missing card instead.
    save: async () =>
      shown.typed && shown.shown
        ? db_cari_duzenle(shown.typed, shown.shown)
        : { text: texts.cardGone },
    saved: texts.customerUpdated,
    leave: goBack,
  });

  const db_cari_adres_sil = oneAtATime(async (address: StoredAddress) => {
    if (!(await askConfirm(ceviriGetir(texts.deleteAddressQuestion)))) return;
    try {
      const waits = await deleteAddress(address);
      // The list is read again before the message, so the deleted address is already gone behind
      // the dialog. The message itself depends on what deleteAddress returned.
      await listAddresses();
      if (waits) await showAlert(ceviriGetir(texts.addressDeleted));
    } catch (error) {
      await dbErrorHandler(error);
    }
  });

  const drawAddress = (address: StoredAddress) => html`
    <section class="address-card">
      ${facts([
        { label: ceviriGetir(texts.address), value: address.adres },
        { label: ceviriGetir(texts.phone), value: address.tel },
        { label: 'Fax', value: address.fax },
      ])}
      <div class="address-actions">
        <button type="button" class="button button-large" @click=${() => cari_adres_duzenle(address)}>
          ${ceviriGetir(texts.editAddress)}
        </button>
        <button type="button" class="button button-large bad" @click=${() => db_cari_adres_sil(address)}>
          ${ceviriGetir(texts.deleteAddress)}
        </button>
      </div>
    </section>
  `;

  // Nothing is drawn until both the card and the addresses are there. An empty address list is
  // enough, and gives the "no addresses" line.
  const content = () =>
    shown.typed && addresses
      ? html`
          ${heading(texts.customerData)}
          ${formFields(fieldsOf(shown.typed, FIELDS, (name) => name === 'cari_kodu' && !shown.hasOpenCode))}
          ${heading(texts.addressData)} ${addresses.map(drawAddress)}
          ${addresses.length === 0 ? html`<p class="no-rows">${ceviriGetir(texts.noAddresses)}</p>` : nothing}
          ${formFields(formButton('plus', texts.addAddress, () => navigate(`${CARD_PAGES}cari_adres_yeni/`)))}
        `
      : nothing;
  return () => html`${bar()}<div class="page-content">${content()}</div>`;
};

export default cari_duzenle;
