/*
 * Finds out how many requests and minutes one upload costs when a few of the waiting documents
 * make the office fail. Each press stores the documents, puts simulated versions of `fetch` and
 * `AbortSignal.timeout` in place, runs the real upload and then counts what is left in the
 * database. Durations are only added to a number, so even long time limits cost the benchmark
 * nothing. Each kind of trouble is tried with several placements of the bad documents.
 */
import { vi } from 'vitest';
import { storedAs } from '../src/domain/storedKinds';
import { setUpWarehouses } from '../src/kinds/warehouse/fixture';
import { db } from '../src/store/databases';
import { saveDocument } from '../src/store/documents/documents';
import { veri_gonder_tt } from '../src/sync/upload/documentUpload';
import type { Figure } from './all.bench.test';

export const name = 'Documents of which some upset the office';

const WAITING = 500;
const BAD = 'BOZUK';
/** Where the three bad ones stand among the others. */
const PLACES = [
  [0, 1, 2],
  [0, 250, 499],
  [100, 200, 300],
];
/** Milliseconds that a request takes on its way, and the office for each document. */
const WAY = 300;
const BOOKING = 20;
const MOST = { requests: 120, minutes: 7 };

/**
 * Gets the time limit of the request and tells how long it takes. Without a `reply` the request
 * ends by its limit.
 */
type Trouble = (limit: number) => { took: number; reply?: Response };
const answer = (payload: object) =>
  new Response(JSON.stringify({ d: JSON.stringify(payload) }), { status: 200 });
const TROUBLE: Record<string, Trouble> = {
  'reports a failure (99)': () => ({ took: WAY, reply: answer({ status: 99 }) }),
  'breaks down (HTTP 500)': () => ({ took: WAY, reply: new Response('', { status: 500 }) }),
  'is gone for a proxy (HTTP 502)': () => ({ took: WAY, reply: new Response('', { status: 502 }) }),
  'does not answer': (limit) => ({ took: limit }),
};

/** One press of "Veri Gönder", on a clock of its own: nobody waits for an office that doesn't answer. */
async function press(trouble: Trouble, places: readonly number[]) {
  await setUpWarehouses({
    parola: '1',
    yerel_sunucu_adresi: 'office.example',
    gonderilen_evraklari_sakla: 0,
  });
  for (let n = 0; n < WAITING; n++) {
    // The mark becomes part of the document and so of the request's text, where the simulated
    // office looks for it.
    const aciklama = places.includes(n) ? BAD : '';
    const stok_listesi = Array.from({ length: 5 }, (_, k) => ({ stok_kodu: `S${k}`, miktar: 1 }));
    await saveDocument(storedAs.SATIS, { seri_no: 'T', sira_no: n + 1, aciklama, stok_listesi });
  }
  // `fetch` is given only a signal, from which no limit can be read, so each signal is noted here
  // with its limit and the means to abort it.
  const limits = new Map<unknown, [limit: number, end: () => void]>();
  vi.stubGlobal('navigator', { onLine: true });
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((limit) => {
    const ending = new AbortController();
    limits.set(ending.signal, [limit, () => ending.abort()]);
    return ending.signal;
  });
  let requests = 0;
  let clock = 0;
  vi.stubGlobal('fetch', async (_: string, { body, signal }: RequestInit) => {
    requests += 1;
    const { veri_icerigi } = JSON.parse(String(body)).veri_gonder_dto ?? {};
    // A request that carries no documents costs its way alone and gets an empty list.
    if (!veri_icerigi) {
      clock += WAY;
      return answer({ status: 1, data: '[]' });
    }
    const [limit, end] = limits.get(signal) ?? [0, () => undefined];
    // One bad document spoils the whole request, whatever else it carries. A good request with 50
    // documents takes 300 + 50 * 20 = 1300 ms.
    const { took, reply } = veri_icerigi.includes(BAD)
      ? trouble(limit)
      : {
          took: WAY + JSON.parse(veri_icerigi).length * BOOKING,
          reply: answer({ status: 1, errorList: [] }),
        };
    clock += took;
    if (reply) return reply;
    // The signal is aborted before the error is thrown, so whoever catches the error finds
    // `aborted` already set, as after a real timeout.
    end();
    throw new Error('No answer');
  });
  await veri_gonder_tt(storedAs.SATIS.tip);
  const left = await db.rows('SELECT 1 FROM doc2');
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // As many documents may be left as were bad: 3 of the 500.
  return { requests, clock, isDone: left.length === places.length };
}

export async function run(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const [what, trouble] of Object.entries(TROUBLE)) {
    const presses = [];
    for (const places of PLACES) presses.push(await press(trouble, places));
    // The worst placement counts, for requests and for time separately, so the two figures can
    // come from different presses.
    const requests = Math.max(...presses.map((it) => it.requests));
    const minutes = Math.max(...presses.map((it) => it.clock)) / 60_000;
    const isDone = presses.every((it) => it.isDone);
    figures.push({
      figure: `One press sends ${WAITING} documents, at three of which the office ${what}`,
      measured: `${requests} requests, ${minutes.toFixed(1)} min${isDone ? '' : ', and good ones are left'}`,
      limit: `${MOST.requests} requests, ${MOST.minutes} min`,
      ok: isDone && requests <= MOST.requests && minutes <= MOST.minutes,
    });
  }
  return figures;
}
