import { type Account, DOLLAR, type Item, type Name } from './company';
import { type Heading, KINDS, type Rules } from './kinds';

/* The test's own books: what the people did, and what must follow from it. No code of the terminal. */

export interface Line {
  item: Item;
  barcode: string;
  /** As it is typed, in pieces or in cases. */
  count: number;
  pieces: number;
}

export const pieces = (count: number, item: Item): Line => ({
  item,
  barcode: item.barcode,
  count,
  pieces: count,
});

export const cases = (count: number, item: Item): Line => ({
  item,
  barcode: item.caseBarcode,
  count,
  pieces: count * item.inCase,
});

export interface Payment {
  /** As the screens name it. */
  means: 'Nakit' | 'Çek' | 'Senet' | 'Kredi Kartı';
  box: string;
  amount: number;
  currency?: 'USD';
}

export const cash = (amount: number): Payment => ({ means: 'Nakit', box: 'NK01', amount });
export const dollars = (amount: number): Payment => ({
  ...cash(amount),
  box: 'NK02',
  currency: 'USD',
});
export const cheque = (amount: number): Payment => ({ means: 'Çek', box: 'CK01', amount });
export const bill = (amount: number): Payment => ({ means: 'Senet', box: 'SN01', amount });
export const card = (amount: number): Payment => ({ means: 'Kredi Kartı', box: 'KK01', amount });

/** A document, as the person who made it would tell of it. */
export interface Deed {
  kind: keyof typeof KINDS;
  account?: Account;
  /** The warehouses that its goods leave and reach. */
  from?: string;
  to?: string;
  lines?: Line[];
  /** Per cent of the subtotal. */
  discount?: number;
  payments?: Payment[];
  note?: string;
  /** The reply to its upload was lost, so it must have arrived again. */
  isSentAgain?: boolean;
  /** Another phone of the same user had given its number already. */
  repeatsNumber?: true;
}

export interface Entry extends Deed {
  by: Name;
}

export const rulesOf = ({ kind }: Deed): Rules => KINDS[kind];

export const sum = <Item>(list: readonly Item[], value: (item: Item) => number): number =>
  Math.round(list.reduce((total, item) => total + value(item), 0) * 100) / 100 + 0;

/** What has to be paid for it, in lira. */
export function totalOf(deed: Deed): number {
  const { lines = [], discount = 0 } = deed;
  const { price } = rulesOf(deed);
  if (!price) return 0;
  const paidVat = ({ vat, withheld }: Item) => (vat / 100) * (1 - withheld / 100);
  const gross = (item: Item) => item[price] * (price === 'online' ? 1 : 1 + paidVat(item));
  return sum(lines, ({ item, pieces }) => pieces * gross(item) * (1 - discount / 100));
}

export const inLira = ({ amount, currency }: Payment): number => amount * (currency ? DOLLAR : 1);

/** The payments that came in, or those that went out. */
export const paymentsOf = (deeds: readonly Deed[], way: 'in' | 'out'): Payment[] =>
  deeds
    .filter((deed) => (rulesOf(deed).paysOut ? 'out' : 'in') === way)
    .flatMap(({ payments = [] }) => payments);

/** What came in less what went out, in one cash box or in all. */
export function cashOf(deeds: readonly Deed[], box?: string): number {
  const value = (payment: Payment) =>
    box === undefined || payment.box === box ? inLira(payment) : 0;
  return sum([sum(paymentsOf(deeds, 'in'), value), -sum(paymentsOf(deeds, 'out'), value)], Number);
}

/** What the deeds have added to what an account owes. */
export const owedBy = (deeds: readonly Deed[], code: string): number =>
  sum(
    deeds.filter(({ account }) => account?.code === code),
    (deed) => (rulesOf(deed).owed ?? 0) * totalOf(deed) - cashOf([deed]),
  );

/** How many pieces of an item the deeds have brought into a warehouse. */
export const movedInto = (deeds: readonly Deed[], warehouse: string, code: string): number =>
  sum(deeds, ({ from, to, lines = [] }) => {
    const moved = sum(lines, ({ item, pieces }) => (item.code === code ? pieces : 0));
    return moved * (Number(to === warehouse) - Number(from === warehouse));
  });

export const totalUnder = (deeds: readonly Deed[], heading: Heading): number =>
  sum(deeds, (deed) => (rulesOf(deed).heading === heading ? totalOf(deed) : 0));
