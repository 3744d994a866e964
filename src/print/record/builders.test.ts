/*
 * Runs the record builders against an in-memory store and checks the texts and sums that end up on
 * paper. Before each test, one customer with an address, one warehouse and the user's settings are
 * put in place. A test then makes lines with document(), which has the document model compute
 * them, and passes the result through readPrinted to a builder. Most expectations go through
 * toMatchObject, so a field that a test doesn't list is not checked. The QR tests go one step
 * further and feed the finished record to prepareQrData.
 */
import { beforeEach, expect, test } from 'vitest';
import { setUpUser } from '../../document/fixture';
import { Sums, satirToplamHesapla } from '../../document/totals';
import type { Evrak } from '../../document/types';
import { storedAs } from '../../domain/storedKinds';
import { layOver } from '../../domain/user';
import { db } from '../../store/databases';
import { evrak_getir, saveDocument } from '../../store/documents/documents';
import { openMemoryStore } from '../../store/memoryStore';
import { prepareQrData } from '../qr';
import {
  collectedSaleRecord,
  collectionRecord,
  getTmpTax,
  marketplaceRecord,
  paymentOutRecord,
  saleRecord,
  transferRecord,
} from './builders';
import { readPrinted } from './stored';
import { type PrintRecord, readAmount } from './values';

// Tests change settings with layOver and rewrite tables, so store and user are set up anew before
// each one.
beforeEach(async () => {
  await openMemoryStore();
  // The balance of 2600 is what the expected cari_bakiye and eski_cari_bakiye start from. The
  // customer's is_efatura and the user's must both be 1 for the fatura_tip of 2 expected below.
  await db.run(`INSERT INTO CARI_HESAPLAR (cari_kodu, cari_adi, vergi_numarasi, bakiye, is_efatura)
    VALUES ('C1', 'Bakkal', '555', 2600, 1)`);
  await db.run(`INSERT INTO CARI_HESAP_ADRESLERI (cari_kodu, adres) VALUES ('C1', 'Çarşı')`);
  await db.run(`INSERT INTO DEPOLAR (depo_kodu, depo_adres) VALUES ('7', 'Liman')`);
  setUpUser({ is_efatura: 1, sirket_vkn: '999', plaka: '34abc', tckn: '111' });
});

/** A document whose lines the document model has computed. VAT id 4 is 18 %, 5 is 20 %. */
function document(lines: object[], header: object = {}) {
  // The defaults come first, so a test overrides them by line or by header. A currency in the
  // header doesn't reach the lines: they stay in TL at rate 1 unless the line itself says
  // otherwise.
  const evrak = {
    cari_kodu: 'C1',
    belge_no: 'B1',
    evrak_tarihi: '2024-05-01 9:5:3',
    evrak_saat: ' 9:5:3',
    evrak_turu: 0,
    normal_iade: 0,
    ticaret_turu: 0,
    doviz_kuru: 1,
    stok_listesi: lines.map((line) => ({
      stok_kodu: 'S1',
      birimadi: 'ADET',
      miktar: 1,
      fiyat: 100,
      vergi_id: 4,
      doviz_sembol: 'TL',
      doviz_kuru: 1,
      stok_sayac: 1,
      ...line,
    })),
    ...header,
  } as unknown as Evrak;
  // The builders read VAT and discount amounts from the lines and don't compute them, so this has
  // to run before readPrinted, and on the finished evrak, which it takes as well.
  for (const line of evrak.stok_listesi) satirToplamHesapla(line, evrak);
  return evrak;
}

// The first line is 20 x 100 = 2000, less 10 % (200), less 2.5 % of the remaining 1800 (45), which
// leaves 1755 and 315.90 of VAT. The second adds 100 and 20. That gives 1855 + 335.90 = 2190.90,
// with discounts of 245. The rate shown for the line is the plain sum 12.5, not the effective
// 12.25.
test('a sale and a quotation write the same sums in their own forms', async () => {
  const evrak = readPrinted(
    document([{ miktar: 20, iskonto_oran1: 10, iskonto_oran2: 2.5 }, { vergi_id: 5 }], {
      normal_iade: undefined,
    }),
  );
  expect(await saleRecord(evrak)).toMatchObject({
    address: '',
    cari_bakiye: '2600.00',
    subtotal: '1855 TL',
    tax18: '315.9 TL',
    taxtotal: '335.90 TL',
    totaldiscount: 245,
    invoicetotal: '2190.90 TL',
    invoicetotaltext: '*IKIBINYÜZDOKSAN TL DOKSAN KR*',
    fatura_tip: 2,
    plaka: '34ABC',
    prods: [{ prodtotal: '2000.00 TL', proddiscountrate: '%12.5', proddiscount2: '45.00' }, {}],
  });
  // The general form groups thousands and writes a decimal comma, and the address falls back to
  // the customer's own. proddiscount2 keeps its point, because single discounts are written with
  // fixed in every form.
  expect(await getTmpTax(evrak)).toMatchObject({
    address: 'Çarşı',
    cari_bakiye: '2.600,00',
    subtotal: '1.855,00 TL',
    totaldiscount: '245,00 TL',
    invoicetotal: '2.190,90 TL',
    invoicetotaltext: '*IKIBINYÜZDOKSAN TL DOKSAN KR*',
    prods: [{ prodcount: '20,00', prodtotal: '2.000,00 TL', proddiscount2: '45.00' }, {}],
  });
  // Printed again after the company's rates have changed.
  layOver({ vergi_bilgileri: { 4: 20 } });
  // VAT id 4 now means 20 % to the user, but the evrak was read before that. Its lines must keep
  // the 18 % they were computed with, or a reprint would differ from the first print.
  expect(await saleRecord(evrak)).toMatchObject({
    tax18: '315.9 TL',
    prods: [{ prodtax: 18 }, { prodtax: 20 }],
  });
});

// All lines here have VAT id 4, so tax18 has to equal the whole VAT. In the EUR case a line of 400
// TL counts as 400 / 40 = 10 EUR, which makes 1.80 of VAT and 11.80 in total.
test.each([
  ['retail', [{ iskonto_oran1: 10 }], { ticaret_turu: 1 }],
  [
    'a discounted return line',
    [{ miktar: 3 }, { miktar: -1, satir_tip: 2, iskonto_oran1: 10 }],
    {},
  ],
  ['a TL line in a EUR document', [{ fiyat: 400 }], { doviz_kuru: 40, doviz_sembol: 'EUR' }],
])('with %s, paper and document agree', async (_, lines, header) => {
  // The expected figures come from the document model itself, not from constants. parseFloat drops
  // the currency behind the number, and closeTo allows for the rounding on paper.
  const evrak = document(lines, header);
  const { yekun, kdv } = new Sums(evrak).dip_toplam;
  const { invoicetotal, taxtotal, tax18 } = await saleRecord(readPrinted(evrak));
  expect([invoicetotal, taxtotal, tax18].map((sum) => Number.parseFloat(String(sum)))).toEqual(
    [yekun, kdv, kdv].map((sum) => expect.closeTo(sum, 2)),
  );
});

// With no oncekiBakiye, the earlier balance is worked out from today's: 2600 - 600 = 2000.
test('a sale with collection tells its payments, and the balance before it', async () => {
  const satis = document([{ fiyat: 1000, vergi_id: 1 }]);
  const tahsilat = { islem_listesi: [{ cinsi: 19, meblag: '400' }] };
  const account = { cariHareket: 600, oncekiBakiye: null };
  expect(await collectedSaleRecord(readPrinted({ satis, tahsilat }), account)).toMatchObject({
    invoicetotal: '1000 TL',
    eski_cari_bakiye: 2000,
    tsatis: [{ tsatis_payments_type: 19, tsatis_payments_sum: '400.00' }],
    tsatis_payments_totalsum: '400.00',
  });
});

// The code C1 passes to another customer after the document was saved. A lookup by C1 would find
// Kasap, so the builder has to follow the code in the stored row, which is C9 by now.
test('a sent document is printed for its customer, whatever codes he and others have got', async () => {
  const id = await saveDocument(storedAs.SATIS, { ...document([{}]), cari_adi: 'Bakkal' });
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 2');
  const recode = (from: string, to: string) =>
    db.transaction((tx) =>
      tx.job('recodeCards', { register: 'customers', recodings: [{ from, to }] }),
    );
  await recode('C1', 'C9');
  await db.run(`INSERT INTO CARI_HESAPLAR (cari_kodu, cari_adi) VALUES ('C1', 'Kasap')`);
  const stored = await evrak_getir(id);
  expect(await getTmpTax(readPrinted(stored?.evrak ?? {}), stored)).toMatchObject({
    customercode: 'C9',
    customername: 'Bakkal',
    taxnumber: '555',
  });
});

/**
 * Reads the printed amounts back as numbers, so that records written in different forms can be
 * compared with the same figures.
 */
const amountsOf = ({ subtotal, taxtotal, taxdiscount, invoicetotal }: PrintRecord) =>
  [subtotal, taxtotal, taxdiscount, invoicetotal].map(readAmount);

/**
 * Half of the VAT is withheld: 100 + 20 - 10 leaves 110 to pay.
 */
const WITHHELD = { vergi_id: 5, tevkifat_oran: 50 };
const IN_EUR = { doviz_kuru: 40, doviz_sembol: 'EUR' };

// The last two cases are about rounding. Half of 1.57 is 0.785, and 156.54 + 1.57 - 0.79 must
// still make 157.32. In the thirds, the VAT is 0.05994 + 0.0666 = 0.12654, which alone would round
// to 0.13; it is shown as 0.12, so that 0.67 + 0.12 meets the total of 0.79.
test.each([
  ['withheld VAT', [WITHHELD], {}, [100, 20, 10, 110], '*YÜZON TL *', 110],
  [
    'withheld VAT in EUR',
    [{ ...WITHHELD, ...IN_EUR }],
    IN_EUR,
    [100, 20, 10, 110],
    '*YÜZON EUR *',
    4400,
  ],
  [
    'half of a kuruş withheld',
    [{ fiyat: 156.54, vergi_id: 2, tevkifat_oran: 50 }],
    {},
    [156.54, 1.57, 0.79, 157.32],
    '*YÜZELLIYEDI TL OTUZIKI KR*',
    157.32,
  ],
  [
    'thirds of a kuruş',
    [{ fiyat: 0.333 }, { fiyat: 0.333, vergi_id: 5 }],
    {},
    [0.67, 0.12, 0, 0.79],
    '*  YETMIŞDOKUZ KR*',
    0.79,
  ],
])(
  'with %s, subtotal + VAT - withheld VAT is what is to be paid',
  async (_, lines, header, expected, words, lira) => {
    // Prices without decimals must not cost the totals their kuruş, which are written to two
    // places whatever this setting says.
    layOver({ ondalik_basamak_fiyat: 0 });
    const evrak = readPrinted(document(lines, { ...header, seri_kaynak: 'seri_earsiv' }));
    const record = await saleRecord(evrak);
    expect([amountsOf(record), record.invoicetotaltext]).toEqual([expected, words]);
    expect(amountsOf(await getTmpTax(evrak))).toEqual(expected);
    const collected = await collectedSaleRecord(evrak);
    // This kind of record stands in TL, so 110 EUR at 40 become 4400. The QR code is in TL for
    // either paper.
    expect(amountsOf(collected)[3]).toBe(lira);
    for (const paper of [record, collected]) {
      expect(Number(prepareQrData(paper)?.odenecek)).toBe(lira);
    }
  },
);

// 100 USD at 30 are 3000 TL, and 1.25 TL are added to them. Each entry keeps its own currency, and
// the words of a receipt aren't put in capitals.
test('receipts sum their entries in TL', async () => {
  const islem_listesi = [
    { cinsi: 0, meblag: 100, doviz_sembol: 'USD', kur_carpani: 30 },
    // Typed with a comma. On paper, 1.250 would be a thousand and more.
    { cinsi: 19, meblag: '1.250' },
  ];
  const evrak = readPrinted({ cari_kodu: 'C1', cari_adres: 'Sahil', islem_listesi });
  const collection = await collectionRecord(evrak);
  expect(collection).toMatchObject({
    address: 'Sahil',
    prods: [{ meblag: '100 USD' }, { evrak_cinsi: 19, meblag: '1.25 TL' }],
    invoicetotal: '3001.25 TL',
    invoicetotaltext: '*üçbinbir TL yirmibeş KR*',
  });
  // An incoming payment shows the address of the document, an outgoing one that of the customer's
  // card, and only the latter sets evrak_tipi.
  expect(collection).not.toHaveProperty('evrak_tipi');
  expect(await paymentOutRecord(evrak)).toMatchObject({ address: 'Çarşı', evrak_tipi: 22 });
});

// In floating point 4.35 x 100 is just below 435, so words made from the raw product would say
// 434. Of the second unit, 100 ADET at 20 to a KOLI make 5.00. Stock codes that are whole numbers
// come first and ascend, whatever the order of the lines.
test('a transfer has no VAT, says its rounded total, and sums by item and unit', async () => {
  const lines = [
    { stok_kodu: '200', fiyat: 4.35, miktar: 100 },
    { stok_kodu: 'A1', fiyat: 0 },
    { stok_kodu: '10', fiyat: 0, birimadi: 'KOLI' },
    { stok_kodu: '200', fiyat: 0, miktar: 0.004 },
  ];
  await db.run(`INSERT INTO STOKLAR (stok_kodu, birim1_adi, birim1_katsayi, birim2_adi, birim2_katsayi)
    VALUES ('200', 'ADET', 1, 'KOLI', -20)`);
  const record = await transferRecord(readPrinted(document(lines, { depoid_hedef: '7' })));
  expect(record).toMatchObject({
    address: 'Liman',
    invoicetotal: '435 TL',
    invoicetotaltext: '*dörtyüzotuzbeş TL *',
    tax18: '0 TL',
    taxtotal: '0.00 TL',
    kalemsayisi: 4,
    prods: [{ prodbirim2: 'KOLI', prodbirim2_hesaplimiktar: '5.00' }, { prodbirim2: '' }, {}, {}],
    totalprodcounter: 4,
    unitinfo: [
      { unitinfo_birimadi: 'ADET', unitinfo_miktar: '101.00', unitinfo_barkodsayi: 3 },
      { unitinfo_birimadi: 'KOLI' },
    ],
    unitinfo_stockcode: ['10', '200', 'A1'].map((code) => ({ unitinfo_stockcode_stokkodu: code })),
  });
});

// The two days stand for an empty date. The note has no time behind its date, which is how the
// builder tells it from a stored one.
test('a date that was left empty is blank on paper, and one in a note stays as it was typed', async () => {
  const header = { aciklama: '2026-03-04', evrak_tarihi: '2026-03-04 9:5:3' };
  for (const day of ['1900-01-01', '2023-01-01']) {
    const evrak = document([], { ...header, belge_tarihi: `${day} 00:00:00` });
    expect(await saleRecord(readPrinted(evrak))).toMatchObject({
      aciklama: '2026-03-04',
      evrak_tarihi: '04.03.2026',
      belge_tarihi: '',
    });
  }
});

test('a document whose customer is gone is refused', async () => {
  await expect(saleRecord(readPrinted({ cari_kodu: 'X' }))).rejects.toThrow('(X)');
});

// The results are compared as JSON text because an object comparison would not notice a changed
// order of keys. The 20 % line comes first in the document, yet 18 precedes 20 in the code:
// whole-number keys of an object ascend. The 18 % line is 20000 less 2000, hence 18000 and 3240.
test('the QR code of an e-document has its keys in the prescribed order', async () => {
  const qr = async (seri_kaynak: string, more = {}) => {
    const lines = [{ vergi_id: 5 }, { miktar: 200, iskonto_oran1: 10 }];
    const record = await getTmpTax(readPrinted(document(lines, { seri_kaynak, ettn: 'E' })));
    return JSON.stringify(prepareQrData({ ...record, ...more }));
  };
  expect(await qr('seri_earsiv')).toBe(
    '{"senaryo":"EARSIVFATURA","ettn":"E","vkntckn":"999","avkntckn":"555","tip":"SATIS","no":"B1",' +
      '"parabirimi":"TRY","tarih":"2024-05-01","kdvmatrah(18)":"18000.00","hesaplanankdv(18)":"3240.00",' +
      '"kdvmatrah(20)":"100.00","hesaplanankdv(20)":"20.00","vergidahil":"21360.00",' +
      '"odenecek":"21360.00","malhizmettoplam":"20100.00"}',
  );
  expect(await qr('seri_eirsaliye')).toBe(
    '{"senaryo":"TEMELIRSALIYE","tip":"SEVK","no":"B1","ettn":"E","vkntckn":"999","avkntckn":"555",' +
      '"tarih":"2024-05-01","sevktarih":"2024-05-01","sevkzamani":"09:05:03","tasiyicivkn":"111",' +
      '"plaka":"34ABC"}',
  );
  layOver({ efatura_senaryo: 'TICARIFATURA' });
  expect(await qr('seri_efatura')).toMatch(/TICARIFATURA.*"SATIS"/);
  expect(await qr('seri_efatura', { satinalma_iade: true })).toMatch(/TEMELFATURA.*"IADE"/);
  expect(await qr('seri_satis')).toBe('null');
});

// Retail prices contain their VAT: 118 - 11.80 = 106.20 splits into 90 and 16.20, and 12.50 into
// 10.42 and 2.08. The line with quantity 0 must not count, so the scans are 2 and not 3.
test('a marketplace sale has its order number, retail sums, and only what was picked', async () => {
  const lines = [
    { stok_kodu: 'A7', stok_adi: 'Su', miktar: 2, fiyat: 59, barkod: '869', iskonto_oran1: 10 },
    { miktar: 0 },
    { stok_kodu: '20', fiyat: 12.5, vergi_id: 5 },
  ];
  const header = { ticaret_turu: 1, sip_no: '91', sira_no: 4, seri_kaynak: 'seri_earsiv' };
  expect(await marketplaceRecord(readPrinted(document(lines, header)))).toMatchObject({
    marketplace_ordernumber: '91',
    cari_bakiye: '2600.00',
    evraksira: '4',
    edoc_type: 0,
    eevrak_tipi: 'E-Arşiv',
    fatura_tip: 2,
    dovizkodu: 'TL',
    prods: [
      {
        prodcount: '2.00',
        prodprice: '59.00 TL',
        prodtotal: '118.00 TL',
        prodtax: 18,
        prodbarkod: '869',
        proddiscount: '11.80',
        proddiscountrate: '%10',
      },
      { prodcode: '20' },
    ],
    subtotal: '100.42 TL',
    tax8: '0 TL',
    tax18: '16.2 TL',
    taxtotal: '18.28 TL',
    totaldiscount: 11.8,
    invoicetotal: '118.7 TL',
    invoicetotaltext: '*YÜZONSEKIZ TL YETMIŞ KR*',
    totalprodcounter: 2,
    unitinfo: [{ unitinfo_miktar: '3.00', unitinfo_barkodsayi: 2 }],
    unitinfo_stockcode: ['20', 'A7'].map((code) => ({ unitinfo_stockcode_stokkodu: code })),
  });
});
