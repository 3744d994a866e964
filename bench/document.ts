import { BaseDocument } from '../src/document/document';
import { header, rules, setUpUser, sources, stock } from '../src/document/fixture';
import type { StokItem } from '../src/document/types';
import type { Figure } from './all.bench.test';

export const name = 'The open document';

const LIMIT = 15;

async function documentOf(lines: number): Promise<BaseDocument> {
  const document = new BaseDocument(header(), rules(), {}, sources());
  for (let n = 0; n < lines; n++) {
    await document.satirEkle(stock({ stok_kodu: `S${n}`, tmp_iskonto1: 10 }), 1 + (n % 7));
  }
  return document;
}

/** Microseconds that one change takes, footer included. */
async function change(document: BaseDocument, line: StokItem, times: number): Promise<number> {
  const start = performance.now();
  for (let n = 0; n < times; n++) await document.satirMiktarDegistir(line, 1 + (n % 9));
  return ((performance.now() - start) * 1000) / times;
}

export async function run(): Promise<Figure[]> {
  setUpUser();
  const documents = [await documentOf(100), await documentOf(1000)] as const;
  const best = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY] as [number, number];
  // In turns, the best of many: what else the machine does must not decide.
  for (let round = 0; round < 15; round++) {
    for (const [n, document] of documents.entries()) {
      const line = document.stok_listesi.at(-1) as StokItem;
      best[n as 0 | 1] = Math.min(best[n as 0 | 1], await change(document, line, 300));
    }
  }
  const [small, large] = best;
  const ratio = large / small;
  return [
    {
      figure: 'Changing the quantity of one line: 1,000 lines against 100',
      measured: `${ratio.toFixed(1)} times (${large.toFixed(0)} µs against ${small.toFixed(0)} µs)`,
      limit: `${LIMIT} times`,
      ok: ratio <= LIMIT,
    },
  ];
}
