/*
 * Builds the entries of a customer's action sheet and runs the one that is picked.
 * `accountActions` offers what can be looked up about him, `documentActions` the documents that
 * the user's rights allow, and both give the same kind of entry, so that a caller can join them
 * into one list for `chooseAction`. The entries keep a reference to the customer and not a copy of
 * his code, which matters when he is recoded while the sheet is open.
 */
import { type UserKey, userNumber } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { whileHeld } from '../../store/cards/following';
import { choose } from '../../ui/choose';
import { cari_bakiye_getir } from './balances';
import { cari_ekstre_getir } from './statement';
import { texts } from './texts';

export interface Customer {
  cari_kodu: string;
  cari_adi: string;
}

/** An entry of a customer's action sheet. It reads the customer when it runs: his code may have changed. */
export interface CustomerAction {
  icon: string;
  text: Text;
  run(): unknown;
}

export const accountActions = (customer: Customer): CustomerAction[] => [
  {
    icon: 'scale-balanced',
    text: texts.showBalance,
    // Code and name are read inside the function. Read outside it, they would be those of the
    // moment when the sheet was built.
    run: () => cari_bakiye_getir(customer.cari_kodu, customer.cari_adi),
  },
  {
    icon: 'file-lines',
    text: texts.statement,
    run: () => cari_ekstre_getir(customer.cari_kodu, customer.cari_adi),
  },
];

interface Start {
  icon: string;
  text: Text;
  /** Of its start page. */
  folder: string;
  right: UserKey;
  /** The values of the right that allow it. */
  values: readonly number[];
  onlyOnRoute?: true;
}

/**
 * The order here is the order on the sheet. A right has to hold one of the listed values: 2 is
 * enough for sales but not for receipts, which accept only 1.
 */
const STARTS: readonly Start[] = [
  {
    icon: 'cart-shopping',
    text: texts.sales,
    folder: 'satis',
    right: 'yetki_satis',
    values: [1, 2],
  },
  {
    icon: 'clipboard-list',
    text: texts.orders,
    folder: 'firmasiparis',
    right: 'yetki_siparis',
    values: [1, 2],
  },
  {
    icon: 'hand-holding-dollar',
    text: words.receipt,
    folder: 'tahsilat',
    right: 'yetki_tahsilat',
    values: [1],
  },
  {
    icon: 'money-bill-transfer',
    text: words.paying,
    folder: 'tediye',
    right: 'yetki_tediye',
    values: [1],
  },
  {
    icon: 'cash-register',
    text: 'Tahsilatlı Satış',
    folder: 'tahsilatlisatis',
    right: 'yetki_tahsilatli_satis',
    values: [1, 2],
    onlyOnRoute: true,
  },
];

/** The documents that the user may start; `start` is given the route of the start page. */
export const documentActions = (
  start: (page: string) => void,
  { onRoute = false } = {},
): CustomerAction[] =>
  STARTS.filter(
    ({ right, values, onlyOnRoute }) =>
      values.includes(userNumber(right)) && (onRoute || !onlyOnRoute),
  ).map(({ icon, text, folder }) => ({
    icon,
    text,
    // The folder name occurs twice in the route: `satis` gives
    // `/zpages/pelmor_satis/satis/satissecim/`.
    run: () => start(`/zpages/pelmor_satis/${folder}/${folder}secim/`),
  }));

export async function chooseAction(
  customer: Customer,
  actions: readonly CustomerAction[],
): Promise<void> {
  const choosing = () =>
    choose(
      actions.map((action) => ({
        icon: action.icon,
        text: ceviriGetir(action.text),
        answer: action,
      })),
      `${customer.cari_adi} yapmak istediğiniz işlemi seçiniz`,
    );
  // While the sheet is open the customer is held, so that a recoding published in that time
  // reaches this very object.
  const chosen = await whileHeld(customer, choosing);
  // Nothing runs when the sheet is closed without a choice.
  await chosen?.run();
}
