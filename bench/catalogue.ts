import { formatYYYYMMDD } from '../src/base/dates';
import { ARAMA_SEKLI, ENTEGRASYON_TIP } from '../src/domain/enums';
import { glbPelmorUser } from '../src/domain/user';
import type { Database, SqlValue } from '../src/platform/database';
import { cari_listele } from '../src/store/customers/customerSearch';
import { satis_fiyati_getir, satis_sarti_fiyati_getir } from '../src/store/prices/prices';
import { stok_fiyat_getir } from '../src/store/prices/stockPrice';
import { foldedSql } from '../src/store/search/searchIndex';
import { checkedStockOf, fiyat_getir, storedQuantity } from '../src/store/stock/priceCheck';
import { barkoddan_stok_getir, stoklari_listele } from '../src/store/stock/stockSearch';
import type { Figure } from './all.bench.test';
import { compare, openStore, SCANS, type Store, time, use } from './shared/stores';

export const name = 'Finding and pricing items';

const SMALL = 1000;
const LARGE = 100_000;
const datenow = formatYYYYMMDD(new Date());

/** The query plans of all that `work` asks the database. */
async function plans({ database }: Store, work: () => Promise<unknown>): Promise<string[]> {
  const asked: [string, readonly SqlValue[]][] = [];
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
    const plan = await rows<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`, args);
    steps.push(...plan.map(({ detail }) => detail));
  }
  return steps;
}

/** What a sale asks when a barcode is scanned. */
const scan = async (barkod: string, cari_kodu: string) => {
  const found = await barkoddan_stok_getir({ barkod });
  const stok_kodu = found?.stok?.stok_kodu;
  if (!stok_kodu) throw new Error(`Not found: ${barkod}`);
  const query = { stok_kodu, cari_kodu, depo_kodu: '4', sira_no: 1, evrak_doviz_id: 1, datenow };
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
  if (page.length !== 20) throw new Error(`A page of ${page.length}`);
};

const TEXTS = {
  'one letter': ['a', 'a'],
  'two letters': ['ğı', 'çı'],
  'a common word': ['peynir', 'market'],
  'a rare word': ['kaşar eski şirinova', 'çınaraltı ümit'],
  nonsense: ['xqjw', 'xqjw'],
} as const;

/** The same page without anything prepared: neither the folded texts nor the order. */
const foldingPage = (database: Database, table: string, columns: string[], text: string) =>
  database.rows(
    `SELECT * FROM ${table}
     WHERE ${columns.map((column) => `${foldedSql(column)} LIKE ?1`).join(' OR ')}
     ORDER BY +${columns[0]} LIMIT 20`,
    [
      `%${text.toLocaleUpperCase('tr').replace(/[ÇĞİÖŞÜ]/g, (it) => it.normalize('NFD').charAt(0))}%`,
    ],
  );

export async function run(): Promise<Figure[]> {
  glbPelmorUser.entegrasyon_tipi = ENTEGRASYON_TIP.KX4;
  const stores = [await openStore(SMALL), await openStore(LARGE)] as const;
  const [, large] = stores;
  const sizes = `${LARGE.toLocaleString('en')} items against ${SMALL.toLocaleString('en')}`;
  const figures: Figure[] = [];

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
  for (const [kind, [item, customer]] of Object.entries(TEXTS)) {
    const search = {
      arama_text: item,
      arama_filtre_tipi: 1,
      arama_sekli: ARAMA_SEKLI.ICEREN,
    } as const;
    const lists = [
      [
        'Stock search',
        () => stoklari_listele({ ...search, pageSize: 20 }),
        'STOKLAR',
        ['stok_adi'],
        item,
      ],
      [
        'Customer list',
        () => cari_listele({ arama_text: customer }),
        'CARI_HESAPLAR',
        ['cari_adi', 'cari_kodu'],
        customer,
      ],
    ] as const;
    for (const [list, page, table, columns, text] of lists) {
      const own = await time(page, 10);
      const folding = await time(() => foldingPage(large.database, table, [...columns], text), 3);
      figures.push({
        figure: `${list}, first page for ${kind}, against folding inside the query`,
        measured: `${(own / folding).toFixed(3)} (${own.toFixed(1)} ms against ${folding.toFixed(0)} ms)`,
        limit: '0.333',
        ok: own / folding <= 1 / 3,
      });
    }
  }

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
  const whole = scanned.filter((step) => /^SCAN (?!CONSTANT)/.test(step));
  figures.push({
    figure: 'Tables that looking up a scanned barcode reads whole',
    measured: whole.join(', ') || 'none',
    limit: 'none',
    ok: whole.length === 0,
  });
  return figures;
}
