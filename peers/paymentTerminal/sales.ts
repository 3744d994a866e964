/*
 * Takes sale requests, asks the customer how he pays and keeps the outcome in a ledger. A request
 * passes its schema, then `take` enters the sale as waiting, pauses until `customer` resolves and
 * writes status, payment and document into that same object. Lookups and voids reach it later
 * through `withSale`. Each `createSales` call has a ledger of its own, and one sale at a time can
 * wait in it.
 */
import { randomUUID } from 'node:crypto';
import * as v from 'valibot';

/* The terminal's ledger, and the one table of operations that both transports serve. */

export const STATUS = { inPayment: 3, completed: 6, abandoned: 7, undocumented: 8, cancelled: 11 };
export const MEDIATOR = { cash: 1, card: 2, voucher: 4, transfer: 28, account: 29 };
/**
 * Numbered apart from the mediators: a voucher is 4 there but 3 here, and transfer and account
 * share 14.
 */
const PAYMENT_TYPE = { cash: 1, card: 2, voucher: 3, account: 14 };
const [PAID, TAKEN_BACK] = [2, 4];

export interface Sale {
  Id: number;
  SaleUid: string;
  SaleNumber: string;
  OrderNo: string;
  StatusId: number;
  TotalPrice: number;
  AddedPayments: { StatusId: number; [member: string]: unknown }[];
  FinancialDocuments: { InvoiceNo: string; DocumentNo: string; Type: { Name: string } }[];
  CustomerParty: { CustomerTypeId: number };
  /** How it may be settled. No reply says so. */
  allowed: number[];
}

/**
 * What the customer does at the terminal. With `undocumented` his card is charged, but the terminal can't
 * issue the document. An object is cash as another version of the terminal reports it.
 */
export type Tender =
  'card' | 'cash' | 'voucher' | 'decline' | 'undocumented' | { CashPayment: object };

/**
 * A customer who declines is no error: `HasError` stays false, and the sale's status or
 * `HasAbondon` tells of it.
 */
export type Reply = { HasError: boolean; Errors?: string[]; HasAbondon?: boolean; Data?: object };

export interface Operation {
  /** Its path over HTTPS. */
  name: string;
  /** The end of its intent's action, if it has one. */
  action?: string;
  /** The member of the request that it reads, where that is not `Sale`. */
  member?: string;
  /** Throws a `ValiError` for a request of another shape. */
  run(sale: unknown): Reply | Promise<Reply>;
}

export const refuse = (text: string): Reply => ({ HasError: true, Errors: [text] });
/**
 * Leaves out `allowed` and copies the rest, so that a later void can't change a reply that was
 * already given.
 */
const answer = ({ allowed, ...sale }: Sale): Reply => ({
  HasError: false,
  Data: structuredClone(sale),
});

/**
 * Rounds away what floating point adds, as 1.1 * 100 gives 110.00000000000001; sums are compared
 * in these whole numbers.
 */
const kurus = (amount: number) => Math.round(amount * 100);
const Money = v.pipe(
  v.number(),
  v.check((amount) => kurus(amount) / 100 === amount, 'not in kuruş'),
);
const Filled = v.pipe(v.string(), v.nonEmpty());
const Effect = v.optional(v.object({ Rate: v.optional(v.number(), 0) }), {});
const Place = { City: Filled, District: Filled };

const Charge = v.object({
  OrderNo: Filled,
  CustomerParty: v.variant('CustomerType', [
    v.object({
      CustomerType: v.literal(1),
      FirstName: Filled,
      FamilyName: Filled,
      TaxNumber: Filled,
      ...Place,
    }),
    v.object({
      CustomerType: v.literal(2),
      CompanyName: Filled,
      TaxOfficeName: Filled,
      TaxNumber: v.pipe(v.string(), v.regex(/^\d{10}$/)),
      ...Place,
    }),
  ]),
});

const CompleteSale = v.object({
  ...Charge.entries,
  TotalPrice: Money,
  GrossPrice: Money,
  PriceEffect: Effect,
  AddedSaleItems: v.array(
    v.object({
      Name: Filled,
      UnitCode: Filled,
      TaxGroupCode: v.pipe(v.string(), v.regex(/^KDV\d+(-\d+)?$/)),
      ItemQuantity: v.pipe(v.number(), v.gtValue(0)),
      UnitPriceAmount: Money,
      GrossPriceAmount: Money,
      PriceEffect: Effect,
    }),
  ),
  AllowedPaymentMediators: v.array(v.object({ Mediator: v.number() })),
  PaymentInformations: v.array(v.object({ Mediator: v.number(), Amount: Money })),
});

const CurrentSale = v.object({
  ...Charge.entries,
  TotalAmount: v.pipe(Money, v.gtValue(0)),
  InvoiceData: v.pipe(
    v.array(v.object({ InvoiceNo: Filled, InvoiceDate: v.pipe(v.string(), v.isoDate()) })),
    v.nonEmpty(),
  ),
  AllowedPaymentMediators: v.optional(v.array(v.number())),
  PaymentInformations: CompleteSale.entries.PaymentInformations,
});

/**
 * At least one payment is required, as the allowed mediators come from nowhere else.
 */
const AdvanceSale = v.object({
  CustomerParty: Charge.entries.CustomerParty,
  TotalAmount: CurrentSale.entries.TotalAmount,
  PaymentInformations: v.pipe(CompleteSale.entries.PaymentInformations, v.nonEmpty()),
});

/**
 * Unknown members are dropped before the count, so only these three matter: none or two of them
 * fail.
 */
const Reference = v.pipe(
  v.partial(v.object({ Id: v.number(), SaleNumber: Filled, OrderNo: Filled })),
  v.check((given) => Object.keys(given).length === 1, 'not exactly one reference'),
);

const sum = (amounts: number[]) => amounts.reduce((a, b) => a + b, 0);

const named = ({ PaymentInformations }: v.InferOutput<typeof AdvanceSale>) =>
  PaymentInformations.map(({ Mediator }) => Mediator);

function addsUp({ AddedSaleItems: items, ...sale }: v.InferOutput<typeof CompleteSale>): boolean {
  // For 2 units at 10.00 with a rate of 10, `net` is 18 and `slack` 0.03 + 0.002 = 0.032: a total
  // of 18.03 passes, 18.04 doesn't.
  const net = sum(items.map((it) => it.GrossPriceAmount * (1 - it.PriceEffect.Rate / 100)));
  // Every unit price and every rate was rounded.
  const slack = sum(items.map((it) => (it.ItemQuantity + 1) / 100)) + sale.GrossPrice / 10_000;
  const settled = sale.PaymentInformations.map(({ Amount }) => kurus(Amount));
  // Gross prices and payments must match to the kuruş; only the line product and the discounted
  // total have a tolerance. No payments at all is fine, since the allowed list then decides.
  return (
    items.every(
      (it) => Math.abs(it.UnitPriceAmount * it.ItemQuantity - it.GrossPriceAmount) < 0.006,
    ) &&
    sum(items.map((it) => kurus(it.GrossPriceAmount))) === kurus(sale.GrossPrice) &&
    Math.abs(net * (1 - sale.PriceEffect.Rate / 100) - sale.TotalPrice) <= slack &&
    (settled.length === 0 || sum(settled) === kurus(sale.TotalPrice))
  );
}

/** The wished means if that is allowed, else the last that is. */
export const settledBy = (wish: 'card' | 'cash', allowed: number[]) =>
  allowed.includes(MEDIATOR[wish]) ? MEDIATOR[wish] : allowed.at(-1);

function payment(amount: number, tender: Exclude<Tender, 'decline'>, allowed: number[]) {
  const taken = { StatusId: PAID, PaymentAmount: amount };
  // Its own menu offers it, whatever was asked for.
  if (tender === 'voucher') {
    return { ...taken, PaymentMediatorId: MEDIATOR.voucher, PaymentTypeId: PAYMENT_TYPE.voucher };
  }
  // The tender is spread last, so its `CashPayment` goes out as it is, with no change worked out,
  // and whatever `allowed` says.
  if (typeof tender === 'object') {
    const cash = { PaymentMediatorId: MEDIATOR.cash, PaymentTypeId: PAYMENT_TYPE.cash };
    return { ...taken, ...cash, ...tender };
  }
  // `undocumented` counts as a card here. With `allowed` [28], both wishes give 28, which gets the
  // account type.
  const mediator = settledBy(tender === 'cash' ? 'cash' : 'card', allowed);
  const paid = { ...taken, PaymentMediatorId: mediator };
  if (mediator === MEDIATOR.card) return { ...paid, PaymentTypeId: PAYMENT_TYPE.card };
  if (mediator !== MEDIATOR.cash) return { ...paid, PaymentTypeId: PAYMENT_TYPE.account };
  // Cash is handed over in steps of 50: for 130 he gives 150 and gets 20 back.
  const GivenAmount = Math.ceil(amount / 50) * 50;
  const CashPayment = { GivenAmount, ChangeAmount: kurus(GivenAmount - amount) / 100 };
  return { ...paid, PaymentTypeId: PAYMENT_TYPE.cash, CashPayment };
}

/** `customer` is asked for each payment. An order number that comes again is charged again. */
export function createSales(customer: () => Promise<Tender>) {
  const ledger: Sale[] = [];
  /** It no longer finds so many of them. */
  let forgotten = 0;
  const waiting = () => ledger.find(({ StatusId }) => StatusId === STATUS.inPayment);

  async function take(
    { OrderNo, CustomerParty }: v.InferOutput<typeof Charge>,
    TotalPrice: number,
    allowed: number[],
  ): Promise<Reply> {
    // No `await` lies between this check and the push, so two requests can't both get through.
    if (waiting()) return refuse('Cihaz meşgul.');
    // Ids run from 1 without gaps because entries are only added; removing one would hand out an
    // Id twice.
    const Id = ledger.length + 1;
    const sale: Sale = {
      Id,
      SaleUid: randomUUID(),
      SaleNumber: `PAV-${Id}`,
      OrderNo,
      StatusId: STATUS.inPayment,
      TotalPrice,
      AddedPayments: [],
      FinancialDocuments: [],
      CustomerParty: { CustomerTypeId: CustomerParty.CustomerType },
      allowed,
    };
    // Must precede the wait: `waiting` finds the sale here while the customer decides.
    ledger.push(sale);
    const tender = await customer();
    sale.StatusId = tender === 'decline' ? STATUS.abandoned : STATUS.completed;
    if (tender === 'decline') return answer(sale);
    sale.AddedPayments.push(payment(sale.TotalPrice, tender, allowed));
    // The payment above stays, but `cancel` will refuse this sale, as it isn't completed.
    if (tender === 'undocumented') {
      sale.StatusId = STATUS.undocumented;
      return answer(sale);
    }
    sale.FinancialDocuments.push({
      InvoiceNo: `PAV${new Date().getFullYear()}${String(Id).padStart(9, '0')}`,
      DocumentNo: randomUUID(),
      Type: { Name: CustomerParty.CustomerType === 2 ? 'E-Fatura' : 'E-Arşiv' },
    });
    return answer(sale);
  }

  function withSale(request: unknown, work: (sale: Sale) => Reply): Reply {
    const { Id, SaleNumber, OrderNo } = v.parse(Reference, request);
    const known = ledger.slice(forgotten);
    // The two references not given are undefined and match nothing. The search runs from the end,
    // so of several sales with one order number the latest is taken.
    const sale = known.findLast(
      (it) => it.Id === Id || it.SaleNumber === SaleNumber || it.OrderNo === OrderNo,
    );
    return sale ? work(sale) : refuse('Satış bulunamadı.');
  }

  // Works once: the status changes, so a second void is refused. Payments stay on the sale and are
  // only marked.
  function cancel(sale: Sale): Reply {
    if (sale.StatusId !== STATUS.completed) return refuse('Satış iptal edilemez.');
    sale.StatusId = STATUS.cancelled;
    for (const paid of sale.AddedPayments) paid.StatusId = TAKEN_BACK;
    return answer(sale);
  }

  const look = (request: unknown) => withSale(request, answer);
  const operations: Operation[] = [
    { name: 'Pairing', run: () => ({ HasError: false }) },
    {
      name: 'CompleteSale',
      action: 'complete.sale',
      run(request) {
        const sale = v.parse(CompleteSale, request);
        if (!addsUp(sale)) return refuse('Satış tutarı kalemlerle uyuşmuyor.');
        const { PaymentInformations: settled, AllowedPaymentMediators: allowed } = sale;
        // Payments that the request names outrank the allowed list: with 1 and 2 allowed and a
        // payment by 2, only 2 remains.
        const means = (settled.length > 0 ? settled : allowed).map(({ Mediator }) => Mediator);
        return take(sale, sale.TotalPrice, means);
      },
    },
    {
      name: 'CurrentSale',
      action: 'current.sale',
      run(request) {
        const sale = v.parse(CurrentSale, request);
        // The other way round than in `CompleteSale`: the allowed list wins, and named payments
        // serve only if it is absent.
        return take(sale, sale.TotalAmount, sale.AllowedPaymentMediators ?? named(sale));
      },
    },
    {
      name: 'AdvanceSale',
      action: 'advance.sale',
      run(request) {
        const sale = v.parse(AdvanceSale, request);
        return take({ ...sale, OrderNo: '' }, sale.TotalAmount, named(sale));
      },
    },
    {
      name: 'StartPayment',
      action: 'start.payment',
      member: 'Payment',
      async run(request) {
        const paid = v.parse(v.object({ Amount: Money, CurrencyCode: v.literal('TRY') }), request);
        // Leaves no entry in the ledger, so `waiting` doesn't show it; any tender but a card, cash
        // too, counts as abandoned.
        return (await customer()) === 'card'
          ? { HasError: false, Data: paid }
          : { HasError: false, HasAbondon: true, Data: { emvErrorText: 'Kart okunamadı.' } };
      },
    },
    { name: 'CompletedSale', action: 'completed.sale', run: look },
    { name: 'GetSaleResult', run: look },
    { name: 'CancelSale', action: 'cancel.sale', run: (request) => withSale(request, cancel) },
  ];
  return {
    ledger,
    waiting,
    operations,
    // Hides old sales from `withSale` without removing them: after three sales the next still gets
    // Id 4.
    closeDay() {
      forgotten = ledger.length;
    },
  };
}
