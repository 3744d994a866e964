/*
 * Drives BaseDocument through its life: lines are added, changed, removed, checked against stock
 * and orders, and the document is finished. Tests build it from fixture headers and rules, with
 * stubbed sources answering for the warehouse. Reopening sends the header through JSON and marks
 * the document as stored, which shows that totals and limits survive on stored fields. The tests
 * of stock and balance go on to a database in memory and run the statements made from the
 * difference between two states. Expected money rests on a default price of 100 and VAT of 18
 * percent.
 */
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { MODUL_TIP } from '../domain/enums';
import { BETWEEN_WAREHOUSES, IN_RETURNS_OUT, OUT_RETURNS_IN } from '../domain/stockMoves';
import { db } from '../store/databases';
import { openMemoryStore } from '../store/memoryStore';
import { BaseDocument } from './document';
import { header, rules, setUpUser, sources, stock } from './fixture';
import { getirBakiyeGuncellemeBatch } from './movements';
import type { DocumentOptions } from './options';
import type { DocumentRules } from './rules';
import type { DocumentSources } from './sources';
import { fiyatOlustur } from './totals';
import type { EvrakGirdisi, StokItem } from './types';

/**
 * Knows no figures until a test supplies them, as ask() does below before each check.
 */
const figures = vi.fn<DocumentSources['stok_miktari_getir']>(async () => undefined);
const known = sources({ stok_miktari_getir: figures });

/**
 * `particular` is spread after the options, so one that brings options of its own replaces these
 * as a whole.
 */
const open = (
  given: Partial<EvrakGirdisi> = {},
  options: Partial<DocumentOptions> = {},
  particular: Partial<DocumentRules> = {},
) => new BaseDocument(header(given), rules({ options, ...particular }), {}, known);

/** The document as it is after it was stored and opened again. */
const reopen = (document: BaseDocument) =>
  new BaseDocument(
    JSON.parse(JSON.stringify(document.evrak)),
    document.rules,
    { isStored: true },
    known,
  );

// Tests change the user's VAT rates and decimals, so each one starts from the fixture's user
// again.
beforeEach(() => setUpUser());

describe('totals', () => {
  // Rates in percent, applied in cascade: 10 and 5 on 200 take 20 first, then 5 percent of the
  // remaining 180, which is 9.
  const percent = (tmp_iskonto1: number, tmp_iskonto2 = 0, tmp_iskonto3 = 0) => ({
    tmp_iskonto1,
    tmp_iskonto2,
    tmp_iskonto3,
  });
  // The first case leaves 200 - 29 = 171, and 30.78 VAT makes 201.78. With half of the VAT
  // withheld it is 1000 + 200 - 100 = 1100. Where rates have moved, the document is in EUR at 48:
  // the EUR line keeps its 10 despite its own 49, and 12 USD at 40 are 480 / 48 = 10. The third
  // line must take the 40 already used for USD; at its own 41 it would come to 10.25 and the
  // footer to 30.25.
  test.each([
    {
      name: 'wholesale, discounts in cascade',
      lines: [[{ ...percent(10, 5) }, 2]],
      line: { iskonto1: 20, iskonto2: 9, vergi_tutar: 30.78, stok_birim_tutar: 100.89 },
      footer: { kdv: 30.78, iskonto: 29, yekun: 201.78, ara_toplam: 171 },
    },
    {
      name: 'a step without a rate is passed over',
      lines: [[{ ...percent(10, 0, 5) }, 1]],
      line: { iskonto1: 10, iskonto2: 0, iskonto3: 4.5, satir_fiyati: 85.5 },
      footer: { yekun: 100.89 },
    },
    {
      name: 'retail, VAT inside',
      ticaret_turu: '1',
      lines: [[{ tmp_girilen_fiyat: 118 }, 1]],
      line: { vergi_tutar: 18, satir_fiyati: 118, stok_birim_tutar: 118 },
      footer: { kdv: 18, yekun: 118, ara_toplam: 100 },
    },
    {
      name: 'retail, taken back again',
      ticaret_turu: 1,
      lines: [
        [{ tmp_girilen_fiyat: 118 }, -1],
        [{ tmp_girilen_fiyat: 118, stok_kodu: 'S2' }, 1],
      ],
      line: { vergi_tutar: -18 },
      footer: { kdv: 0, yekun: 0, ara_toplam: 0 },
    },
    {
      name: 'tax-free',
      ticaret_turu: 2,
      lines: [[{}, 3]],
      line: { vergi_tutar: 0 },
      footer: { kdv: 0, yekun: 300, ara_toplam: 300 },
    },
    {
      name: 'subtotal discount, which lowers the VAT',
      altIskonto: 10,
      lines: [[{}, 1]],
      line: { stok_birim_tutar: 118, iskonto_araToplam: 10, vergi_tutar: 16.2 },
      footer: { iskonto: 10, yekun: 106.2, ara_toplam: 90, iskonto_oran: 10 },
    },
    {
      name: 'half of the VAT withheld',
      lines: [[{ tmp_girilen_fiyat: 1000, vergi_pntr: 5, tevkifat: 7 }, 1]],
      line: { tevkifat_kod: '601', tevkifat_oran: 50 },
      footer: { tevkifat: 100, yekun: 1100, ara_toplam: 1000 },
    },
    {
      name: 'a price in another currency than the document',
      doviz_sembol: 'USD',
      doviz_kuru: 35,
      lines: [[{ tmp_girilen_fiyat: 350 }, 1]],
      line: { satir_fiyati: 10 },
      footer: { ara_toplam: 10 },
    },
    {
      name: 'a line that is added after the rates have moved',
      doviz_sembol: 'EUR',
      doviz_kuru: 48,
      lines: [
        [{ tmp_girilen_fiyat: 10, doviz_sembol: 'EUR', doviz_kuru: 49 }, 1],
        [{ stok_kodu: 'S2', tmp_girilen_fiyat: 12, doviz_sembol: 'USD', doviz_kuru: 40 }, 1],
        [{ stok_kodu: 'S3', tmp_girilen_fiyat: 12, doviz_sembol: 'USD', doviz_kuru: 41 }, 1],
      ],
      line: { satir_fiyati: 10 },
      footer: { ara_toplam: 30 },
    },
    {
      name: 'an unknown VAT id bears none and costs no other line',
      lines: [
        [{ vergi_pntr: 9 }, 1],
        [{ stok_kodu: 'S2' }, 1],
      ],
      line: { vergi_tutar: 0 },
      footer: { kdv: 18, yekun: 218 },
    },
  ] as const)('$name', async ({ lines, line, footer, ...given }) => {
    setUpUser({ tevkifat_bilgileri: '[{"id":7,"kod":"601","tevkifat_oran":"50,0"}]' });
    // Parts the subtotal discount from the fields that go into the header; a case without one gets
    // 0.
    const { altIskonto = 0, ...head } = { altIskonto: 0, ...given } as { altIskonto?: number };
    const document = open(head);
    for (const [fields, miktar] of lines) await document.satirEkle(stock(fields), miktar);
    // Reaches lines that are already there: 10 percent takes a line from 100 to 90 and its VAT
    // from 18 to 16.2, while its stok_birim_tutar stays 118.
    document.araToplamIskontoUygula(altIskonto);

    // Cascaded rates leave binary noise, so numbers are compared to 8 decimals, while texts such
    // as '601' must match exactly.
    const close = (values: object) =>
      Object.fromEntries(
        Object.entries(values).map(([key, value]) => [
          key,
          typeof value === 'number' ? expect.closeTo(value, 8) : value,
        ]),
      );
    expect(document.stok_listesi[0]).toMatchObject(close(line));
    expect(document.dip_toplam).toMatchObject(close(footer));
    // Opened again it shows the same, without computing its lines anew.
    expect(reopen(document).dip_toplam).toEqual(document.dip_toplam);
  });

  // The fourth argument stands for 18 percent, the fifth for 8. A price with VAT loses the 18 on
  // types 0 and 2: 118 / 1.18 = 100. A price without VAT gains the 8 on type 1: 118 * 1.08 =
  // 127.44. In the other two cases price and document agree, and 118 stays. The flag may be a text
  // or a number.
  test.each([
    ['true', 0, 100],
    ['true', 1, 118],
    ['false', 0, 118],
    ['false', 1, 127.44],
    [1, 2, 100],
  ])('a list price with VAT %s on a document of trade type %i', (kdv_dahil, tur, expected) => {
    expect(fiyatOlustur(kdv_dahil, tur, 118, 4, 3)).toBeCloseTo(expected, 8);
  });

  // Lines are joined by their rate, not by their VAT id. The item with id 6 at 20 percent joins
  // the line that was added under id 5 when that meant 20, which makes 2 pieces. The next one with
  // id 5 now bears 25 and gets a line of its own.
  test('a line keeps its VAT, whatever becomes of the rates and of its item', async () => {
    const document = open({}, { aynikodlu_stok_kontrol_tip: 0 }, { stoppedBy: 'satisdursun' });
    const old = await document.satirEkle(stock({ vergi_pntr: 2 }), 1);
    await document.satirEkle(stock({ vergi_pntr: 5 }), 1);
    // The new table names no id 2, yet the first line must still be computed when its quantity
    // changes.
    setUpUser({ vergi_bilgileri: { 5: 25, 6: 20 } });
    await document.satirEkle(stock({ vergi_pntr: 6 }), 1);
    await document.satirEkle(stock({ vergi_pntr: 5 }), 1);
    await document.satirMiktarDegistir(old, 3);

    const again = reopen(document);
    // Forces the lines to be computed anew after reopening. Half of 300 at 1 percent gives 1.5,
    // half of 200 at 20 gives 20, half of 100 at 25 gives 12.5, all from rates that were stored
    // with the lines.
    again.araToplamIskontoUygula(50);
    const lines = again.stok_listesi.map((it) => [it.miktar, it.vergi_id, it.vergi_tutar]);
    expect(lines).toEqual([
      [3, 2, expect.closeTo(1.5)],
      [2, 5, expect.closeTo(20)],
      [1, 5, expect.closeTo(12.5)],
    ]);
    expect(await again.finish()).toMatchObject({ status: true });
  });

  // Adding a line with an unknown VAT id succeeds and bears no VAT; it is finish() that refuses
  // the document.
  test('VAT that nobody can work out keeps a document from being sold', async () => {
    const document = open({}, {}, { stoppedBy: 'satisdursun' });
    await document.satirEkle(stock({ vergi_pntr: 9 }), 1);
    expect((await document.finish()).message).toContain('KDV oranı');
  });

  test('goods exchanged for the same come to nothing', async () => {
    // With 1 here the same stock gets a new line each time, so the four lines have to cancel out
    // in the totals and not by being merged.
    const document = open({}, { aynikodlu_stok_kontrol_tip: 1 });
    const [a, b] = [stock({ tmp_girilen_fiyat: 1.74 }), stock({ tmp_girilen_fiyat: 3.82 })];
    for (const [item, miktar] of [
      [a, 3],
      [b, 3],
      [b, -3],
      [a, -3],
    ] as const) {
      await document.satirEkle(item, miktar);
    }
    // Exact zeros are asked for: a remainder such as 1e-15 would fail.
    expect(document.dip_toplam).toMatchObject({ kdv: 0, iskonto: 0, ara_toplam: 0, yekun: 0 });
  });

  test('a container takes no discount in any document, also after it was stored', async () => {
    const first = open({ modul_tip: MODUL_TIP.TEKLIF });
    // Set before there are lines, so the document has to keep the rate and apply it to those that
    // come later. The crate stays at 100, the other item falls to 90: together 190.
    first.araToplamIskontoUygula(10);
    await first.satirEkle(stock({ stok_kodu: 'CRATE', stok_cins_id: -5, ...percent(5) }), 1);
    await first.satirEkle(stock(), 1);
    expect(first.dip_toplam.ara_toplam).toBe(190);

    const document = reopen(first);
    const [crate] = document.stok_listesi as [StokItem];
    document.araToplamIskontoUygula(20);
    // A discount given straight to the crate is ignored as well. Two crates at 100 and the other
    // item at 80 make 280.
    document.satirIskontoUygula(crate, 5, 0, 0);
    await document.satirMiktarDegistir(crate, 2);
    expect(document.dip_toplam.ara_toplam).toBe(280);
  });

  test('counts pieces, lines and units', async () => {
    const document = open({}, { aynikodlu_stok_kontrol_tip: 1 });
    for (const miktar of [0.1, 0.2, -1]) await document.satirEkle(stock(), miktar);
    // kalem_sayisi leaves the returned piece out, while birim_detay sets it off: 0.1 + 0.2 - 1 =
    // -0.7. Both come without binary noise.
    expect(document.kalem_bilgileri).toEqual({
      kalem_sayisi: 0.3,
      satir_sayisi: 3,
      birim_detay: { ADET: -0.7 },
    });
  });
});

describe('lines', () => {
  // Two degrees of likeness: the predicate passes over order and colour id, ayniSatirMi does not.
  // A different barcode disturbs neither, a different price both.
  test.each<[Partial<StokItem>, boolean, boolean]>([
    [{ barkod: 'B' }, true, true],
    [{ sip_id: 2 }, true, false],
    [{ renk_id: 3 }, true, false],
    [{ fiyat: 1 }, false, false],
  ])('a line that differs by %o is like the first: %s, the same: %s', async (other, like, same) => {
    const document = open();
    const first = await document.satirEkle(stock({ renk_kodu: '', beden_kodu: '' }), 1);
    first.sip_id = 1;
    const second = { ...first, ...other };
    expect(document.getPredicateByStokIdx(0)(second)).toBe(like);
    expect(document.ayniSatirMi(first, second)).toBe(same);
  });

  const red = { renk_kodu: 'K', tmp_barkod: '1' };
  // The last number is how many lines two additions make. Price, unit, unit size and currency part
  // them. A barcode alone does not, but with another barcode the same colour code gets a second
  // line.
  test.each([
    ['the same again', {}, {}, 1],
    ['another price', {}, { tmp_girilen_fiyat: 99 }, 2],
    ['another unit', {}, { tmp_birim_pntr: 2 }, 2],
    ['a unit that has another size now', { tmp_katsayi: 12 }, { tmp_katsayi: 6 }, 2],
    ['another currency', {}, { doviz_cinsi: 2, doviz_kuru: 35 }, 2],
    ['another barcode of the same thing', {}, { tmp_barkod: '2' }, 1],
    ['another colour', red, { ...red, tmp_barkod: '2' }, 2],
    ['the same colour', red, red, 1],
  ])('%s', async (_name, first, second, lines) => {
    const document = open();
    await document.satirEkle(stock(first), 1);
    // The quantity comes as a text and must be added as a number: 1 and '2' make 3, not 12.
    // stok_sayac counts the additions, not the pieces.
    await document.satirEkle(stock(second), '2');
    expect(document.stok_listesi).toHaveLength(lines);
    if (lines === 1) expect(document.stok_listesi[0]).toMatchObject({ miktar: 3, stok_sayac: 2 });
  });

  test('a late answer about a line that was removed changes nothing', async () => {
    const document = open();
    const gone = await document.satirEkle(stock(), 1);
    const kept = await document.satirEkle(stock({ stok_kodu: 'S2' }), 1);
    const removed = vi.fn();
    document.onSatirSil.subscribe(removed);
    // Once the first line is gone, the kept one moves up to its place. Calls that still hold the
    // removed line must find nothing, or they would change the kept one.
    document.satirSil(gone);
    document.satirFiyatDegistir(gone, 5);
    document.satirSil(gone);
    await document.satirMiktarDegistir(gone, 5);
    // The second removal is not announced again, and subscribers see the list without the line.
    expect(removed).toHaveBeenCalledExactlyOnceWith({ stok: gone, stok_listesi: [kept] });
    expect(kept).toMatchObject({ fiyat: 100, miktar: 1 });
  });

  test('a changed quantity is rounded on its digits and told before the totals', async () => {
    const document = open();
    const line = await document.satirEkle(stock(), 1);
    // Both subscribers write into one list, so it also proves the order: first the quantity, then
    // the totals.
    const heard: unknown[] = [];
    document.onSatirMiktarDegistir.subscribe(({ eski_miktar, yeni_miktar }) =>
      heard.push([eski_miktar, yeni_miktar]),
    );
    document.onDipToplamChanged.subscribe(({ dip_toplam }) => heard.push(dip_toplam.ara_toplam));
    await document.satirMiktarDegistir(line, 1.005);
    // 1.005 becomes 1.01 as its decimal digits say; the binary value lies just below the half and
    // would give 1.
    expect(heard).toEqual([[1, 1.01], expect.closeTo(101, 8)]);
  });

  test('a rate that is taken away leaves no amount behind', async () => {
    const document = open();
    const line = await document.satirEkle(stock({ tmp_iskonto1: 10, tmp_iskonto5: 10 }), 1);
    // Sets the first three rates and leaves the fifth alone: 20 percent of 100 takes 20, then 10
    // percent of 80 takes 8.
    document.satirIskontoUygula(line, 0, 20, 0);
    expect(line).toMatchObject({ iskonto1: 0, iskonto2: 20, iskonto5: 8 });
    // Rates that are not named here are cleared, so 50 percent of 100 is what remains. The
    // subtotal discount of -5 counts as none and also removes the 10 set before it; hence 50 in
    // the end.
    document.satirIskontoAlanlariUygula(line, { iskonto_oran1: 50 });
    document.araToplamIskontoUygula(10);
    document.araToplamIskontoUygula(-5);
    expect(document.dip_toplam.iskonto).toBe(50);
  });
});

test.each([
  [2, 20, 0.345, 6.9],
  [0, 3, 0.4, 1.2],
])('with %i decimals %i packs keep their grams', async (ondalik_basamak_miktar, packs, kg, sum) => {
  setUpUser({ ondalik_basamak_miktar });
  const document = open();
  for (let n = 0; n < packs; n++) await document.satirEkle(stock(), kg);
  const [line] = document.stok_listesi as [StokItem];
  expect(line.miktar).toBe(sum);
  expect(document.stokListeMiktarGetir('S1')).toBe(sum);
  await document.satirMiktarDegistir(line, sum + 1);
  expect(line.miktar).toBe(sum + 1);
});

describe('orders', () => {
  // Lines as pairs of quantity taken and quantity ordered, each with an order id of its own so
  // that none counts as the same line as another.
  const ordered = (...lines: [miktar: number, sip_miktar: number][]) =>
    lines.map(([miktar, sip_miktar], n) => ({
      ...open()._dbToStok(stock()),
      miktar,
      sip_miktar,
      sip_id: n + 1,
    }));
  const quantities = ({ stok_listesi }: BaseDocument) => stok_listesi.map(({ miktar }) => miktar);

  // A quantity first fills the line that was asked, then the next: 7 on orders of 5 and 3 gives 5
  // and 2. With 10, both are filled and the 2 left over go back to the first. Taking away 6
  // touches the first line alone. In the last case 2.3 - 2.1 is slightly less than 0.2 in binary;
  // the speck that remains must not reach the next line.
  test.each([
    [
      'fills the next line too',
      [
        [0, 5],
        [0, 3],
      ],
      7,
      [5, 2],
    ],
    [
      'puts what is too much on the line that was asked',
      [
        [0, 5],
        [0, 3],
      ],
      10,
      [7, 3],
    ],
    [
      'takes away',
      [
        [7, 5],
        [3, 3],
      ],
      -6,
      [1, 3],
    ],
    [
      'keeps the grams',
      [
        [0, 1],
        [0, 2],
      ],
      2.345,
      [1, 1.345],
    ],
    ['keeps the grams of what is too much', [[0, 0.125]], 1, [1]],
    [
      'closes an order of 2.3 to the last 0.2',
      [
        [2.1, 2.3],
        [0, 1],
      ],
      0.2,
      [2.3, 0],
    ],
  ] as const)('%s', async (_name, lines, miktar, expected) => {
    const document = open({ stok_listesi: ordered(...(lines as unknown as [number, number][])) });
    await document.sipMiktarKarsila(document.stok_listesi[0] as StokItem, miktar);
    expect(quantities(document)).toEqual(expected);
  });

  test.each([
    [undefined, 24, true, ''],
    [undefined, 25, false, 'Siparişten fazla stok eklenemez!'],
    ['Yüklü Miktardan fazla!', 25, false, 'Yüklü Miktardan fazla!'],
  ])('own text %s, 24 open, %i more', async (aboveOrderText, more, status, message) => {
    // 3 of 5 boxes are taken, and a box holds 12, so 24 base units are open: 24 more pass, 25 do
    // not.
    const [line] = ordered([3, 5]) as [StokItem];
    line.birim_katsayi = 12;
    const document = open(
      { stok_listesi: [line] },
      { siparismiktar_kontrol_tip: 1 },
      { aboveOrderText },
    );
    const check = { depodaki_miktar: 0, eklenecek_ana_birim_miktar: more };
    // With a single order line it makes no difference whether one order or all of them are asked.
    for (const is_butun_siparisler of [true, false]) {
      expect(
        await document.stokDurumKontrol({ satir: line, is_butun_siparisler, ...check }),
      ).toEqual({ status, message });
    }
  });
});

describe('stock check', () => {
  /** What the warehouse holds now counts, not what is known from before. */
  const ask = (document: BaseDocument, miktar: number, eklenecek: number) => {
    figures.mockResolvedValue({ miktar, rezerve_miktar: 0 });
    return document.stokDurumKontrol({
      stok: stock(),
      depodaki_miktar: 5000,
      eklenecek_ana_birim_miktar: eklenecek,
      is_butun_siparisler: false,
    });
  };

  // Rule 2 refuses, rule 1 warns but lets the line pass, rule 0 says nothing. The 8 in the
  // document count against the 10 there, so 2 more still fit and 3 do not.
  test.each([
    [2, 2, true, ''],
    [2, 3, false, 'Satış Miktarı Eldeki Miktardan Fazla Olamaz!'],
    [1, 3, true, 'Satış Miktarı Eldeki Miktardan Fazla!'],
    [0, 3, true, ''],
  ] as const)('rule %i, 10 there, 8 taken, %i more', async (rule, more, status, message) => {
    const document = open({}, { depo_miktar_kontrol_tip: rule });
    await document.satirEkle(stock(), 8);
    expect(await ask(document, 10, more)).toEqual({ status, message });
    // Stored, it has left 2 in the warehouse. It may still take just those.
    expect(await ask(reopen(document), 2, more)).toEqual({ status, message });
  });

  test('whoever takes less is not refused for what is too much already', async () => {
    const document = open({}, { depo_miktar_kontrol_tip: 2 });
    // The document already holds 12 where 10 are there. A check that looked at the sum alone would
    // also block the way back down.
    await document.satirEkle(stock(), 12);
    expect(await ask(document, 10, -1)).toEqual({ status: true, message: '' });
  });

  test('what comes in is not measured by what is there', async () => {
    // A return brings goods in, so 3 more pass with nothing in the warehouse, even under the
    // strict rule.
    const document = open({ normal_iade: 1 }, { depo_miktar_kontrol_tip: 2 });
    expect(await ask(document, 0, 3)).toEqual({ status: true, message: '' });
  });

  test('a stock closed in the warehouse is refused once, by what the kind does with it', async () => {
    const closed = sources({
      depo_durum_kontrol_et: async () => ({ satisdursun: 1, sipdursun: 0, malkabuldursun: 0 }),
    });
    const sale = new BaseDocument(header(), rules(), {}, closed);
    expect(await ask(sale, 9, 1)).toMatchObject({ status: false });
    // Adding does not ask by itself. Once the stock is in the document, the closed mark no longer
    // stops further pieces.
    await sale.satirEkle(stock(), 1);
    expect(await ask(sale, 9, 1)).toMatchObject({ status: true });
    // The same stock, closed for sales alone: a kind of document that heeds sipdursun is not held
    // up by it.
    const quotation = new BaseDocument(header(), rules({ stoppedBy: 'sipdursun' }), {}, closed);
    expect(await ask(quotation, 9, 1)).toMatchObject({ status: true });
  });

  // Truthiness does not decide here: the text 'true' bars the stock, while the numbers 1 and 0
  // both let it in.
  test.each([
    ['true', false],
    [1, true],
    [0, true],
  ])('with stok_aktif %j a stock may be added: %j', async (stok_aktif, status) => {
    const row = { satisdursun: 0, sipdursun: 0, malkabuldursun: 0, stok_aktif };
    const marked = sources({ depo_durum_kontrol_et: async () => row });
    const sale = new BaseDocument(header(), rules(), {}, marked);
    expect(await ask(sale, 9, 1)).toMatchObject({ status });
  });

  /** One that was interrupted with 4 and 3 pieces, where 5 are left by now. */
  async function interrupted(tip: 0 | 1 | 2, more: Partial<DocumentRules> = {}, there = 5) {
    const now = sources({
      stok_miktari_getir: async () => ({ miktar: there, rezerve: 0 }) as never,
    });
    const options = { depo_miktar_kontrol_tip: tip, aynikodlu_stok_kontrol_tip: 1 } as const;
    // `more` is spread last, so the options of an unloading replace those built from `tip`; a
    // stock rule given there would have no effect.
    const document = new BaseDocument(header(), rules({ options, ...more }), {}, now);
    for (const miktar of [4, 3]) await document.satirEkle(stock(), miktar);
    return document;
  }

  const UNLOADING = { options: { aynikodlu_stok_kontrol_tip: 1 }, isUnloading: true } as const;
  const ALL = { ...UNLOADING, locksQuantities: true };
  // Where the quantity has to follow the stock, the last line gives way: 4 and 3 against 5 become
  // 4 and 1. With locked quantities it also goes up, to 4 and 5 when 9 are there. The sale under
  // rule 1 is told 7 > 5 and keeps its lines.
  test.each<[string, Parameters<typeof interrupted>, string, number[]]>([
    ['a sale that may not exceed the stock', [2], '7 → 5', [4, 1]],
    ['an unloading that was counted', [0, UNLOADING], '', [4, 3]],
    ['an unloading of all that there is', [0, ALL, 9], '7 → 9', [4, 5]],
    ['an unloading of all that is left', [0, ALL], '7 → 5', [4, 1]],
    ['a sale that is only warned', [1], '7 > 5', [4, 3]],
    ['a sale that may', [0], '', [4, 3]],
  ])('%s goes on with what is there by now', async (_, given, told, left) => {
    const document = await interrupted(...given);
    // Keeps the part behind the first colon; an empty message has none and compares as an empty
    // text.
    expect((await document.checkStockAgain()).split(': ')[1] ?? '').toBe(told);
    expect(document.stok_listesi.map(({ miktar }) => miktar)).toEqual(left);
  });

  test('boxes go on whole, and what was stored has left the warehouse already', async () => {
    const document = await interrupted(2, {}, 20);
    for (const line of document.stok_listesi) line.birim_katsayi = 12;
    // 7 boxes of 12 are 84 pieces. Of the 20 there, one whole box can be served, and the line that
    // falls to nothing is removed.
    expect(await document.checkStockAgain()).toContain('84 → 12');
    expect(document.stok_listesi.map(({ miktar }) => miktar)).toEqual([1]);

    const { evrak, options } = await interrupted(2);
    // The stored 7 pieces have already been taken out of this figure. They may stay although the
    // stock is below zero, but the 2 added later find no cover, so 9 goes back to 7.
    const gone = sources({ stok_miktari_getir: async () => ({ miktar: -6, rezerve: 0 }) as never });
    const edited = new BaseDocument(evrak, rules({ options }), { isStored: true }, gone);
    expect(await edited.checkStockAgain()).toBe('');
    await edited.satirEkle(stock(), 2);
    expect(await edited.checkStockAgain()).toContain('9 → 7');
  });

  test('a vehicle is unloaded by one scan of each stock', async () => {
    const document = open({}, {}, { isUnloading: true });
    expect(await ask(document, 9, 1)).toMatchObject({ status: true });
    await document.satirEkle(stock(), 1);
    // Refused even though 9 are there, because the stock is already in the document.
    expect(await ask(document, 9, 1)).toMatchObject({ status: false });
  });
});

describe('stock and balance', () => {
  beforeAll(openMemoryStore);
  // Statements for the step from one state to another. Without `before` the document is new,
  // without `after` it is deleted.
  const moves = (before?: BaseDocument, after?: BaseDocument) =>
    getirBakiyeGuncellemeBatch(before?.effects(), after?.effects());

  // The last two numbers are the signs by which stock and balance move. A dispatch note moves
  // goods but no money, a quotation neither. A header without normal_iade counts as a plain sale.
  test.each<[string, Partial<EvrakGirdisi>, Partial<DocumentRules>, number, number]>([
    ['sale', {}, {}, -1, 1],
    ['sale, taken back', { normal_iade: '1' }, {}, 1, -1],
    ['dispatch note', { evrak_turu: '1' }, {}, -1, 0],
    [
      'planned sale',
      { normal_iade: 1 },
      { stock: { normal: -1, iade: -1 }, balance: { normal: 1, iade: 1 } },
      -1,
      1,
    ],
    ['receipt', {}, { stock: IN_RETURNS_OUT, balance: OUT_RETURNS_IN }, 1, -1],
    [
      'transfer',
      { depoid_kaynak: '5', depoid_hedef: 6 } as Partial<EvrakGirdisi>,
      { stock: BETWEEN_WAREHOUSES, balance: undefined },
      -1,
      0,
    ],
    ['quotation', {}, { stock: undefined, balance: undefined }, 0, 0],
    ['a header that does not say whether it is a return', { normal_iade: undefined }, {}, -1, 1],
  ])('%s', async (name, given, particular, stockSign, balanceSign) => {
    // The cases share one database, so each clears what the one before has left.
    await db.run('DELETE FROM STOK_MIKTAR');
    await db.run('DELETE FROM CARI_HESAPLAR');
    await db.run(`INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar) VALUES ('S1', '5', 100.1)`);
    await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu, bakiye) VALUES (1, 'C1', 1000)`);
    const figures = async () => {
      const rows = await db.rows<{ depo_kodu: string; miktar: number }>(
        'SELECT * FROM STOK_MIKTAR',
      );
      const cari = await db.row<{ bakiye: number }>('SELECT bakiye FROM CARI_HESAPLAR');
      // A warehouse without a row counts as 0. Number 6 has none at the start, so a transfer has
      // to create it.
      const at = (depo: string) => rows.find((row) => row.depo_kodu === depo)?.miktar ?? 0;
      return [at('5'), at('6'), cari?.bakiye];
    };
    // Measured from the starting figures, not from the step before: a save has to replace the
    // effect of the previous one and not add to it.
    const figuresAfter = (pieces: number, total: number) => [
      Number((100.1 + stockSign * pieces).toFixed(4)),
      name === 'transfer' ? pieces : 0,
      1000 + balanceSign * total,
    ];

    // Sold by the dozen: 3, then 4 of them, then none, then deleted with 2.
    const first = open(given, {}, particular);
    const line = await first.satirEkle(stock({ tmp_katsayi: 12 }), 3);
    await db.batch(moves(undefined, first));
    // 3 units of 12 move 36 pieces; the money is 3 * 118 = 354.
    expect(await figures()).toEqual(figuresAfter(36, 354));

    const second = reopen(first);
    // Opening a stored document and changing nothing must write nothing.
    expect(moves(first, second)).toEqual([]);
    await second.satirMiktarDegistir(second.stok_listesi[0] as StokItem, 4.5);
    await db.batch(moves(first, second));
    // 4.5 units of 12 are 54 pieces and 4.5 * 118 = 531. Just the difference of 18 pieces and 177
    // is booked.
    expect(await figures()).toEqual(figuresAfter(54, 531));

    const third = reopen(second);
    third.satirSil(third.stok_listesi[0] as StokItem);
    // The same stock returns with a unit of 0.1, so pieces have to be reckoned from each line's
    // own unit size.
    await third.satirEkle(stock({ stok_kodu: line.stok_kodu, tmp_katsayi: 0.1 }), 1);
    await db.batch(moves(second, third));
    expect(await figures()).toEqual(figuresAfter(0.1, 118));

    await db.batch(moves(reopen(third), undefined));
    // Deleting takes back precisely what was booked: 100.1 in the warehouse and a balance of 1000,
    // as at the start.
    expect(await figures()).toEqual(figuresAfter(0, 0));
  });
});

describe('finishing', () => {
  test('stamps the time', async () => {
    // Months count from 0, so this is 1 May. The stamps carry no leading zeros, and evrak_saat
    // begins with a blank.
    vi.useFakeTimers({ now: new Date(2024, 4, 1, 9, 5, 3) });
    const document = open();
    await document.satirEkle(stock(), 1);
    await document.finish();
    // Given back before the assertions, so a failing one does not leave the clock stopped for the
    // tests that follow.
    vi.useRealTimers();
    expect(document.evrak).toMatchObject({
      evrak_saat: ' 9:5:3',
      evrak_tarihi: '2024-05-01 9:5:3',
      belge_tarihi: '2024-05-01 9:5:3',
    });
  });

  const free = stock({ tmp_girilen_fiyat: 0 });
  // Quantity and price have separate exemptions: mayBeEmpty lets a document without quantity
  // through. A price of 0 passes by the user's option or where the kind of document does not check
  // it.
  test.each([
    ['no quantity', {}, {}, stock(), 0, false],
    ['a delivery without quantity', { mayBeEmpty: true }, {}, stock(), 0, true],
    ['a price of 0', {}, {}, free, 1, false],
    ['a price of 0 that is allowed', {}, { sifir_fiyat_girebilir: true }, free, 1, true],
    ['a quotation with a price of 0', { checksZeroPrices: false }, {}, free, 1, true],
  ])('%s', async (_name, particular, options, stok, miktar, status) => {
    const document = open({}, options, particular);
    await document.satirEkle(stok, miktar);
    expect((await document.finish()).status).toBe(status);
    // A refused document must not be stamped, so the time is there exactly when finishing
    // succeeded.
    expect(document.evrak.evrak_saat === undefined).toBe(!status);
  });
});
