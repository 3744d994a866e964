/*
 * Times the first page of the stored documents with 100 in the store and again with 5,000, and
 * allows twice the time. Both measurements use one memory store, and the second filling goes on at
 * number 101. So the small measurement has to come first.
 */
import { storedAs } from '../src/domain/storedKinds';
import { saveDocument } from '../src/store/documents/documents';
import { evraklari_getir } from '../src/store/documents/listing';
import { openMemoryStore } from '../src/store/memoryStore';
import type { Figure } from './all.bench.test';

export const name = 'Stored documents';

const FEW = 100;
const MANY = 5000;
const LIMIT = 2;

const kind = storedAs.SATIS;

async function store(from: number, to: number): Promise<void> {
  for (let n = from; n <= to; n++) {
    // The lines are not among the fields that the list asks for, but they make each stored
    // document larger.
    const stok_listesi = Array.from({ length: 12 }, (_, line) => ({
      stok_kodu: `S${n % 97}-${line}`,
      stok_adi: `Stok ${line}`,
      miktar: line + 1,
      fiyat: 12.5,
      satir_fiyati: 12.5 * (line + 1),
    }));
    const evrak = {
      seri_no: 'FAT',
      sira_no: n,
      cari_adi: `Cari ${n}`,
      depoadi: 'Merkez',
      stok_listesi,
    };
    await saveDocument(kind, evrak, { yekun: n });
  }
}

/** The median time of a list's first page, in milliseconds. */
async function firstPage(): Promise<number> {
  const times: number[] = [];
  for (let n = 0; n < 300; n++) {
    const start = performance.now();
    const page = await evraklari_getir(kind.tip, {
      fields: ['cari_adi', 'depoadi', 'doviz_sembol'],
    });
    times.push(performance.now() - start);
    // Even the smaller store holds more than 50 documents, so a shorter page means that the
    // listing went wrong.
    if (page.length !== 50) throw new Error(`The page has ${page.length} documents`);
  }
  // Position 150 of 300 sorted times; the comparator keeps them from being sorted as text.
  return times.sort((a, b) => a - b)[150] as number;
}

export async function run(): Promise<Figure[]> {
  await openMemoryStore();
  await store(1, FEW);
  const few = await firstPage();
  await store(FEW + 1, MANY);
  const many = await firstPage();
  return [
    {
      figure: `Listing the 50 newest of ${MANY} stored documents, against ${FEW}`,
      measured: `${(many / few).toFixed(2)} times (${many.toFixed(2)} ms, ${few.toFixed(2)} ms)`,
      limit: `${LIMIT} times`,
      ok: many <= LIMIT * few,
    },
  ];
}
