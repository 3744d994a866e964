/*
 * Fills a memory store with the master data of one made-up company by sending rows through the
 * same two database jobs, readPage and storePage, that handle a downloaded page. The user's
 * settings are laid over first, since rowsFor is given that user for each set. Fixed articles,
 * units and lists come from the prices module, while the drawn prices come from a PriceBook, which
 * is handed back so that a caller can compare against exactly what was stored.
 */
import { rowsFor } from '../../peers/backOffice/guids';
import type { System } from '../../peers/backOffice/testOffice';
import { ENTEGRASYON_TIP } from '../../src/domain/enums';
import { glbPelmorUser, layOver } from '../../src/domain/user';
import { db } from '../../src/store/databases';
import { DB_TABLES } from '../../src/store/import/dataSets';
import { openMemoryStore } from '../../src/store/memoryStore';
import { loadCachedData } from '../../src/store/referenceCache';
import type { MasterTable } from '../../src/store/schema/masterSchema';
import { fillsTwins, tablo_adi_getir } from '../../src/store/tables';
import { ARTICLES, CRATE, LISTS, MAIN, OWN, PriceBook, RATES, UNITS } from './prices';
import type { Walker } from './walk';

/**
 * Ties the articles to the one entry in tevkifat_bilgileri, so both must use the same id.
 */
const WITHHOLDING = 3;
const VAT_IDS = { 0: 1, 1: 2, 8: 3, 20: 5 } as const;

async function store(
  set: keyof typeof DB_TABLES & MasterTable,
  rows: readonly object[],
): Promise<void> {
  // A row's own id wins because it is spread last; the others are numbered from 1 in list order.
  const numbered = rows.map((row, n) => ({ id: n + 1, ...row }));
  const data = rowsFor(glbPelmorUser, set, numbered);
  const veri_tipi = DB_TABLES[set];
  // The rows are encoded twice: d holds a string of JSON, not an object.
  const reply = new TextEncoder().encode(
    JSON.stringify({ d: JSON.stringify({ status: 1, data }) }),
  );
  // The id that readPage answers with names the page for storePage, so the two jobs must run in
  // this order.
  const { id } = await db.job('readPage', { reply: reply.buffer, veri_tipi });
  const job = {
    id,
    veri_tipi,
    table: tablo_adi_getir(veri_tipi),
    page: 0,
    last: true,
    twins: fillsTwins(),
  };
  await db.job('storePage', { ...job, statements: [] });
}

/** Downloads the master data of a company with prices drawn at random, and answers with these. */
export async function openCompany(walker: Walker, system: System): Promise<PriceBook> {
  await openMemoryStore();
  // Only the first withheld share found is used, so every withheld article gets this rate.
  const withheld = ARTICLES.find((article) => article.withheld)?.withheld;
  layOver({
    entegrasyon_tipi: ENTEGRASYON_TIP[system],
    tevkifat_bilgileri: JSON.stringify([{ id: WITHHOLDING, kod: '601', tevkifat_oran: withheld }]),
  });
  // Order matters: the third unit gets id 3 in STOK_BIRIMLERI, and its barcode below names birim
  // 3.
  const units = [...UNITS, CRATE];
  await store('DOVIZ', [
    { kur_no: 1, sembol: 'TL', carpan: 1, ana_doviz: 1 },
    { kur_no: 2, sembol: 'USD', carpan: RATES[2] },
  ]);
  await store('DEPOLAR', [
    { depo_kodu: MAIN, depo_adi: 'Merkez', tipi: 0 },
    { depo_kodu: OWN, depo_adi: 'Araç', tipi: 4 },
  ]);
  await store(
    'FIYAT_TANIMLARI',
    LISTS.map((id) => ({
      id,
      sira: id,
      default_fiyat: id === LISTS[0],
      fiyat_tanim_eslestirme: id === LISTS[0] ? null : 0,
    })),
  );
  await store(
    'STOK_BIRIMLERI',
    units.map(({ spelled }) => ({ birim_adi: spelled })),
  );
  await store(
    'STOKLAR',
    [...ARTICLES, CRATE.article].map((article) => {
      // Units are matched by object identity, and a third unit of an article would be dropped.
      const [first, second] = units.filter((unit) => unit.article === article);
      const { code, vat } = article;
      // A second unit is stored with its size negated, so 12 becomes -12; without one the name is
      // empty and the factor 0.
      return {
        stok_kodu: code,
        stok_adi: code,
        stok_cins_id: code === CRATE.article.code ? -5 : 0,
        doviz_kur_no: 1,
        toptan_kdv: VAT_IDS[vat],
        perakende_kdv: VAT_IDS[vat],
        tevkifat: article.withheld ? WITHHOLDING : 0,
        birim1_adi: first?.name,
        birim1_katsayi: first?.size,
        birim2_adi: second?.name ?? '',
        birim2_katsayi: second ? -second.size : 0,
      };
    }),
  );
  await store('BARKOD_TANIMLARI', [
    ...units.map(({ article, barcode }, n) => ({
      bar_kodu: barcode,
      stok_kodu: article.code,
      birim: n + 1,
    })),
    // Each is on another item too, which this user has no card of.
    ...units.map(({ barcode }) => ({ bar_kodu: barcode, stok_kodu: 'GONE', birim: 1 })),
  ]);
  await store(
    'STOK_DEPOZITO',
    ARTICLES.filter(({ isCrated }) => isCrated).map(({ code }) => ({
      ana_stok_kodu: code,
      depozito_barkod: Number(CRATE.barcode),
      ana_depozito: 1,
    })),
  );
  const book = new PriceBook(walker);
  await store('STOK_SATIS_FIYAT_LISTELERI', book.lists);
  await store(
    'SATIS_SARTLARI',
    book.conditions.map((row) => ({ ...row, cari_kodu: 'C1' })),
  );
  await store('CARI_HESAPLAR', [{ cari_kodu: 'C1', cari_adi: 'Bakkal', doviz_id: 1, bakiye: 0 }]);
  await db.run(
    `INSERT INTO KULLANICI_DEPO (kullanici_adi, depo_kodu, tip) VALUES ('rep', ${OWN}, 0)`,
  );
  await db.run(
    `INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no, adres) VALUES (1, 'C1', 1, 'Çarşı')`,
  );
  // Comes last, so that the cache is loaded after all rows are in place.
  await loadCachedData();
  return book;
}
