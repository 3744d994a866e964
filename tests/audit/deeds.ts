import { KINDS, type KindName } from './kinds';

/* What people do, drawn at random: documents as their makers would tell of them. */

export interface Currency {
  id: number;
  symbol: string;
  /** What one is worth in TL today. */
  rate: number;
}

const LIRA: Currency = { id: 1, symbol: 'TL', rate: 1 };
const CURRENCIES = [
  LIRA,
  { id: 2, symbol: 'USD', rate: 41.8537 },
  { id: 3, symbol: 'EUR', rate: 48.3112 },
];

export interface Item {
  /** Its place among the wholesaler's. */
  no: number;
  /** In percent. */
  vat: 1 | 10 | 20;
  /** Share of the VAT that the buyer withholds, in percent. */
  withheld: number;
  /** Each piece goes out in a returnable one. */
  hasContainer?: true;
  /** It is a returnable container itself. */
  isContainer?: true;
}

const ITEMS: readonly Item[] = [
  { no: 0, vat: 1, withheld: 0 },
  { no: 1, vat: 10, withheld: 0 },
  { no: 2, vat: 20, withheld: 0, hasContainer: true },
  { no: 3, vat: 20, withheld: 50 },
  { no: 4, vat: 10, withheld: 20 },
  { no: 5, vat: 20, withheld: 0, isContainer: true },
];

export interface Line {
  item: Item;
  pieces: number;
  price: number;
  /** At the rate that this currency has in the document. */
  currency: Currency;
  /** What it is worth on the day that the line is added. */
  today: number;
  /** Discounts in percent, one after the other. */
  rates: number[];
  /** Among goods that are sold. */
  comesBack: boolean;
}

export interface Payment {
  means: number;
  box: string;
  amount: number;
  currency: Currency;
}

export interface Deed {
  kind: KindName;
  /** Its number, by which the two sides know it. */
  no: number;
  currency: Currency;
  trade: 'wholesale' | 'retail' | 'taxFree';
  isDispatchNote: boolean;
  isReturn: boolean;
  lines: Line[];
  /** Per cent of the subtotal. */
  discount: number;
  payments: Payment[];
  /** What it has moved its account by, where that was before all was counted in lira. */
  moved?: number | undefined;
  /** The row of the document, until the back office has said that it has it. */
  id?: number | undefined;
  /** Sent without an answer, so that nobody may change it: whether the back office has it. */
  inDoubt?: { isBooked: boolean };
}

/** The same seed draws the same. */
export type Draw = <T>(list: readonly T[]) => T;

const PRICES = [0.05, 1.15, 9.99, 10, 33.33, 104.35, 1250.4];
const AMOUNTS = [0.5, 12.35, 40, 99.99, 1000];
const NOTHING_OFTEN = [0, 0, 0];

/** Rates move while documents are open. */
const currencyFor = (draw: Draw): Currency => {
  const { rate, ...currency } = draw([LIRA, ...CURRENCIES]);
  return { ...currency, rate: rate === 1 ? 1 : rate + draw([0, 0.35]) };
};

function drawLine(draw: Draw, deed: Deed): Line | undefined {
  const { kind, lines, isReturn } = deed;
  const free = ITEMS.filter((item) => lines.every((line) => line.item !== item));
  if (free.length === 0) return undefined;
  const currency = currencyFor(draw);
  const known = [deed, ...lines].find((it) => it.currency.symbol === currency.symbol);
  return {
    item: draw(free),
    pieces: draw([1, 2, 3, 7, 24]),
    price: draw(PRICES),
    currency: known?.currency ?? currency,
    today: currency.rate,
    rates: [draw([...NOTHING_OFTEN, 3, 12.5]), draw([...NOTHING_OFTEN, 7])],
    comesBack: KINDS[kind].takesBack === true && !isReturn && draw([false, false, false, true]),
  };
}

const drawPayment = (draw: Draw, { kind }: Deed): Payment => ({
  means: draw([0, 1, 2, 17, 19]),
  box: draw(['NK01', 'KK01']),
  amount: draw(AMOUNTS),
  // A sale is collected in lira.
  currency: KINDS[kind].opens === 'lines and payments' ? LIRA : currencyFor(draw),
});

export function drawDeed(draw: Draw, no: number): Deed {
  // Most that can go wrong does so in sales.
  const kind = draw([...(Object.keys(KINDS) as KindName[]), 'sale', 'plannedSale'] as const);
  const { returns, opens } = KINDS[kind];
  const deed: Deed = {
    kind,
    no,
    currency: opens === 'payments' ? LIRA : currencyFor(draw),
    trade: draw(['wholesale', 'wholesale', 'retail', 'taxFree']),
    isDispatchNote: draw([false, false, false, true]),
    isReturn: returns === true && draw([false, false, true]),
    lines: [],
    discount: opens === 'payments' ? 0 : draw([0, 0, 5]),
    payments: [],
  };
  return changed(draw, changed(draw, deed));
}

/** Somebody comes to pay this much. */
export const paidIn = (no: number, amount: number): Deed => ({
  kind: 'collection',
  no,
  currency: LIRA,
  trade: 'wholesale',
  isDispatchNote: false,
  isReturn: false,
  lines: [],
  discount: 0,
  payments: [{ means: 0, box: 'NK01', amount, currency: LIRA }],
});

/** The same document after somebody has had another look at it. */
export function changed(draw: Draw, before: Deed): Deed {
  const { lines, payments } = before;
  const deed = { ...before, lines: [...lines], payments: [...payments], moved: undefined };
  const { opens } = KINDS[deed.kind];
  if (opens !== 'lines') deed.payments.push(drawPayment(draw, deed));
  if (opens === 'payments') return deed;
  const line = deed.lines.length > 0 ? draw(deed.lines) : undefined;
  const what = draw(['another line', 'pieces', 'discount', 'one line less'] as const);
  if (line && what === 'pieces') {
    deed.lines[deed.lines.indexOf(line)] = { ...line, pieces: line.pieces + draw([1, 5]) };
  } else if (what === 'discount') {
    deed.discount = draw([0, 5, 12.5]);
  } else if (what === 'one line less' && deed.lines.length > 1) {
    deed.lines.pop();
  }
  const more =
    deed.lines.length === 0 || what === 'another line' ? drawLine(draw, deed) : undefined;
  if (more) deed.lines.push(more);
  return deed;
}

/** As a failure tells of it. */
export function told(deed: Deed): string {
  const { kind, no, currency, trade, isDispatchNote, isReturn, lines, discount, payments } = deed;
  const isOld = deed.moved !== undefined;
  return [
    `${kind} ${no}`,
    lines.length > 0 && `in ${currency.symbol}, ${trade}`,
    isDispatchNote && 'as a dispatch note',
    isReturn && 'coming back',
    isOld && 'counted in its own currency',
    ...lines.map(
      ({ item, pieces, price, currency: own, rates, comesBack }) =>
        `${comesBack ? '-' : ''}${pieces} of item ${item.no} at ${price} ${own.symbol} less ${rates.join('+')}%`,
    ),
    discount > 0 && `less ${discount}% of all`,
    ...payments.map(
      ({ amount, currency: own, means, box }) => `pays ${amount} ${own.symbol} (${means}, ${box})`,
    ),
  ]
    .filter(Boolean)
    .join(', ');
}
