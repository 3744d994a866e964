/*
 * Compares the evening's state of the back office, the phones and the printed reports with the
 * ledger that the day's people filled. `figuresOf` takes a snapshot of stock and balances, and
 * `figuresAfter` carries the morning's snapshot forward by the deeds, which gives the figures that
 * the other checks expect. Documents are compared as text, in one format for ledger entries and
 * received documents. The morning's snapshot has to be taken before anyone works, and reports on a
 * shared printer have to be printed one after the other.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { totalOf as bookedTotal, paidIn } from '../../../peers/backOffice/booking';
import { headerOf, type Received } from '../../../peers/backOffice/journal';
import { list, number, text } from '../../../peers/backOffice/values';
import { isRecord } from '../../../src/base/payload';
import { O_EVRAK_TIPI } from '../../../src/domain/enums';
import { storedKinds } from '../../../src/domain/storedKinds';
import { answer, bindPrinter, tap } from '../steps';
import { confirmDialog, dialogText } from '../terminal';
import { type Account, type Company, GROCER, ITEMS, SOAP } from './company';
import { FIGS, SOAP_BARCODE, SOAP_RENAMED } from './keeper';
import {
  cashOf,
  type Entry,
  inLira,
  movedInto,
  owedBy,
  type Payment,
  paymentsOf,
  rulesOf,
  sum,
  totalOf,
  totalUnder,
} from './ledger';
import type { Day, Person } from './person';
import { actOnCustomer, KIOSK, ODOMETER } from './rep';
import { factsOf, open, turkish } from './work';

/* Everything is held against the ledger. */

/** What the back office says is in stock, by warehouse and item, and is owed, by account. */
export function figuresOf({ wholesaler }: Company) {
  // Zeros are dropped here and in `figuresAfter`, so it makes no difference whether an emptied
  // warehouse keeps a row of 0 or has none.
  const held = wholesaler.rows('stok_miktar').filter(({ miktar }) => miktar !== 0);
  const owing = wholesaler.rows('CARI_HESAPLAR').filter(({ bakiye }) => bakiye !== 0);
  // Stock is keyed by warehouse and item with a space between them, as in "1 GUN.1", and balances
  // by the account's code.
  return {
    stock: Object.fromEntries(
      held.map((it) => [`${it.depo_kodu} ${it.stokkodu}`, Number(it.miktar)]),
    ),
    owed: Object.fromEntries(owing.map((it) => [text(it.cari_kodu), Number(it.bakiye)])),
  };
}
export type Figures = ReturnType<typeof figuresOf>;

/** The morning's figures after these deeds. */
export function figuresAfter(morning: Figures, deeds: readonly Entry[]): Figures {
  // Adds a change to the morning's figure, or to 0 where there was none: 1000 pieces and a change
  // of -4 give 996. A key that comes twice is harmless, as both times it carries the whole change,
  // and the later one replaces the earlier.
  const after = (before: Record<string, number>, changes: [key: string, change: number][]) => {
    const changed = changes.map(([key, change]) => [key, sum([before[key] ?? 0, change], Number)]);
    const all: Record<string, number> = { ...before, ...Object.fromEntries(changed) };
    return Object.fromEntries(Object.entries(all).filter(([, value]) => value !== 0));
  };
  // A deed without a source or a target adds nothing to the list: the empty array disappears in
  // the flattening. The same warehouse may be listed many times.
  const warehouses = deeds.flatMap(({ from, to }) => [from ?? [], to ?? []].flat());
  const codes = deeds.flatMap(({ account }) => account?.code ?? []);
  return {
    stock: after(
      morning.stock,
      warehouses.flatMap((it) =>
        ITEMS.map(({ code }): [string, number] => [`${it} ${code}`, movedInto(deeds, it, code)]),
      ),
    ),
    owed: after(
      morning.owed,
      codes.map((code) => [code, owedBy(deeds, code)]),
    ),
  };
}

/**
 * The ledger's side of the comparison. Its fields must keep the order and format of `booked`, or
 * equal documents would differ. Goods are sorted, so the order of the lines doesn't count, and
 * documents without prices have an empty total.
 */
function told(entry: Entry) {
  const { by, account, lines = [], payments = [], note = '' } = entry;
  const { tip, price } = rulesOf(entry);
  const goods = lines.map(({ item, pieces }) => `${pieces} ${item.code}`).sort();
  return [
    by,
    tip,
    account?.code ?? '',
    goods,
    price ? totalOf(entry) : '',
    sum(payments, inLira),
    note,
  ].join(' | ');
}

/**
 * The back office's side of the comparison, in the format of `told`.
 */
function booked({ kullanici_adi, tip, evrak }: Received) {
  const header = headerOf(evrak);
  // A branch order names whichever account was chosen last; nothing reads it.
  const account = tip === O_EVRAK_TIPI.SUBE_SIPARIS ? '' : text(header.cari_kodu);
  const lines = list(header.stok_listesi);
  // Quantities are brought down to pieces: 3 of a unit with a factor of 6 read as 18.
  const goods = lines
    .map((line) => `${number(line.miktar) * number(line.birim_katsayi)} ${line.stok_kodu}`)
    .sort();
  // Without an account or without lines the total stays empty, not 0, to match the ledger's text.
  const total = account && lines.length > 0 ? sum([header], bookedTotal) : '';
  // A payment may come inside another document, under `tahsilat`; otherwise the document itself is
  // read as the payment.
  const paid = sum([isRecord(evrak.tahsilat) ? evrak.tahsilat : evrak], paidIn);
  return [kullanici_adi, tip, account, goods, total, paid, text(header.aciklama)].join(' | ');
}

/** Each document is booked once, as it was last saved; the phone gives no number twice. */
export function expectDocuments({ company, ledger }: Day): void {
  // Several people send at once, so both lists are sorted before they are compared. They stay
  // lists, not sets: a document booked twice would make one of them longer.
  const received = company.backOffice.received();
  // Entries whose rules have no `tip` stand for deeds without a document of their own.
  const documents = ledger.filter((entry) => rulesOf(entry).tip);
  expect(received.map(booked).sort()).toEqual(documents.map(told).sort());
  expect(received.filter(({ altered }) => altered)).toEqual([]);
  expect(received.filter(({ sameNumber }) => sameNumber).map(booked)).toEqual(
    documents.filter(({ repeatsNumber }) => repeatsNumber).map(told),
  );
  // The list may hold more than these, since lost replies make phones send other documents again
  // too.
  expect(received.filter(({ arrivals }) => arrivals > 1).map(booked)).toEqual(
    expect.arrayContaining(documents.filter(({ isSentAgain }) => isSentAgain).map(told)),
  );
  // A new kind of document belongs in this day.
  expect(new Set(received.map(({ tip }) => tip))).toEqual(new Set(storedKinds.keys()));
}

/** The rows of a table, each as its cells. */
const cellsOf = (page: Page, table: string): Promise<string[][]> =>
  page
    .locator(`${table} tbody tr`)
    .evaluateAll((rows) =>
      rows.map((row) => [...row.children].map((cell) => cell.textContent.trim())),
    );

/** What only the demo's page shows of the back office: cash boxes and odometers. */
export async function expectDemoPage(day: Day, { page: phone }: Person): Promise<void> {
  // A tab of its own leaves the phone's page where it was.
  const page = await phone.context().newPage();
  await page.goto(`${day.company.url}_demo/`);
  const boxes = new Set(day.ledger.flatMap(({ payments = [] }) => payments.map(({ box }) => box)));
  // The second column is skipped; box and amount are what the ledger can tell.
  const held = (await cellsOf(page, '#cash-boxes')).map(([box, , amount]) => [box, amount]);
  expect(held.sort()).toEqual(
    [...boxes].sort().map((box) => [box, turkish(cashOf(day.ledger, box))]),
  );
  // One reading is expected even on the day when a second phone works as the rep.
  expect(await cellsOf(page, '#odometer-readings')).toEqual([['rep', '34KRV101', ODOMETER]]);
  await page.close();
}

/** Cards, addresses and barcodes: each changed once. */
export function expectCards({ company: { wholesaler }, editsItems }: Day): void {
  // The whole lists are compared, so a doubled card or a leftover row fails as well. The grocer
  // began the day with the addresses CARSI 1 and CARSI 2, and neither may still be among the rows.
  const customers = [GROCER.code, KIOSK.code];
  const items = [SOAP.code, FIGS.code];
  const ofCustomers = ({ cari_kodu }: { cari_kodu?: unknown }) =>
    customers.includes(text(cari_kodu));
  const ofItems = ({ stok_kodu }: { stok_kodu?: unknown }) => items.includes(text(stok_kodu));
  const { rows } = wholesaler;
  // The expected barcodes stand in the order of sorted strings: 4000001 comes before those that
  // begin with 868, and INCIR-1 comes last, as digits sort before letters.
  const barcodes = [SOAP.barcode, SOAP.caseBarcode];
  expect({
    customers: rows('CARI_HESAPLAR')
      .filter(ofCustomers)
      .map((it) => [it.cari_adi, text(it.eposta).toLowerCase()]),
    addresses: rows('CARI_HESAP_ADRESLERI')
      .filter(ofCustomers)
      .map(({ adres }) => adres),
    items: rows('STOKLAR')
      .filter(ofItems)
      .map(({ stok_adi }) => stok_adi),
    prices: rows('STOK_SATIS_FIYAT_LISTELERI')
      .filter(ofItems)
      .map(({ fiyat }) => fiyat),
    barcodes: rows('BARKOD_TANIMLARI')
      .filter(ofItems)
      .map(({ bar_kodu }) => bar_kodu)
      .sort(),
  }).toEqual({
    customers: [
      [GROCER.name, 'bakkal@ornek.example'],
      [KIOSK.name, ''],
    ],
    addresses: ['MEYDAN 8', 'ISKELE 3'],
    items: [editsItems ? SOAP_RENAMED : SOAP.name, FIGS.name],
    prices: [SOAP.price, FIGS.price],
    barcodes: [SOAP_BARCODE, ...barcodes, FIGS.barcode],
  });
}

/** What a phone says that these accounts owe. */
export async function expectBalances(
  person: Person,
  { owed }: Figures,
  accounts: readonly Account[],
): Promise<void> {
  // An account missing from the figures owes nothing, because zeros were dropped there, and the
  // phone must show 0.00. A debt of 1500 reads as 1500.00, without a separator for thousands.
  for (const account of accounts) {
    await actOnCustomer(person, account, 'Cari Bakiye Göster');
    expect(await dialogText(person.page)).toContain(
      `Bakiye : ${(owed[account.code] ?? 0).toFixed(2)} TL`,
    );
    // The dialog has to go before the next customer can be chosen.
    await confirmDialog(person.page);
  }
}

/** Prints the report that is open on the wide printer. Answers with its paper. */
async function printed({ page }: Person, { printServer }: Company): Promise<string> {
  // Earlier papers stay in the printer's list, so their number is noted first and just the new
  // ones are read. That holds as long as nobody else prints there meanwhile. Line breaks are taken
  // out, so that the patterns of the callers needn't reckon with them.
  const before = printServer.papers(1).length;
  await bindPrinter(page, 'yazici_gunluk_ozet', 1);
  await tap(page, 'Yazdır');
  await answer(page, 'Evrak Yazıcıya Gönderildi');
  return printServer
    .papers(1)
    .slice(before)
    .map(({ text }) => text.replaceAll('\n', ''))
    .join('');
}

/** The quantities of a person's own warehouse, on the screen and on paper. */
export async function expectStockReport(
  person: Person,
  { company }: Day,
  { stock }: Figures,
  warehouse: string,
): Promise<void> {
  const page = await open(person, 'Satış', 'ekran_birim_stok');
  // The space after the warehouse belongs to the prefix: without it, warehouse 1 would also match
  // a key that begins with 10.
  const held = Object.entries(stock).filter(([key]) => key.startsWith(`${warehouse} `));
  const total = page.locator('.page-current tbody th', { hasText: /\d/ });
  // The total covers whatever the warehouse holds, also the demo's goods that are not among
  // `ITEMS`.
  expect(Number(await total.innerText())).toBe(sum(held, ([, quantity]) => quantity));
  const paper = await printed(person, company);
  for (const { code, name } of ITEMS) {
    // No digit may stand between name and quantity, and neither a digit nor a point after it: 98
    // is not found in 980 or 98.5.
    expect(paper).toMatch(RegExp(`${name}\\D+${stock[`${warehouse} ${code}`]}(?![\\d.])`));
  }
}

const amount = (value: number): string => value.toFixed(2);

/** The day's summary with its cash boxes, and the same by customer: on the screen and on paper. */
export async function expectDayReports(person: Person, { company }: Day): Promise<void> {
  // The reports are about one person, so they are held against his own deeds and not the whole
  // ledger.
  const { own } = person;
  // Without `means` a payment is compared with its own means, so it counts whatever they are.
  const paid = (deeds: readonly Entry[], way: 'in' | 'out', means?: Payment['means']) =>
    sum(paymentsOf(deeds, way), (it) => (it.means === (means ?? it.means) ? inLira(it) : 0));
  const lira = (value: number) => `${amount(value)} TL`;

  const page = await open(person, 'Satış', 'ekran_gunluk_ozet');
  expect(await factsOf(page, '.popup')).toMatchObject({
    Satışlar: lira(totalUnder(own, 'sales')),
    'Satış İade': lira(totalUnder(own, 'returns')),
    Siparişler: lira(totalUnder(own, 'orders')),
    Tahsilat: lira(paid(own, 'in')),
    Tediye: lira(paid(own, 'out')),
    'Satın Alma': lira(totalUnder(own, 'purchases')),
    'Satın Alma İade': lira(totalUnder(own, 'purchaseReturns')),
  });
  for (const [way, name] of [
    ['in', 'Tahsilat'],
    ['out', 'Tediye'],
  ] as const) {
    const payments = paymentsOf(own, way);
    // Without payments in this direction there is no breakdown to compare.
    if (payments.length === 0) continue;
    const inBox = (box: string) => sum(payments, (it) => (it.box === box ? inLira(it) : 0));
    await tap(page, `${name} Kasa Dökümü`);
    const rows = page.locator('.folding-row summary');
    await rows.first().waitFor();
    // Takes the box from the brackets and the sum after "Toplam:". A row of another form becomes
    // undefined and fails the comparison.
    const shown = (await rows.allInnerTexts()).map((row) =>
      /\((\w+)\)\s+Toplam: (\S+)/.exec(row)?.slice(1),
    );
    const boxes = [...new Set(payments.map(({ box }) => box))];
    expect(shown.sort()).toEqual(boxes.sort().map((box) => [box, amount(inBox(box))]));
    await tap(page, 'KAPAT');
    // Both breakdowns use the same rows; if the first were still open, the second round would read
    // its figures.
    await rows.first().waitFor({ state: 'detached' });
  }
  // In the order of the paper, which may show no other amounts in TL than these four.
  const sums = [
    totalUnder(own, 'sales'),
    totalUnder(own, 'orders'),
    paid(own, 'in'),
    paid(own, 'out'),
  ];
  expect((await printed(person, company)).match(/[\d.]+ TL/g)).toEqual(sums.map(lira));

  await open(person, 'Satış', 'ekran_musteri_bazli_gun_sonu');
  // One line of the report: the name, five totals of documents, money in and out, and the money in
  // once more by means, which makes twelve cells.
  const row = (name: string) => {
    const deeds = own.filter(({ account }) => account?.name === name);
    const headings = ['sales', 'returns', 'purchases', 'purchaseReturns', 'orders'] as const;
    const means = ['Nakit', 'Kredi Kartı', 'Çek', 'Senet'] as const;
    const figures = [
      ...headings.map((heading) => totalUnder(deeds, heading)),
      paid(deeds, 'in'),
      paid(deeds, 'out'),
      ...means.map((it) => paid(deeds, 'in', it)),
    ];
    return [name, ...figures.map(amount)];
  };
  const expected = [...new Set(own.flatMap(({ account }) => account?.name ?? []))].sort().map(row);
  const shown = await cellsOf(page, '.page-current');
  // Columns beyond the expected ones are cut off before the comparison.
  expect(shown.map((cells) => cells.slice(0, expected[0]?.length)).sort()).toEqual(expected);
  const totals = [
    ['Satis', totalUnder(own, 'sales')],
    ['Satis Iade', totalUnder(own, 'returns')],
    ['Tahsilat', paid(own, 'in')],
    ['Tediye', paid(own, 'out')],
  ] as const;
  // The totals must follow one another on the paper with nothing but blanks between them, so those
  // of 0 are not looked for.
  const given = totals.filter(([, sum]) => sum !== 0);
  expect(await printed(person, company)).toMatch(
    RegExp(['Alt Toplam :', ...given.map(([name, sum]) => `${name} +${amount(sum)}`)].join('\\s+')),
  );
}
