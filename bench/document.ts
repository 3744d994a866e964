/*
 * Measures what changing the quantity of the last line costs in a document of 100 lines and in one
 * of 1,000. Both documents are built beforehand and measured in turns. Ten times the lines may
 * take up to 15 times as long, which leaves room for work that grows with the lines but not with
 * their square.
 */
import { BaseDocument } from '../src/document/document';
import { header, rules, setUpUser, sources, stock } from '../src/document/fixture';
import type { StokItem } from '../src/document/types';
import type { Figure } from './all.bench.test';
import { inTurns } from './shared/timing';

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
  // Quantities run from 1 to 9 and start over, so every call brings a real change.
  for (let n = 0; n < times; n++) await document.satirMiktarDegistir(line, 1 + (n % 9));
  // Milliseconds become microseconds per call: 30 ms for 300 calls are 100.
  return ((performance.now() - start) * 1000) / times;
}

export async function run(): Promise<Figure[]> {
  setUpUser();
  const documents = [await documentOf(100), await documentOf(1000)] as const;
  const changeIn = (document: (typeof documents)[number]) => () =>
    change(document, document.stok_listesi.at(-1) as StokItem, 300);
  const [small, large] = await inTurns(15, [changeIn(documents[0]), changeIn(documents[1])]);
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
