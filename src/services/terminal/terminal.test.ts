/*
 * Checks the way of a sale through the terminal: building the request, sending it, judging the
 * outcome and turning payments into entries. The network call is mocked while the store is a real
 * one in memory, so each test sets the terminal's reply and then looks at the result, the posted
 * bodies or the stored log. The user's settings and the mock are set anew before each test; the
 * store is opened once and keeps its rows.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { header, rules, setUpUser, sources, stock } from '../../document/fixture';
import { SaleDocument } from '../../document/sale';
import { HttpError } from '../../platform/network/failure';
import { postJson } from '../../platform/network/http';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { buyerFault, type CustomerParty, isComplete, storedBuyer } from './buyer';
import { askTerminal } from './driver';
import { outcomeOf } from './outcome';
import { pavopayResultToKorvendPayments } from './payments';
import { OPERATIONS } from './protocol';
import { createPavopayDocument } from './requests';
import { PavoPayRest } from './rest';

// Vitest lifts this above the imports, so the transport gets the mock too. `HttpError` comes from
// another module and stays real.
vi.mock('../../platform/network/http', () => ({ postJson: vi.fn() }));
const post = vi.mocked(postJson);

// Vitest would take a returned function for a teardown; `void` drops whatever the store returns.
beforeAll(async () => void (await openMemoryStore()));
// The reset also removes prepared replies and recorded calls, which the tests on sequence numbers
// compare as a whole list.
beforeEach(() => {
  post.mockReset();
  setUpUser({
    pavo_cihaz_seri_no: 'P1',
    pavo_cihaz_ip: '10.0.0.5',
    tevkifat_bilgileri: '[{"id":1,"kod":"601","tevkifat_oran":50}]',
  });
});

const person: CustomerParty = {
  CustomerType: 1,
  TaxNumber: '11111111111',
  Country: 'Türkiye',
  City: 'İZMİR',
  District: 'BUCA',
  CompanyName: '',
  FirstName: 'Ayşe Gül',
  FamilyName: 'Öz',
};

/**
 * `more` is spread last, so a test can replace the status or the mediator.
 */
const paid = (PaymentTypeId: number, PaymentAmount: number, more = {}) => ({
  StatusId: 2,
  PaymentTypeId,
  PaymentMediatorId: 0,
  PaymentAmount,
  ...more,
});

// A price of 100 with 20 VAT, half of it withheld, gives 110 a unit. Two units are 220 gross, and
// 10% off leaves 198. The payment of 1 must be missing from the request, since `toMatchObject`
// compares the length of arrays.
test('a line goes out before its discounts and without the withheld VAT', async () => {
  const sale = new SaleDocument(header(), rules(), {}, sources());
  await sale.satirEkle(
    stock({ vergi_pntr: 5, tevkifat: 1, tmp_iskonto1: 10, tmp_birim: 'KOLİ' }),
    2,
  );
  expect(
    createPavopayDocument(sale, person, [
      { odhrk_tip: '-2', meblag: 198 },
      { odhrk_tip: 17, meblag: 1 },
    ]).Sale,
  ).toMatchObject({
    TotalPrice: 198,
    GrossPrice: 220,
    PaymentInformations: [{ Mediator: 29, Amount: 198 }],
    AddedSaleItems: [
      {
        UnitCode: 'PK',
        TaxGroupCode: 'KDV20-601',
        UnitPriceAmount: 110,
        PriceEffect: { Type: 1, Rate: 10 },
      },
    ],
  });
});

// Two discounts of 10% leave 0.9 × 0.9 = 0.81, hence the single rate of 19: 120 becomes 97.2, and
// 100 without VAT becomes 81.
test.each([
  ['the subtotal discount is part of its rate', 0, { TotalPrice: 97.2 }, 'KDV20', 120, 19],
  ['tax free, it has no VAT', 2, { TotalPrice: 81 }, 'KDV0', 100, 19],
])('a line on the terminal: %s', async (_, ticaret_turu, total, TaxGroupCode, price, Rate) => {
  const sale = new SaleDocument(header({ ticaret_turu }), rules(), {}, sources());
  // The tax-free line carries a withholding as well, to show that its code stays plain `KDV0`.
  const tevkifat = ticaret_turu === 0 ? 0 : 1;
  await sale.satirEkle(stock({ vergi_pntr: 5, tmp_iskonto1: 10, tevkifat }), 1);
  sale.araToplamIskontoUygula(10);
  const request = createPavopayDocument(sale, person).Sale;
  expect(request).toMatchObject({
    ...total,
    GrossPrice: price,
    AddedSaleItems: [{ TaxGroupCode, UnitPriceAmount: price, PriceEffect: { Type: 1, Rate } }],
  });
  // The line's rate already holds the subtotal discount; a second effect on the whole sale would
  // take it off twice.
  expect(request).not.toHaveProperty('PriceEffect');
});

// Cash is 100 − 12.7 = 87.3. The payment with status 3, the one of type 3 and the type 14 with
// mediator 29 give no entry, whereas mediator 28 counts as a transfer.
test('only completed cash, card and transfer payments become entries, cash less its change', () => {
  setUpUser({ kasa_kodu_nakit: 'N1', kasa_kodu_kk: 'K1', kasa_kodu_banka: 'H1' });
  const { odemeler: entries, para_ustu } = pavopayResultToKorvendPayments([
    paid(1, 100, { CashPayment: { GivenAmount: 100, ChangeAmount: 12.7 } }),
    paid(2, 50),
    paid(2, 60, { StatusId: 3 }),
    paid(14, 70, { PaymentMediatorId: 28 }),
    paid(14, 80, { PaymentMediatorId: 29 }),
    paid(3, 90),
  ]);
  // No box is assigned to the user: they go where his typed entries go.
  expect(entries.map(({ cinsi, kasa, meblag }) => `${cinsi} ${kasa}: ${meblag}`)).toEqual([
    '0 N1: 87.3',
    '19 K1: 50',
    '17 H1: 70',
  ]);
  expect(para_ustu).toBe(12.7);
});

// The last word of the name becomes the family name; the outer space goes, the double one inside
// stays. The customer is stored without a tax number and gets eleven ones.
test('a buyer is read from the customer and the address of the document', async () => {
  await db.run(
    "INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi) VALUES (1, 'C1', ' Ayşe  Gül  Öz')",
  );
  await db.run(
    "INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no, adres_il, adres_ilce) VALUES (1, 'C1', 1, 'İZMİR', 'BUCA')",
  );
  expect(await storedBuyer({ cari_kodu: 'C1', cari_adres_no: 1 })).toEqual({
    ...person,
    FirstName: 'Ayşe  Gül',
  });
  // Address 2 doesn't exist: by default that yields an incomplete buyer, with `true` as second
  // argument none at all.
  expect(await storedBuyer({ cari_kodu: 'C1', cari_adres_no: 2 })).not.toSatisfy(isComplete);
  expect(await storedBuyer({ cari_kodu: 'C1', cari_adres_no: 2 }, true)).toBeUndefined();
  expect(await storedBuyer({ cari_kodu: 'C2' })).toBeUndefined();
});

// Each row spoils the otherwise complete `person`, and the text is just a part of the expected
// message.
test.each([
  [{ FamilyName: '' }, 'boş bırakılamaz'],
  [{ FirstName: "Ay'şe" }, 'özel karakterler'],
  [{ TaxNumber: '1234567890X' }, '11 haneli'],
  [{ City: '', District: '' }, 'Şehir seçimi'],
])('the buyer %j is refused', (change, text) => {
  expect(buyerFault({ ...person, ...change })).toContain(text);
});

/**
 * 60 given less 10 change covers the sale of 50, although `PaymentAmount` is 0 wherever this is
 * used.
 */
const inCash = { CashPayment: { GivenAmount: 60, ChangeAmount: 10 } };
// An object is laid over the sale U1 of 50, a text is the terminal's error, and undefined stands
// for an empty reply. With status 2 the payments must reach the total: 50 is paid, 20 is open.
// Status 8 stays open even when they do. An answer about U2 or without an order number decides
// nothing, and of the error texts just the one for a sale not found means unpaid.
test.each([
  ['paid', { StatusId: 5 }],
  ['paid', { StatusId: 6, TotalPrice: 0.01 }],
  ['paid', { StatusId: 2, AddedPayments: [paid(2, 50)] }],
  ['paid', { StatusId: 2, AddedPayments: [paid(1, 0, inCash)] }],
  ['open', { StatusId: 2, AddedPayments: [paid(2, 20)] }],
  ['open', { StatusId: 2, TotalPrice: null, AddedPayments: [paid(2, 20)] }],
  ['open', { StatusId: 8, AddedPayments: [paid(2, 50)] }],
  ['open', { StatusId: 8, AddedPayments: [paid(1, 0, inCash)] }],
  ['open', { StatusId: '23', AddedPayments: [paid(2, 50)] }],
  ['open', { StatusId: 9 }],
  ['open', { StatusId: 12 }],
  ['open', { StatusId: 6, OrderNo: 'U2' }],
  ['open', { StatusId: 7, OrderNo: null }],
  ['open', 'Cihaz meşgul.'],
  ['open', 'Cihaz bulunamadı.'],
  ['open', 'Satış yapılacak terminal bulunamadı.'],
  ['open', undefined],
  ['unpaid', { StatusId: 7 }],
  ['unpaid', { StatusId: '13' }],
  ['unpaid', 'Satış bulunamadı.'],
])('a payment is %s after %j', async (is, said) => {
  const sale = { OrderNo: 'U1', TotalPrice: 50 };
  const refused = { HasError: true, Errors: [said] };
  const reply = typeof said === 'string' ? refused : said && { Data: { ...sale, ...said } };
  post.mockResolvedValue(reply ?? {});
  expect(await outcomeOf({ uuid: 'U1', invoiced: 50 }, true)).toMatchObject({ is });
});

// The first reply alone would mean unpaid. The expected `paid` requires `outcomeOf` to ask again
// before it believes that the sale is unknown.
test('a payment is not unpaid by a late answer about another sale', async () => {
  post.mockResolvedValueOnce({ HasError: true, Errors: ['Satış bulunamadı.'] });
  post.mockResolvedValue({ Data: { OrderNo: 'U1', TotalPrice: 50, StatusId: 6 } });
  expect(await outcomeOf({ uuid: 'U1', invoiced: 50 }, true)).toMatchObject({ is: 'paid' });
});

// Status 5 isn't a success for `CompleteSale` here. The other rows fix the order of the texts: the
// reply's own errors, joined by a comma, then those in `Data`, before `Message`.
test.each([
  [{ Data: { StatusId: 5 } }, 'Döküman oluşturuldu'],
  [{ HasError: true, Errors: ['a', 'b'], Data: { Errors: ['c'] } }, 'a,b'],
  [{ HasError: true, Message: 'm', Data: { Errors: ['c'] } }, 'c'],
])('a sale fails on %j', async (reply, error_message) => {
  post.mockResolvedValue(reply);
  expect(await askTerminal('CompleteSale', { Sale: {} })).toMatchObject({
    status: false,
    error_message,
  });
});

// The first handle has the transport's own 1. Each answer says 41, so the three resends carry 42,
// which makes four posts in all.
test('a sequence error is answered with the terminal’s number, three times at most', async () => {
  const Message = 'İşlem sıra numarası hatası';
  post.mockResolvedValue({
    HasError: true,
    Message,
    TransactionHandle: { TransactionSequence: 41 },
  });
  expect(await PavoPayRest().pair()).toMatchObject({ error_message: Message });
  expect(post.mock.calls).toMatchObject(
    [1, 42, 42, 42].map((TransactionSequence) => [
      'https://10.0.0.5:4568/Pairing',
      { TransactionHandle: { TransactionSequence } },
      { timeout: 15_000 },
    ]),
  );
});

// Both requests share one transport, as a second would start counting at 1 anyway. That `pair`
// still gets 1 shows that the handle with 7 used up no number.
test('a request that brings its handle keeps it, and takes no sequence number', async () => {
  post.mockResolvedValue({ HasError: false });
  const rest = PavoPayRest();
  await rest.send(OPERATIONS.CheckSale, { TransactionHandle: { TransactionSequence: 7 } });
  await rest.pair();
  expect(post.mock.calls.map(([, body]) => body)).toMatchObject(
    [7, 1].map((TransactionSequence) => ({ TransactionHandle: { TransactionSequence } })),
  );
});

// In JSON the pin is masked and the rest kept. A body that isn't JSON is left out altogether, so
// just the status remains.
test.each([
  [
    '{"Message":"Hata","LoginInfo":{"Pin":"123456"}}',
    '{"Message":"Hata","LoginInfo":{"Pin":"***"}}',
  ],
  ['<p>123456</p>', ''],
])('an error status with %s is logged without a secret', async (body, logged) => {
  post.mockRejectedValue(new HttpError('status', 500, body));
  expect(await PavoPayRest().pair()).toMatchObject({ refused: false });
  // The request was logged before the answer, so the highest id belongs to the answer.
  const row = await db.row<{ log_detay: string }>('SELECT log_detay FROM LOG ORDER BY id DESC');
  expect(JSON.parse(row?.log_detay ?? '').data).toBe(`500\n${logged}`);
});
