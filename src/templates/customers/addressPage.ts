/*
 * Draws the form for a customer's address, for a new one as well as for a stored one. Both screens
 * share `addressPage` and differ in the `store` function they hand it, which inserts or changes.
 * What is typed goes into a copy, is converted and checked on saving, and is stored only without a
 * fault. The position of the device can fill the two coordinate fields, which are then saved like
 * typed ones.
 */
import { html } from 'lit-html';
import { changedMembers } from '../../base/changes';
import { fromField } from '../../base/numbers';
import { ceviriGetir } from '../../languages';
import { currentPosition, PositionError } from '../../platform/location';
import { followCards } from '../../store/cards/following';
import {
  type Address,
  changeAddress,
  insertAddress,
  isStored,
  type StoredAddress,
} from '../../store/customers/addresses';
import { db } from '../../store/databases';
import { hidePreloader, showAlert, showPreloader } from '../../ui/dialogs';
import { formFields } from '../../ui/fields';
import { formButton, heading } from '../../ui/formPage';
import { oneAtATime } from '../../ui/guard';
import { type Draw, goBack, navigate, type Page, type Screen } from '../../ui/screen';
import { CARD_PAGES, shownCard } from './cardForm';
import { fieldsOf, savingBar } from './form';
import { validate_cari_hesap_adresleri } from './rules';
import { texts } from './texts';

/**
 * Hands the address over to the screen, which is given only its page. It has to be set before
 * navigating.
 */
let edited: StoredAddress | undefined;
// Passed as a function, so that the address of the moment is found and not the `undefined` of the
// start.
followCards(() => edited);

export function cari_adres_duzenle(address: StoredAddress): void {
  edited = address;
  navigate(`${CARD_PAGES}cari_adres_duzenle/`);
}

export const newAddressScreen: Screen = (page) =>
  addressPage(
    page,
    { adres: '', tel: '', fax: '', konumx: '0', konumy: '0' },
    {
      title: texts.newAddress,
      // The customer's code is read on saving, so a code that changed while the form was open is
      // the one used.
      store: (address) => insertAddress(db, shownCard.cari_kodu, address),
      saved: texts.addressAdded,
      asksOnLeave: true,
    },
  );

export const editAddressScreen: Screen = (page) => {
  // The page keeps its own reference: a later assignment to `edited` does not change what it
  // shows.
  const stored = edited;
  page.onShow(async () => {
    // The address may have been removed in the meantime; then the user is told and taken back.
    if (stored && (await isStored(stored))) return;
    await showAlert(ceviriGetir(texts.addressGone));
    goBack();
  });
  // With no address there is nothing to draw, and the handler above leaves the page.
  if (!stored) return () => html``;
  return addressPage(page, stored, {
    title: texts.updateAddress,
    // The typed members come last and replace the stored ones; the rest of the stored address is
    // kept.
    store: (address, changed) => changeAddress({ ...stored, ...address }, changed),
    saved: texts.addressUpdated,
  });
};

type Purpose = Omit<Parameters<typeof savingBar>[1], 'save' | 'leave'> & {
  store(address: Address, changed: ReadonlySet<string>): Promise<unknown>;
};

function addressPage(page: Page, shown: Address, { store, ...purpose }: Purpose): Draw {
  // `shown` stays untouched, as the state that the changes are measured against.
  const typed = { ...shown };
  const save = async () => {
    const address = {
      adres: typed.adres.toUpperCase(),
      tel: typed.tel.toUpperCase(),
      fax: typed.fax.toUpperCase(),
      konumx: fromField(typed.konumx),
      konumy: fromField(typed.konumy),
    };
    const fault = validate_cari_hesap_adresleri(address);
    // Compares the texts as shown and as typed, before capitals and number conversion.
    if (!fault) await store(address, changedMembers(shown, typed));
    return fault;
  };
  const bar = savingBar(page, { ...purpose, save, leave: goBack });
  const locate = oneAtATime(() => getcurrentlocation(typed), page.redraw);
  return () => html`
    ${bar()}
    <div class="page-content">
      ${heading(texts.addressOfCustomer)}
      ${formFields(
        fieldsOf(typed, ['adres', 'tel', 'fax', 'konumx', 'konumy']),
        formButton('location-crosshairs', texts.useLocation, locate),
      )}
    </div>
  `;
}

async function getcurrentlocation(address: Address): Promise<void> {
  // A dialog, which the back key closes: indoors a position may never come.
  showPreloader('');
  try {
    // `finally` closes the dialog on failure too, before the alert below.
    const { latitude, longitude } = await currentPosition().finally(hidePreloader);
    address.konumx = String(latitude);
    address.konumy = String(longitude);
  } catch (error) {
    // Only a failed positioning is explained to the user; other errors go on to the caller.
    if (!(error instanceof PositionError)) throw error;
    await showAlert(`code: ${error.code}\nmessage: ${error.message}\n`);
  }
}
