/*
 * Runs the stock search, the barcode scan, the customer list and the priced stock list against an
 * in-memory store. A small catalogue is written anew before each test, so a test may change rows
 * freely. The user's integration type and the cached reference data live in shared modules, so the
 * setup sets them again as well. Most checks reduce the results to codes or code and price pairs
 * and compare them in order, so they test the sorting along with the filter.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { ARAMA_SEKLI, ENTEGRASYON_TIP } from '../../domain/enums';
import { glbPelmorUser } from '../../domain/user';
import { cari_listele } from '../customers/customerSearch';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { type PricedStockRequest, stok_fiyat_getir } from '../prices/stockPrice';
import { loadCachedData } from '../referenceCache';
import { rebuildSearchIndex, reindex } from '../search/searchIndex';
import { barkoddan_stok_getir, stoklari_listele, WarehouseMissing } from './stockSearch';

const fill = (...statements: string[]) => db.batch(statements.map((sql) => ({ sql })));
const { ICEREN, BASLAYAN } = ARAMA_SEKLI;

/** Code, name, main group, sub-group, barcode */
const stocks = [
  ['K1', 'KIRMIZI KALEM', 'A', 'X', '8690001'],
  ['K2', 'Kırmızı Elma', 'A', 'Y', '8690002'],
  ['K3', 'Dolma Kalem kırmızı', 'B', 'X', '7000869'],
  ['ŞK_10', 'Hâlis Çay %50', 'B', 'Y', '2712345'],
  ['ŞK10', 'Elma', 'A', 'X', 'ab-1'],
  ['Z', 'Ege Zeytin', 'A', 'X', '9'],
] as const;

/**
 * Every value is quoted, numbers too, and nothing is escaped, so a fixture value must not contain
 * an apostrophe.
 */
const text = (values: readonly (string | number)[]) =>
  values.map((value) => `'${value}'`).join(', ');
/**
 * The suffix goes onto both table names, which lets one catalogue fill either the plain tables or
 * their twins. Every barcode gets unit 1, colour 2 and size 3.
 */
const stockRows = (twin = '') =>
  stocks.flatMap(([kod, ad, ana, alt, barkod], i) => [
    `INSERT INTO STOKLAR${twin} (id, stok_kodu, stok_adi, stok_ana_grup_kodu, stok_alt_grup_kodu, doviz_kur_no)
     VALUES (${text([i + 1, kod, ad, ana, alt, 1])})`,
    `INSERT INTO BARKOD_TANIMLARI${twin} (id, bar_kodu, stok_kodu, birim, renk, beden)
     VALUES (${text([i + 1, barkod, kod, 1, 2, 3])})`,
  ]);

// The order matters: the store must be open before it is filled, and the cache is loaded last
// because a scan takes the weighed prefixes 27, 28 and 29 from it, not from the table.
beforeEach(async () => {
  await openMemoryStore();
  glbPelmorUser.entegrasyon_tipi = ENTEGRASYON_TIP.KX4;
  // Some rows are there to be left out: K2 has a quantity of 0, and Z lies in warehouse 77, which
  // DEPOLAR does not know.
  await fill(
    `INSERT INTO DEPOLAR (id, depo_kodu, tipi) VALUES (1, '1', 0), (2, '4', 4)`,
    `INSERT INTO DOVIZ (id, kur_no, sembol, carpan, ana_doviz) VALUES (1, 1, 'TL', 1, 1)`,
    `INSERT INTO FIYAT_TANIMLARI (id, default_fiyat) VALUES (1, 'true'), (3, 'false')`,
    `INSERT INTO STOK_BIRIMLERI (id, birim_adi) VALUES (1, 'ADET')`,
    `INSERT INTO terazi_barkod (id, baslangic_degeri, barkod_tip) VALUES (1, '27', 19), (2, '28', 20), (3, '29', 31)`,
    `INSERT INTO stok_miktar (stokkodu, depo_kodu, miktar) VALUES ('K1', '4', 5), ('K2', '4', 0), ('K3', '1', 7), ('Z', '77', 3)`,
    `INSERT INTO CARI_STOK_TEMIN (stok_kodu, cari_kodu, temin_tip) VALUES ('K2', 'C', 2), ('K3', 'C', 0), ('Z', 'C', 1)`,
    ...stockRows(),
  );
  await loadCachedData();
});

test('labels are printed for items without a known currency too; others list only what can be priced', async () => {
  // No DOVIZ row has the number 9, so Z has lost its currency and passes only when the request
  // lets such cards through.
  await db.run(`UPDATE STOKLAR SET doviz_kur_no = 9 WHERE stok_kodu = 'Z'`);
  const listed = async (dovizi_olmayanlar_da_gelsin: boolean) =>
    (await codes({ dovizi_olmayanlar_da_gelsin })).includes('Z');
  expect([await listed(true), await listed(false)]).toEqual([true, false]);
});

const codes = async (request: Parameters<typeof stoklari_listele>[0]) =>
  (await stoklari_listele(request)).map((row) => row.stok_kodu);

// Both rounds share one table of cases: the index may speed a search up, but must not change what
// it finds or in which order.
describe.each(['with its index', 'without an index'])('search %s', (state) => {
  beforeEach(async () => {
    if (state === 'with its index') await rebuildSearchIndex();
  });

  // In typed text % stands for any run of characters and _ for exactly one, so 'k__' finds ŞK10
  // but not K1, and '%50' matches in the middle of a name even when searching from the start.
  // GLOB's own signs, as in '[*?', are plain characters. A whole match comes first: '9' puts Z,
  // whose barcode is just 9, before the barcodes that merely contain it.
  test.each([
    ['kirmizi', 1, ICEREN, ['K3', 'K2', 'K1']],
    ['KIRMIZI', 1, BASLAYAN, ['K2', 'K1']],
    ['ELMA', 1, ICEREN, ['ŞK10', 'K2']],
    ['halis cay', 1, ICEREN, ['ŞK_10']],
    ['k%kalem', 1, ICEREN, ['K1']],
    ['%50', 1, BASLAYAN, ['ŞK_10']],
    ['k__', 0, ICEREN, ['ŞK10', 'ŞK_10']],
    ['şk_10', 0, BASLAYAN, ['ŞK_10']],
    ['8_90%2', 2, BASLAYAN, ['K2']],
    ['a_-%', 2, ICEREN, ['ŞK10']],
    ['k', 0, BASLAYAN, ['K3', 'K2', 'K1']],
    ['z', 0, ICEREN, ['Z']],
    ['[*?', 0, ICEREN, []],
    ['869', 2, ICEREN, ['K3', 'K2', 'K1']],
    ['869', 2, BASLAYAN, ['K2', 'K1']],
    ['AB-1', 2, BASLAYAN, ['ŞK10']],
    ['9', 2, ICEREN, ['Z', 'K3', 'K2', 'K1']],
  ] as const)('%s in field %i, as %i', async (arama_text, target, arama_sekli, found) => {
    const request = { arama_text, arama_filtre_tipi: target, arama_sekli };
    expect(await codes(request)).toEqual(found);
  });

  // The first 8 of 30 customers are locked, which leaves 22: a page of 20 and one of 2. Were they
  // removed after paging, the first page would hold only 12.
  test('customers by code or name, without the locked ones, in full pages', async () => {
    const names = Array.from({ length: 30 }, (_, i) => `Çağlar ${String(i).padStart(2, '0')}`);
    await db.batch(
      names.map((name, i) => ({
        sql: `INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi, cari_cari_kilitli_flg)
              VALUES (${i + 1}, '120.${i}', '${name}', '${i < 8}')`,
      })),
    );
    // The setup's index was built before these customers were added, so their codes are handed
    // over for indexing here.
    await reindex(db, 'CARI_HESAPLAR', ...names.map((_, i) => `120.${i}`));
    const page = async (pageIndex: number) =>
      (await cari_listele({ arama_text: 'cag', pageIndex })).map((row) => row.cari_adi);
    expect(await page(0)).toEqual(names.slice(8, 28));
    expect(await page(1)).toEqual(names.slice(28));
    for (const arama_text of ['120.9', '1%0.9', '12_.9']) {
      expect(await cari_listele({ arama_text })).toMatchObject([{ cari_id: 10 }]);
    }
  });
});

test('names stand in the order of the Turkish alphabet, whatever their case', async () => {
  const names = ['Cihan', 'COŞKUN', 'Çağ', 'ırmak', 'IŞIK', 'İnci', 'Jale', 'oya', 'Özen', 'Zafer'];
  // Multiplying by 7 modulo 10 scatters the codes (0, 7, 4, 1 and so on), so sorting by code can't
  // pass for sorting by name.
  await fill(
    ...names.map(
      (name, i) => `INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi, cari_cari_kilitli_flg)
                    VALUES (${i + 1}, '${(i * 7) % 10}', '${name}', 'false')`,
    ),
  );
  expect((await cari_listele({})).map((row) => row.cari_adi)).toEqual(names);
});

test('pages through more matches than are sorted at once, the whole match first', async () => {
  // 2900 numbered cards and the plain 'vida' make 2901 matches, exactly 967 pages of 3. Pages
  // count from 0, so page 967 is the first empty one.
  await fill(
    `WITH RECURSIVE n(i) AS (SELECT 100 UNION ALL SELECT i + 1 FROM n WHERE i < 2999)
     INSERT INTO STOKLAR (id, stok_kodu, stok_adi, doviz_kur_no) SELECT i, i, 'Vida ' || i, 1 FROM n`,
    `INSERT INTO STOKLAR (id, stok_kodu, stok_adi, doviz_kur_no) VALUES (3000, 'V', 'vida', 1)`,
  );
  await rebuildSearchIndex();
  const page = (pageIndex: number) =>
    codes({ arama_text: 'VİDA', arama_filtre_tipi: 1, pageIndex, pageSize: 3 });
  // Names sort as text, which puts 'Vida 1000' directly after 'Vida 100' and before 'Vida 101'.
  expect(await page(0)).toEqual(['V', '100', '1000']);
  expect(await page(1)).toEqual(['1001', '1002', '1003']);
  expect(await page(967)).toEqual([]);
});

test('stocks by group, quantity, supply and weight', async () => {
  // The weight is on the third unit alone: one weighed unit of the four is enough.
  await fill(`UPDATE STOKLAR SET birim3_agirlik = 2 WHERE stok_kodu = 'K2'`);
  expect(await codes({ alt_grup_kodu: 'Y' })).toEqual(['ŞK_10', 'K2']);
  expect(await codes({ ana_grup_kodu: 'B', alt_grup_kodu: 'Y' })).toEqual(['ŞK_10']);
  expect(await codes({ depo_kodu: 4, miktari_olanlar_listelensin: true })).toEqual(['K1']);
  // A warehouse that is not there any more.
  expect(await codes({ depo_kodu: 77, miktari_olanlar_listelensin: true })).toEqual([]);
  expect(await codes({ agirlik_bilgisi_icerenler_gelsin: true })).toEqual(['K2']);
  // The apostrophe would break the statement if codes were written into the SQL instead of bound.
  expect(await codes({ stok_kodlari: ["'", 'Z'] })).toEqual(['Z']);
  const cariTeminSartlari = { cari_kodu: 'C', temin_tipler: [1, 2] };
  expect(await codes({ cariTeminSartlari })).toEqual(['Z', 'K2']);
  expect(await codes({ cariTeminSartlari, pageSize: 1, pageIndex: 1 })).toEqual(['K2']);

  // An empty list would look like an empty warehouse, so the request without one is refused.
  await expect(codes({ miktari_olanlar_listelensin: true })).rejects.toThrow(WarehouseMissing);
});

test('a scan finds a barcode by equality, with its unit, colour and size', async () => {
  const scan = async (barkod: string) => {
    const result = await barkoddan_stok_getir({ barkod });
    return [result?.stok?.stok_kodu, result?.miktar, result?.is_terazi_barkod, result?.barkod];
  };
  expect(await barkoddan_stok_getir({ barkod: '8690001' })).toMatchObject({
    stok: { stok_kodu: 'K1', birim: 'ADET', renk_id: 2, beden_id: 3, doviz_cinsi: 1 },
  });
  // A scanner may type the letters in either case.
  expect([(await scan('ab-1'))[0], (await scan('AB-1'))[0]]).toEqual(['ŞK10', 'ŞK10']);
  // The percent sign is no wildcard in a scan. The barcode comes back even when no stock has it.
  expect(await scan('869000%')).toEqual([undefined, 1, false, '869000%']);
  // Weighed: code and quantity share the digits as the layout of the prefix says.
  expect(await scan('2712345015004')).toEqual(['ŞK_10', 1.5, true, '2712345']);
  // Prefix 28 takes six digits for the article and reads 0042 as 42 pieces' worth of quantity,
  // while 29 takes eight and reads 25 as 0.025. No stock has either barcode, yet the quantity is
  // still reported.
  expect(await scan('2812345600424')).toEqual([undefined, 42, true, '28123456']);
  expect(await scan('2912345678254')).toEqual([undefined, 0.025, true, '2912345678']);
  // The prefix fits a weighed layout, but no digits are left for a quantity, so it counts as 1 and
  // not as weighed.
  expect(await scan('2712345')).toEqual(['ŞK_10', 1, false, '2712345']);
  const cariTeminSartlari = { cari_kodu: 'C', temin_tipler: [1, 2] };
  // K1 has no supply row for this customer, so the scan finds no stock although the barcode
  // exists.
  expect((await barkoddan_stok_getir({ barkod: '8690001', cariTeminSartlari }))?.stok).toBeNull();
});

test('search and scan read the twins that one integration fills', async () => {
  // The plain tables are emptied, so a query that still read them would find nothing.
  await fill('DELETE FROM STOKLAR', 'DELETE FROM BARKOD_TANIMLARI', ...stockRows('_Guid'));
  // The type has to change before the cache and the index are built again, or both would still
  // reflect the former integration.
  glbPelmorUser.entegrasyon_tipi = ENTEGRASYON_TIP.MIKROV16;
  await loadCachedData();
  await rebuildSearchIndex();
  expect(await codes({ arama_text: '8690002', arama_filtre_tipi: 2 })).toEqual(['K2']);
  expect((await barkoddan_stok_getir({ barkod: '8690002' }))?.stok?.stok_kodu).toBe('K2');
});

describe('priced stocks', () => {
  const request: PricedStockRequest = {
    depo_kodu: '4',
    cari_kodu: 'C',
    fiyat_liste_no: 3,
    datenow: '2024-03-15 10:00:00',
    page_index: 0,
    page_length: 20,
  };
  const prices = async (more: Partial<PricedStockRequest> = {}) =>
    (await stok_fiyat_getir({ ...request, ...more })).map((row) => [row.stok_kodu, row.fiyat]);

  beforeEach(() =>
    fill(
      `INSERT INTO STOK_SATIS_FIYAT_LISTELERI (id, stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat) VALUES
       (1, 'K1', 1, '1', 1, 50), (2, 'K1', 3, '1', 1, 45), (3, 'K2', 1, '4', 1, 30), (4, 'K2', 3, '1', 1, 32),
       (5, 'K3', 3, '1', 1, 0), (6, 'K3', 1, '1', 1, 12), (7, 'Z', 1, '1', 1, 0), (8, 'ŞK10', 1, '1', 7, 5)`,
    ),
  );

  test("the customer's list, then the own warehouse; only what has a price that counts", async () => {
    // K2 shows the precedence: 32 from list 3 in the main warehouse beats 30 from list 1 in its
    // own. A zero price stands here, and ŞK_10 is missing because no list has it. The order is by
    // code, with Ş after Z.
    expect(await prices()).toEqual([
      ['K1', 45],
      ['K2', 32],
      ['K3', 0],
      ['Z', 0],
      // In a currency that nobody knows.
      ['ŞK10', null],
    ]);
    // With no customer list, list 1 decides, and there the own warehouse's 30 is used for K2.
    expect(await prices({ fiyat_liste_no: '' })).toEqual([
      ['K1', 50],
      ['K2', 30],
      ['K3', 12],
      ['Z', 0],
      ['ŞK10', null],
    ]);
    const priced = { fiyati_olanlar_listelensin: true, page_length: 2 };
    expect(await prices(priced)).toEqual([
      ['K1', 45],
      ['K2', 32],
    ]);
    // The currency of the price counts, not that of the card.
    await fill(`UPDATE STOKLAR SET doviz_kur_no = 7 WHERE stok_kodu = 'K3'`);
    // Once a price is required, K3's zero in list 3 no longer counts and its 12 from list 1 steps
    // in. Z has only a zero and drops out, while ŞK10 stays: it has a price, just in an unknown
    // currency.
    expect(await prices({ ...priced, page_index: 1 })).toEqual([
      ['K3', 12],
      ['ŞK10', null],
    ]);
  });

  test('a condition beats every list on its days, the shortest first', async () => {
    await fill(
      `INSERT INTO SATIS_SARTLARI (id, stok_kodu, cari_kodu, depo_kodu, basla_tarih, bitis_tarih, fiyat, doviz_kur_no) VALUES
       (1, 'K1', 'C', '4', '2024-03-01 00:00:00', '2024-03-31 00:00:00', 40, 1),
       (2, 'K1', 'C', '1', '2024-03-15 00:00:00', '2024-03-15 00:00:00', 39, 1),
       (3, 'ŞK10', 'C', '1', '2024-03-15 00:00:00', '2024-03-31 00:00:00', 8, 1)`,
    );
    const only = { stok_kodlari: ['K1', 'ŞK10'] };
    // Two conditions cover K1, and the one-day 39 beats the month-long 40 though it belongs to the
    // other warehouse. It ends at midnight and the request is made at ten, so whole days are
    // compared.
    expect(await prices(only)).toEqual([
      ['K1', 39],
      ['ŞK10', 8],
    ]);
    // The last day still counts, also when the time is written in the other format.
    expect(await prices({ ...only, datenow: '2024-03-31T00:00:00Z' })).toEqual([
      ['K1', 40],
      ['ŞK10', 8],
    ]);
    expect(await prices({ ...only, datenow: '2024-04-01' })).toEqual([
      ['K1', 45],
      ['ŞK10', null],
    ]);
  });

  test('filters by text, group and supply, and shows the barcode that was searched', async () => {
    await fill(
      `INSERT INTO BARKOD_TANIMLARI (id, bar_kodu, stok_kodu, birim) VALUES (20, '55', 'K1', 1)`,
    );
    // The name decides when both texts are given: K2's name has no 'kalem', and requiring both
    // would find nothing.
    expect(await prices({ stok_adi_ara: 'kalem', stok_kodu_ara: 'K2' })).toEqual([
      ['K1', 45],
      ['K3', 0],
    ]);
    expect(await prices({ ana_grup_kodu: 'A', alt_grup_kodu: 'X' })).toEqual([
      ['K1', 45],
      ['Z', 0],
      ['ŞK10', null],
    ]);
    // Unlike in the plain stock list, a sub-group without its main group finds nothing here.
    expect(await prices({ alt_grup_kodu: 'X' })).toEqual([]);
    const cariTeminSartlari = { cari_kodu: 'C', temin_tipler: [0] };
    expect(await prices({ cariTeminSartlari })).toEqual([['K3', 0]]);
    // K1 also has the barcode 8690001, but the row must carry the one that was searched.
    expect(await stok_fiyat_getir({ ...request, stok_barkod_ara: '55' })).toMatchObject([
      { stok_kodu: 'K1', bar_kodu: '55', secili_birim: 'ADET', depodaki_miktar: 5 },
    ]);
  });
});
