/*
 * Measures whether the first page of two lists, and the completion of a sale, stay quick as the
 * stored data grows. stockReport(), mailList() and completions() each fill the store with the
 * given number of rows and return a median in ms. ratio() gives them a new memory store for each
 * run, lets the small and large counts take turns and compares the results. The store is shared by
 * the whole process, so the measures must run one after another.
 */
import { formatYYYYMMDD } from '../src/base/dates';
import { setlocalstorage } from '../src/base/storage';
import { header, setUpUser, stock } from '../src/document/fixture';
import { complete } from '../src/flow/fixture';
import { summaryEntry } from '../src/flow/summary';
import { sale } from '../src/kinds/sales/sale';
import { db } from '../src/store/databases';
import { GUNLUK_OZET, VERI_TIPI } from '../src/store/documents/dailySummary';
import { mailDocuments } from '../src/store/documents/mail';
import { openMemoryStore } from '../src/store/memoryStore';
import { stockQuantities, totalQuantity } from '../src/store/reports/masterData';
import { PAGE_SIZE, sliceOf } from '../src/ui/pagedList';
import type { Figure } from './all.bench.test';
import { inTurns, middle } from './shared/timing';

export const name = 'Reports and mail';

const ROUNDS = 3;

async function median(times: number, work: (n: number) => Promise<unknown>): Promise<number> {
  const taken: number[] = [];
  for (let n = 0; n < times; n++) {
    const start = performance.now();
    await work(n);
    taken.push(performance.now() - start);
  }
  return middle(taken);
}

/**
 * `rows` is the middle of the statement: table, columns and a SELECT that may use i, which runs
 * from 1 to `count`. `args` fill its question marks. The first row comes without a test, so a
 * count below 1 still inserts one.
 */
const insert = (count: number, rows: string, ...args: string[]) =>
  db.run(
    `WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${count})
     INSERT INTO ${rows} FROM n`,
    args,
  );

const firstPage = (read: () => Promise<unknown[]>) =>
  median(300, async () => {
    // A page that is not full would be quick for the wrong reason, so it stops the run.
    const { length } = await read();
    if (length < PAGE_SIZE) throw new Error(`The page has ${length} rows`);
  });

async function newSale(sira_no: number) {
  const draft = sale.open(header({ seri_no: 'A', sira_no, cari_adi: 'Bakkal' }), {});
  await draft.satirEkle(stock(), 2);
  return draft;
}

async function stockReport(count: number): Promise<number> {
  await insert(2, `DEPOLAR (id, depo_kodu, depo_adi) SELECT i, i, 'Depo ' || i`);
  await insert(count, `STOKLAR (id, stok_kodu, stok_adi) SELECT i, 'S' || i, 'Stok ' || i`);
  // Puts each item in one of the two depots: item 1 in depot 2, item 2 in depot 1, and so on.
  await insert(count, `STOK_MIKTAR (stokkodu, depo_kodu, miktar) SELECT 'S' || i, 1 + i % 2, i`);
  return firstPage(() => stockQuantities(sliceOf(0)));
}

async function mailList(count: number): Promise<number> {
  const evrak = JSON.stringify((await newSale(1)).evrak);
  // iif() takes 0 as false, so every third row is a TAHSİLAT: 33 of 100 rows, against 67 sales.
  // The rows share one document text.
  await insert(
    count,
    `doc2 (evrakTipi, evrakDetay) SELECT iif(i % 3, 'SATIŞ', 'TAHSİLAT'), ?`,
    evrak,
  );
  return firstPage(() => mailDocuments('', sliceOf(0)));
}

/** A day's 55 completions, behind the entries of the year before it. */
async function completions(count: number): Promise<number> {
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu, bakiye) VALUES (1, 'C1', 0)`);
  // Dates run from 1 to 365 days back, never today. 20,000 entries make about 55 a day, like the
  // completions that are timed. A count of 0 stores an empty list, which also clears what an
  // earlier run left.
  const year = Array.from({ length: count }, (_, sira_no) => ({
    tarih: formatYYYYMMDD(new Date(Date.now() - (1 + (sira_no % 365)) * 86_400_000)),
    ...summaryEntry(VERI_TIPI.SATIS, header({ seri_no: 'E', sira_no }), 100),
  }));
  setlocalstorage(GUNLUK_OZET, JSON.stringify(year));
  // Building the sale is timed along with completing it, for both counts alike. n + 1 gives the
  // sales the numbers 1 to 55.
  return median(55, async (n) => complete({ kind: sale, draft: await newSale(n + 1) }));
}

async function ratio(
  figure: string,
  measure: (count: number) => Promise<number>,
  counts: readonly [few: number, many: number],
  limit: number,
): Promise<Figure> {
  const inNewStore = (count: number) => async () => {
    await openMemoryStore();
    return measure(count);
  };
  const [few, many] = await inTurns(ROUNDS, [inNewStore(counts[0]), inNewStore(counts[1])]);
  return {
    figure: `${figure}: ${counts[1]} against ${counts[0]}`,
    measured: `${(many / few).toFixed(2)} times (${many.toFixed(2)} ms, ${few.toFixed(2)} ms)`,
    limit: `${limit} times`,
    ok: many <= limit * few,
  };
}

export async function run(): Promise<Figure[]> {
  setUpUser({ yetki_risklimiti: 0, depozito_bakiye_kontrol: 0 });
  const rows = await ratio('First rows of the stock report', stockReport, [100, 100_000], 2);
  // Reads the store that the stock report left behind, so it must come before the next ratio(),
  // which opens a new one.
  const total = await median(3, totalQuantity);
  return [
    { ...rows, measured: `${rows.measured}; the total follows in ${total.toFixed(0)} ms` },
    await ratio('First rows of the mail list', mailList, [100, 5000], 2),
    await ratio('A completion, by summary entries', completions, [0, 20_000], 1.5),
  ];
}
