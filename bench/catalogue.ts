/*
 * Checks that finding and pricing an item hardly slows down when the store grows from 1,000 items
 * to 100,000. Scans, price checks and a catalogue page run on both stores and are judged by the
 * ratio of their times. Searches run on the large store alone, against a rare word and against a
 * plain query that folds inside SQL. The store functions take no store as argument, so
 * `use(large)` comes before the searches and the query plans. The plans of a barcode scan must
 * show no table read whole; the other plans are just printed.
 */
import { formatYYYYMMDD } from '../src/base/dates';
import { fold } from '../src/base/text';
import { ARAMA_SEKLI, ENTEGRASYON_TIP } from '../src/domain/enums';
import { glbPelmorUser } from '../src/domain/user';
import type { Database, SqlValue } from '../src/platform/database';
import { cari_listele } from '../src/store/customers/customerSearch';
import { satis_fiyati_getir, satis_sarti_fiyati_getir } from '../src/store/prices/prices';
import { stok_fiyat_getir } from '../src/store/prices/stockPrice';
import { foldedSql } from '../src/store/search/searchIndex';
import { alphabetical } from '../src/store/sql';
import { checkedStockOf, fiyat_getir, storedQuantity } from '../src/store/stock/priceCheck';
import { barkoddan_stok_getir, stoklari_listele } from '../src/store/stock/stockSearch';
import type { Figure } from './all.bench.test';
import { compare, openStore, SCANS, type Store, use } from './shared/stores';
import { inTurns, timed } from './shared/timing';

export const name = 'Finding and pricing items';

const SMALL = 1000;
const LARGE = 100_000;
const datenow = formatYYYYMMDD(new Date());

/** The query plans of all that `work` asks the database. */
async function plans({ database }: Store, work: () => Promise<unknown>): Promise<string[]> {
  const asked: [string, readonly SqlValue[]][] = [];
  // The originals are called without their object, so they must not depend on `this`. Queries that
  // `work` sends by another method of the database are not recorded.
  const { rows, row } = database;
  database.rows = (sql, args = []) => {
    asked.push([sql, args]);
    return rows(sql, args);
  };
  database.row = (sql, args = []) => {
    asked.push([sql, args]);
    return row(sql, args);
  };
  await work();
  Object.assign(database, { rows, row });
  const steps: string[] = [];
  for (const [sql, args] of asked) {
    // The saved `rows` is used here with the recorded arguments, so the EXPLAIN statements never
    // land in `asked`.
    const plan = await rows<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`, args);
    steps.push(...plan.map(({ detail }) => detail));
  }
  return steps;
}

/** What a sale asks when a barcode is scanned. */
const scan = async (barkod: string, cari_kodu: string) => {
  const found = await barkoddan_stok_getir({ barkod });
  const stok_kodu = found?.stok?.stok_kodu;
  // A miss ends the benchmark, since a lookup that finds nothing would be timed as a fast one.
  if (!stok_kodu) throw new Error(`Not found: ${barkod}`);
  const query = { stok_kodu, cari_kodu, depo_kodu: '4', sira_no: 1, evrak_doviz_id: 1, datenow };
  // The second query runs when the first gives null or undefined, so a scan costs one price query
  // or two.
  const price = (await satis_sarti_fiyati_getir(query)) ?? (await satis_fiyati_getir(query));
  if (!price) throw new Error(`No price: ${barkod}`);
};

/** What the price checker asks, in a warehouse that has no prices of its own. */
const checkPrice = async (barkod: string) => {
  const stok_kodu = (await checkedStockOf(barkod)).stok?.stok_kodu ?? '';
  await storedQuantity(stok_kodu, '4');
  if ((await fiyat_getir(stok_kodu, '1', '4')).length === 0) throw new Error(`No price: ${barkod}`);
};

const pricedPage = async ({ customer }: Store) => {
  const page = await stok_fiyat_getir({
    depo_kodu: '4',
    cari_kodu: customer,
    fiyat_liste_no: 3,
    datenow,
    fiyati_olanlar_listelensin: true,
    page_index: 0,
    page_length: 20,
  });
  // A page cut short would be cheaper to build and make the ratio look better than it is.
  if (page.length !== 20) throw new Error(`A page of ${page.length}`);
};

const RARE = 'kaşar eski şirinova';
/** By search target: short, common, late in the alphabet, rare, and not there. */
const TEXTS = [
  ['code', ['0', '04', '0402', '050', '040250003', '7x', 'xqjw']],
  ['name', ['a', 'y', 'x', 'ğı', 'sü', 'peynir', 'zeytin', RARE, 'xqjw']],
  ['barcode', ['8', '27', '869', '4626', '8696582646266', '7x', 'xqjw']],
] as const;
const CUSTOMERS = ['a', 'çı', 'market', 'çınaraltı ümit', 'xqjw'];
const MODES = { contains: ARAMA_SEKLI.ICEREN, 'begins with': ARAMA_SEKLI.BASLAYAN } as const;
const ROUNDS = 25;

/** The same page from a query that folds by itself. It follows the name index and stops when full. */
const foldingPage = (database: Database, table: string, columns: string[], pattern: string) =>
  database.rows(
    `SELECT rowid FROM ${table}
     WHERE ${columns.map((column) => `${foldedSql(column)} LIKE ?1`).join(' OR ')}
     ORDER BY ${alphabetical(columns[0] as string)} LIMIT 20`,
    [fold(pattern)],
  );

/**
 * Gives a function that starts nothing until it is called, so `inTurns` can run it among others.
 * `target` is the position of a field in TEXTS: 0 code, 1 name, 2 barcode.
 */
const firstPage = (arama_text: string, target: number, arama_sekli: ARAMA_SEKLI) => () =>
  timed(() =>
    stoklari_listele({
      arama_text,
      arama_filtre_tipi: target as 0 | 1 | 2,
      arama_sekli,
      pageSize: 20,
    }),
  );

async function searchFigures({ database }: Store): Promise<Figure[]> {
  const figures: Figure[] = [];
  const rareWord = firstPage(RARE, 1, ARAMA_SEKLI.ICEREN);
  // The position in TEXTS is passed on as the search's filter type, so moving an entry would
  // search the wrong field.
  for (const [target, [field, texts]] of TEXTS.entries()) {
    for (const [mode, arama_sekli] of Object.entries(MODES)) {
      const pages = texts.map((text) => firstPage(text, target, arama_sekli));
      // The rare word runs in the same rounds as the texts, so a busy machine slows both sides of
      // the ratio.
      const [rare, ...times] = await inTurns(ROUNDS, [rareWord, ...pages]);
      const slowest = Math.max(...times);
      console.log(
        `${field} ${mode}: ${texts.map((it, n) => `${it} ${times[n]?.toFixed(1)}`).join(', ')}`,
      );
      // With the rare word at 4 ms, a slowest text of 7 ms gives 1.75 and passes; 9 ms gives 2.25
      // and fails.
      figures.push({
        figure: `Slowest first page, ${field} ${mode} "${texts[times.indexOf(slowest)]}", against a rare word`,
        measured: `${(slowest / rare).toFixed(2)} times (${slowest.toFixed(1)} ms against ${rare.toFixed(1)} ms)`,
        limit: '2 times',
        ok: slowest / rare <= 2,
      });
    }
  }

  // Summed: where the first rows match, no query can be three times as fast as the plain one.
  const items = ['a', 'ğı', 'peynir', RARE, 'xqjw'];
  const lists = [
    ...Object.entries(MODES).map(([mode, arama_sekli]) => ({
      list: `Stock search, ${mode}`,
      own: items.map((text) => firstPage(text, 1, arama_sekli)),
      plain: items.map((text) => () => {
        // For "peynir" the pattern is "%peynir%" when containing and "peynir%" when beginning;
        // `foldingPage` folds it.
        const pattern = `${arama_sekli === ARAMA_SEKLI.ICEREN ? '%' : ''}${text}%`;
        return timed(() => foldingPage(database, 'STOKLAR', ['stok_adi'], pattern));
      }),
    })),
    {
      list: 'Customer list',
      own: CUSTOMERS.map((arama_text) => () => timed(() => cari_listele({ arama_text }))),
      plain: CUSTOMERS.map(
        (text) => () =>
          timed(() =>
            foldingPage(database, 'CARI_HESAPLAR', ['cari_adi', 'cari_kodu'], `%${text}%`),
          ),
      ),
    },
  ];
  const sum = (times: number[]) => times.reduce((a, b) => a + b);
  for (const { list, own, plain } of lists) {
    // One array holds both kinds, own first. With 5 texts the positions 0 to 4 are the indexed
    // searches and 5 to 9 the plain ones, which is how the slices below part them.
    const times = await inTurns(3, [...own, ...plain]);
    const [indexed, folding] = [sum(times.slice(0, own.length)), sum(times.slice(own.length))];
    figures.push({
      figure: `${list}: first pages of ${own.length} texts together, against folding inside the query`,
      measured: `${(indexed / folding).toFixed(3)} (${indexed.toFixed(1)} ms against ${folding.toFixed(0)} ms)`,
      limit: '0.333',
      ok: indexed / folding <= 1 / 3,
    });
  }
  return figures;
}

export async function run(): Promise<Figure[]> {
  glbPelmorUser.entegrasyon_tipi = ENTEGRASYON_TIP.KX4;
  const stores = [await openStore(SMALL), await openStore(LARGE)] as const;
  const [, large] = stores;
  const sizes = `${LARGE.toLocaleString('en')} items against ${SMALL.toLocaleString('en')}`;
  const figures: Figure[] = [];

  // `compare` returns one time per store in the order of `stores`, the small one first. Dividing
  // by `calls` leaves the ratio alone and turns the printed times into those of one call: 40 ms
  // and 50 ms for 200 calls print as 0.200 and 0.250, and 1.25 times passes a limit of 1.3.
  const ratioOf = async (
    figure: string,
    limit: number,
    calls: number,
    work: (store: Store) => Promise<unknown>,
  ) => {
    const [few, many] = (await compare(stores, work)).map((ms) => ms / calls) as [number, number];
    figures.push({
      figure: `${figure}: ${sizes}`,
      measured: `${(many / few).toFixed(2)} times (${many.toFixed(3)} ms against ${few.toFixed(3)} ms)`,
      limit: `${limit} times`,
      ok: many / few <= limit,
    });
  };
  await ratioOf(
    'Barcode to stock record with its price',
    1.3,
    SCANS,
    async ({ barcodes, customer }) => {
      for (const barcode of barcodes) await scan(barcode, customer);
    },
  );
  await ratioOf('Scan to price on the price checker', 1.3, SCANS, async ({ barcodes }) => {
    for (const barcode of barcodes) await checkPrice(barcode);
  });
  await ratioOf('A catalogue page of 20 priced cards', 2, 1, pricedPage);

  await use(large);
  figures.push(...(await searchFigures(large)));

  const scanned = await plans(large, () => scan(large.barcodes[0] as string, ''));
  const looked = {
    'Barcode to stock record with its price': scanned,
    'A catalogue page': await plans(large, () => pricedPage(large)),
    'Stock search': await plans(large, () =>
      stoklari_listele({ arama_text: 'peynir', arama_filtre_tipi: 1 }),
    ),
    'Customer list': await plans(large, () => cari_listele({ arama_text: 'market' })),
  };
  for (const [what, steps] of Object.entries(looked))
    console.log(`${what}\n  ${steps.join('\n  ')}`);
  // SQLite writes SCAN for a table or index walked from end to end and SEARCH for one entered by
  // key. `SCAN CONSTANT ROW` stands for a row without any table, so it is left out.
  const whole = scanned.filter((step) => /^SCAN (?!CONSTANT)/.test(step));
  figures.push({
    figure: 'Tables that looking up a scanned barcode reads whole',
    measured: whole.join(', ') || 'none',
    limit: 'none',
    ok: whole.length === 0,
  });
  return figures;
}
