/*
 * Plays random sales through the app's own scanning, catalogue, order and storing functions, and
 * keeps beside them a tally of pieces per unit in sold. From that tally, the price book, the list
 * in force and the retail flag, sumsOf works out what the sale must cost, and compare holds the
 * draft's lines and sums against it after each step. start has to run before the other steps,
 * since it sets the draft, the list and the flag that they read. A step that changes what the
 * draft costs must change the tally or the list to match.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { CollectedSaleDocument } from '../src/document/collectedSale';
import type { BaseDocument } from '../src/document/document';
import { cash, setUpUser } from '../src/document/fixture';
import { setOpenDocument } from '../src/document/open';
import { SaleDocument } from '../src/document/sale';
import { layOver } from '../src/domain/user';
import { popupHandler } from '../src/entry/line/addLine';
import { cardPages } from '../src/flow/catalogue/cards';
import { stokMiktarDegistir } from '../src/flow/catalogue/quantities';
import { reopen } from '../src/flow/edit';
import { begin, complete } from '../src/flow/fixture';
import type { OpenDocument } from '../src/flow/kind';
import { fillFromOrders, tradeLines } from '../src/flow/orders/lines';
import { pricesOf } from '../src/kinds/older/paymentPrices';
import { collectedSale } from '../src/kinds/sales/collectedSale';
import { sale } from '../src/kinds/sales/sale';
import { loadCachedData } from '../src/store/referenceCache';
import { barkoddan_stok_getir } from '../src/store/stock/stockSearch';
import type { TradeLine } from '../src/sync/online/orderLines';
import { openCompany } from './audit/company';
import { kurus } from './audit/money';
import { CRATE, LISTS, type PriceBook, UNITS, type Unit } from './audit/prices';
import { onScreen, type Sums, tellers } from './audit/tellers';
import { rounds, type Step, walk } from './audit/walk';

/*
 * Random sales, whose lines come by scans and from the picture catalogue. Whichever way they came, each costs what the
 * price book says, and all that tells a sale's sums tells the same, to the kuruş.
 */

const STEPS = 12;

vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../src/ui/dialogs', () => ({
  showAlert: async () => {},
  askConfirm: async () => true,
  dbErrorHandler: async (error: Error) => console.error(error),
  createWarningVibration: () => {},
}));
vi.mock('../src/platform/tab', async (original) => ({ ...(await original()), onHidden: vi.fn() }));
vi.mock('../src/entry/line/addPopup', () => ({
  addPopupInView: () => undefined,
  whenUncovered: async () => {},
}));
// Who is asked for a price says none.
vi.mock('../src/entry/line/linePopup', () => ({ createPopup: async () => {} }));

let book: PriceBook;
let open: OpenDocument<BaseDocument>;
let isRetail = false;
let list: number = LISTS[0];
/**
 * The pieces expected in the sale, by unit: two units of one article are counted apart.
 */
let sold = new Map<Unit, number>();

/**
 * Reads the list and the flag as they are now, so a change of list gives everything in sold its
 * new price without touching the tally.
 */
const priceOf = (unit: Unit) => book.priceOf(unit, list, isRetail);

/**
 * A unit without a price on this list brings no line, since nobody answers when asked for one, and
 * so it isn't counted.
 */
function takes(unit: Unit, pieces: number): void {
  if (priceOf(unit)) sold.set(unit, (sold.get(unit) ?? 0) + pieces);
}

const scan: Step = async ({ oneOf, below, say }) => {
  const unit = oneOf(UNITS);
  const miktar = 1 + below(30);
  say(`scans ${miktar} ${unit.name} of ${unit.article.code}`);
  const found = await barkoddan_stok_getir({ barkod: unit.barcode });
  if (!found?.stok) throw new Error(`${unit.barcode} leads to nothing`);
  await popupHandler({ ...found.stok, miktar }, unit.barcode);
  takes(unit, miktar);
};

const pick: Step = async ({ oneOf, below, say }) => {
  // It takes no notice of the company's own order of prices.
  if (open.draft instanceof CollectedSaleDocument) return;
  const unit = oneOf(UNITS);
  const miktar = 1 + below(30);
  say(`picks ${miktar} ${unit.name} of ${unit.article.code} from the catalogue`);
  const groups = { ana_grup_kodu: '', alt_grup_kodu: '' };
  const cards = await cardPages(open.draft, { text: unit.article.code, ...groups })(0);
  const card = cards
    .find(({ stok_kodu }) => stok_kodu === unit.article.code)
    ?.birimler.find(({ tmp_birim }) => tmp_birim === unit.name);
  if (!card) throw new Error(`${unit.article.code} has no card`);
  await stokMiktarDegistir(open.draft, card, (now) => now + miktar);
  takes(unit, miktar);
};

const change: Step = async ({ oneOf, below, say }) => {
  const unit = oneOf([...sold.keys()]);
  const line = open.draft.stok_listesi.find(
    (it) => it.stok_kodu === unit?.article.code && it.birimadi === unit.name,
  );
  if (!unit || !line) return;
  const miktar = 1 + below(30);
  say(`makes it ${miktar} ${line.birimadi} of ${line.stok_kodu}`);
  await open.draft.satirMiktarDegistir(line, miktar);
  sold.set(unit, miktar);
};

const switchList: Step = async ({ oneOf, say }) => {
  if (!(open.draft instanceof SaleDocument)) return;
  list = oneOf(LISTS);
  say(`switches to list ${list}`);
  await open.draft.fiyatTanimDegistir(list);
};

/** Nothing is paid yet. */
const goToPayments: Step = async ({ say }) => {
  if (!(open.draft instanceof CollectedSaleDocument)) return;
  say('looks at the payments');
  // Neither sold nor list changes here, so the check that follows shows whether the look has left
  // the sums alone.
  await pricesOf(open.draft).debug_butun_fiyat_kirilimlarini_getir();
};

const start: Step = async ({ oneOf, say }) => {
  isRetail = oneOf([false, true]);
  // The company's own order of prices begins with what was agreed, and goes on with the list for cash.
  const kind = oneOf([sale, sale, collectedSale]);
  // Set before the preference below is built from it, and before begin makes the draft.
  list = kind === sale ? LISTS[0] : LISTS[1];
  layOver({ satis_fiyat_oncelik_tercih: kind === sale ? '[]' : `[-1,${list}]` });
  await loadCachedData();
  say(
    `begins a ${isRetail ? 'retail' : 'wholesale'} sale${kind === sale ? '' : ' with collection'}`,
  );
  open = await begin<BaseDocument>(kind, { ticaret_turu: isRetail ? '1' : '0' });
  // A scan is handed no document, so the new draft has to be made the open one.
  setOpenDocument(open.draft);
  sold = new Map();
};

const storeAndReopen: Step = async ({ say }) => {
  if (sold.size === 0) return;
  say('completes it, and opens it again');
  const expected = sumsOf();
  if (open.draft instanceof CollectedSaleDocument)
    open.draft.islem_listesi.push(cash(expected.total));
  const id = await complete(open);
  for (const [teller, sums] of Object.entries(await tellers(open.kind, id))) {
    // A teller's own sums are laid over the expected ones, so one that tells only some of them is
    // judged by those alone.
    expect({ teller, ...expected, ...sums }).toEqual({ teller, ...expected });
  }
  open = await reopen(open.kind, id);
  setOpenDocument(open.draft);
};

/** The office tells neither what is withheld of an order or a quotation, nor the crates that it goes out in. */
const orderAndDeliver: Step = async (walker) => {
  const { draft } = open;
  // The new sale starts on the first list, so goods ordered from another list would not match
  // sumsOf.
  if (sold.size === 0 || !(draft instanceof SaleDocument) || list !== LISTS[0]) return;
  walker.say('has it ordered, and delivers that');
  const ordered = draft.stok_listesi.filter(({ stok_kodu }) => stok_kodu !== CRATE.article.code);
  // The fields for withholding, deposit and tax rate are taken out, so the delivery has to find
  // them again for itself.
  const rows = ordered.map(
    ({ tevkifat, tevkifat_kod, tevkifat_oran, depozito_miktar, kdv_oran, ...line }, n) =>
      ({ ...line, sip_id: n + 1, ordered: line.miktar, delivered: 0 }) as unknown as TradeLine,
  );
  open = await begin<BaseDocument>(sale, { ticaret_turu: isRetail ? '1' : '0' });
  setOpenDocument(open.draft);
  Object.assign(open.draft.evrak, { siparis_seri_no: ['A'], siparis_sira_no: [1] });
  await fillFromOrders(open.draft, (orders, depoid) => tradeLines(rows, orders, depoid));
  // Runs over a copy, because a changed quantity can bring crate lines into the list meanwhile.
  for (const line of [...open.draft.stok_listesi]) {
    await open.draft.satirMiktarDegistir(line, line.sip_miktar ?? 0);
  }
  await check();
  await storeAndReopen(walker);
  // What is scanned now would stand beside the order.
  await start(walker);
};

/** By the price book. */
function sumsOf(): Sums {
  let [base, tax, withheld] = [0, 0, 0];
  for (const [unit, pieces] of sold) {
    const { article } = unit;
    const { amount, rate } = priceOf(unit) ?? { amount: 0, rate: 0 };
    const gross = amount * pieces * rate;
    const vat = article.vat / 100;
    // A retail price contains the tax, a wholesale price doesn't. At 20 percent, retail 120 holds
    // 20 of tax and a base of 100; wholesale 100 gets 20 on top. If half the tax is withheld, both
    // come to a total of 110.
    const own = isRetail ? gross - gross / (1 + vat) : gross * vat;
    tax += own;
    withheld += (own * (article.withheld ?? 0)) / 100;
    base += isRetail ? gross - own : gross;
    // Crates count one per piece, only in a plain sale, and add to the base without tax.
    if (article.isCrated && open.draft instanceof SaleDocument) base += pieces * crate();
  }
  // Rounded only after all is added up. Tax and withheld amount are differences of rounded sums,
  // so that subtotal and tax make exactly the sum from which the withheld part is taken.
  const [withVat, total, subtotal] = [kurus(base + tax), kurus(base + tax - withheld), kurus(base)];
  return {
    total,
    subtotal,
    vat: kurus(withVat - subtotal),
    withheld: kurus(withVat - total),
  };
}
const crate = () => priceOf(CRATE)?.amount ?? 0;

/** Crates follow their line: the scan doesn't wait for them. */
const check = () => vi.waitFor(compare);

/**
 * Changes nothing, so waitFor can repeat it until it passes or time runs out. Lines are compared
 * as sorted texts, as their order doesn't count.
 */
function compare(): void {
  const { stok_listesi } = open.draft;
  const goods = stok_listesi.filter(({ stok_kodu }) => stok_kodu !== CRATE.article.code);
  expect(
    goods.map((it) => `${it.miktar} ${it.birimadi} ${it.stok_kodu} ${it.fiyat}`).sort(),
  ).toEqual(
    [...sold]
      .map(
        ([unit, pieces]) => `${pieces} ${unit.name} ${unit.article.code} ${priceOf(unit)?.amount}`,
      )
      .sort(),
  );
  for (const { stok_kodu, fiyat } of stok_listesi) {
    if (stok_kodu === CRATE.article.code) expect(fiyat, 'a crate').toBe(crate());
  }
  // Also covers the number of crates, which the comparison of lines leaves out.
  expect(onScreen(open.draft), 'on screen').toEqual(sumsOf());
}

beforeEach(() => {
  setUpUser({ kullanici_adi: 'rep', depozito_bakiye_kontrol: 0, aynikodlu_satis: 0 });
});

test.each(rounds())(
  'a sale costs the same wherever it is told: $seed, $system',
  async ({ seed, system }) => {
    const steps = [
      scan,
      scan,
      pick,
      pick,
      change,
      switchList,
      goToPayments,
      storeAndReopen,
      orderAndDeliver,
      start,
    ];
    // Opening the company and the first sale is part of the walk, so a failure there is told with
    // the seed too. openCompany goes first, as it gives the price book that the steps rely on.
    await walk(seed, STEPS, steps, check, async (walker) => {
      book = await openCompany(walker, system);
      await start(walker);
    });
  },
);
