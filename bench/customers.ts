/*
 * Times the first page of the customer list and of Monday's visits with 200 customers and with
 * 20,000. The larger store may take twice as long. `measure` opens and fills a new store each
 * time, then reads each page 600 times and takes the median.
 */
import { cari_listele } from '../src/store/customers/customerSearch';
import { todaysVisits } from '../src/store/customers/route';
import { db } from '../src/store/databases';
import { openMemoryStore } from '../src/store/memoryStore';
import type { Figure } from './all.bench.test';

export const name = 'Customers';

const FEW = 200;
const MANY = 20_000;
const LIMIT = 2;
/** A day has room for so many visits, however many customers there are. */
const DUE = 30;
const MONDAY = new Date(2025, 0, 6);

/** Every customer has an address and a weekly visit; the others' are on the other days. */
async function fill(count: number): Promise<void> {
  await openMemoryStore();
  const numbers = `WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${count})`;
  // The names come out of order and without duplicates. With 200 customers the step is 6, so
  // customers 1, 7 and on to 175 are visited on day 1; with 20,000 it is 666, up to customer
  // 19,315. That makes 30 visits either way.
  await db.batch(
    [
      `CARI_HESAPLAR (id, cari_kodu, cari_adi, cari_cari_kilitli_flg)
       SELECT i, 'C' || i, 'Çarşı ' || (i * 7919 % 20011), iif(i % 25, 'false', 'true')`,
      `CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no, adres) SELECT i, 'C' || i, 1, 'Cadde ' || i`,
      `ROTA_TANIMLARI (id, cari_kodu, adres_no, ziyaretperyodu, ziyaretgunu, sira)
       SELECT i, 'C' || i, i, 2, iif(i % ${Math.floor(count / DUE)} = 1 AND i < ${Math.floor(count / DUE) * DUE}, 1, 2 + i % 5), i`,
    ].map((rows) => ({ sql: `${numbers} INSERT INTO ${rows} FROM n` })),
  );
}

const pages = {
  'customer list': () => cari_listele({}),
  route: () => todaysVisits(MONDAY),
};

/** The median time of each first page, in milliseconds. */
async function measure(count: number): Promise<number[]> {
  await fill(count);
  const medians: number[] = [];
  for (const read of Object.values(pages)) {
    const times: number[] = [];
    for (let n = 0; n < 600; n++) {
      const start = performance.now();
      const { length } = await read();
      times.push(performance.now() - start);
      // A page with fewer rows would be quicker to read and spoil the comparison.
      if (length < 20) throw new Error(`The page has ${length} rows`);
    }
    // The comparator is needed because `sort` compares as text by default. Position 300 of 600 is
    // the middle.
    medians.push(times.sort((a, b) => a - b)[300] as number);
  }
  return medians;
}

export async function run(): Promise<Figure[]> {
  // The first round only warms the engine up.
  await measure(FEW);
  const [small, large] = [await measure(FEW), await measure(MANY)];
  return Object.keys(pages).map((page, n) => {
    const [few = 0, many = 0] = [small[n], large[n]];
    return {
      figure: `First page of the ${page} with ${MANY} customers, against ${FEW}`,
      measured: `${(many / few).toFixed(2)} times (${many.toFixed(2)} ms, ${few.toFixed(2)} ms)`,
      limit: `${LIMIT} times`,
      ok: many <= LIMIT * few,
    };
  });
}
