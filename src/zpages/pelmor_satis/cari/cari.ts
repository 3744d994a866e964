/*
 * Shows the searchable customer list and, on a pick, a menu of what can be done with that
 * customer. Pages are opened through open, which stores the state of the list in a module
 * variable; the next opening of this screen hands it to searchedList. The menu joins account
 * actions, the deposit balance, editing if the user has the right, and the documents that can be
 * started.
 */
import { html } from 'lit-html';
import { fold } from '../../../base/text';
import { userNumber } from '../../../domain/user';
import { pickForNextHeader } from '../../../entry/header/form';
import { customerPicker, type LeftList, searchedList } from '../../../entry/header/pickers';
import { ceviriGetir } from '../../../languages';
import {
  accountActions,
  type Customer,
  chooseAction,
  documentActions,
} from '../../../templates/customers/actions';
import { cari_stok_bakiyesi_getir } from '../../../templates/customers/balances';
import { CARD_PAGES, showCard } from '../../../templates/customers/cardForm';
import { texts } from '../../../templates/customers/texts';
import { barButton, navbar } from '../../../ui/navbar';
import { pullable } from '../../../ui/pullable';
import { navigate, type Screen } from '../../../ui/screen';

/** The list as it was when a page was opened from it, for the way back. */
let left: LeftList | undefined;

const cari: Screen = (page) => {
  const open = (path: string) => {
    // Taken before navigating, while the list is still in view. list is declared further down,
    // which works because open runs on a tap, after the screen is set up.
    left = list.left();
    navigate(path);
  };
  const list = searchedList(
    page,
    {
      ...customerPicker,
      row: ({ cari_kodu, cari_adi }) =>
        html`<span class="quiet">(${cari_kodu})</span> <b>${fold((cari_adi ?? '').trim())}</b>`,
      pick: ({ cari_kodu, cari_adi }) =>
        carisecmenu({ cari_kodu: cari_kodu ?? '', cari_adi: cari_adi ?? '' }, open),
    },
    left,
  );
  // Used up once handed over, so a later opening that doesn't follow a call of open starts with a
  // fresh list.
  left = undefined;

  const add = barButton('user-plus', ceviriGetir(texts.newCustomer), () =>
    open(`${CARD_PAGES}cari_yeni/`),
  );
  return () => html`
    ${navbar({
      title: ceviriGetir(texts.customers),
      right: userNumber('yetki_cari_karti_ekle') === 1 ? add : undefined,
    })}
    ${pullable(list.draw())}
  `;
};

function carisecmenu(customer: Customer, open: (path: string) => void): Promise<void> {
  const edit = () => {
    // Must come before the navigation, as the edit screen takes shownCard once, when it starts.
    showCard(customer.cari_kodu);
    open(`${CARD_PAGES}cari_duzenle/`);
  };
  return chooseAction(customer, [
    ...accountActions(customer),
    {
      icon: 'wine-bottle',
      text: 'Depozito Bakiyesi',
      run: () => cari_stok_bakiyesi_getir(customer.cari_kodu, customer.cari_adi),
    },
    ...(userNumber('yetki_cari_karti_duzenle') === 1
      ? [{ icon: 'user-pen', text: texts.editCustomer, run: edit }]
      : []),
    ...documentActions((start) => {
      // The customer is set before the start page opens, so that its header can take it up.
      pickForNextHeader({ cari_kodu: customer.cari_kodu, cari_odemeplan_no: 0 });
      open(start);
    }),
  ]);
}

export default cari;
