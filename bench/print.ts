/*
 * Measures how printing time grows from a sale of 100 lines to one of 1,000, for a template design
 * and for a fixed layout. run() stores both sales once; timed() then reads a sale back, builds its
 * record, renders it with the engine that the design calls for and turns it into printer output.
 * The two sizes alternate over 31 rounds, and their medians are compared.
 */
import { YAZICI_SABLONLARI } from '../peers/backOffice/data/designs';
import { setUpUser } from '../src/document/fixture';
import { storedAs } from '../src/domain/storedKinds';
import { parseDesign, type StoredDesign } from '../src/print/designs';
import { printinvoice } from '../src/print/fixed/catalogues';
import { renderFixed } from '../src/print/fixed/render';
import { outputText } from '../src/print/job';
import { saleRecord } from '../src/print/record/builders';
import { readPrinted } from '../src/print/record/stored';
import { testprint } from '../src/print/template/escPos';
import { db } from '../src/store/databases';
import { evrak_getir, saveDocument } from '../src/store/documents/documents';
import { openMemoryStore } from '../src/store/memoryStore';
import type { Figure } from './all.bench.test';

export const name = 'Printing';

const FEW = 100;
const MANY = 1000;
/**
 * Ten times the lines may take up to twelve times as long: 2 ms for the short sale allow 24 ms for
 * the long one.
 */
const LIMIT = 12;
const ROUNDS = 31;

function storeSale(lines: number): Promise<number> {
  const stok_listesi = Array.from({ length: lines }, (_, n) => ({
    stok_kodu: `S${n}`,
    stok_adi: `Çiğ köftelik bulgur ${n}`,
    birimadi: n % 3 ? 'ADET' : 'KOLİ',
    miktar: (n % 12) + 1,
    fiyat: 12.35 + n,
    doviz_sembol: 'TL',
    vergi_id: (n % 4) + 2,
    vergi_tutar: 2.2,
    iskonto_oran1: 5,
    iskonto1: 0.62,
  }));
  const header = { cari_kodu: 'C1', evrak_tarihi: '2024-05-01', seri_kaynak: 'seri_earsiv' };
  // The line count doubles as the document number, which keeps the two sales apart: 100 and 1000.
  return saveDocument(storedAs.SATIS, { ...header, seri_no: 'F', sira_no: lines, stok_listesi });
}

/** From the stored row to the printer's bytes, in milliseconds. */
async function timed(id: number, stored: StoredDesign, lines: number): Promise<number> {
  const start = performance.now();
  const record = await saleRecord(readPrinted((await evrak_getir(id))?.evrak ?? {}));
  const design = parseDesign(stored);
  const bytes = outputText(
    'template' in design
      ? testprint(record, design.template)
      : renderFixed(printinvoice, design.fixed, record),
  );
  const time = performance.now() - start;
  // The name is stored as "Çiğ köftelik" but printed without its Turkish letters. Splitting at n
  // occurrences gives n + 1 parts, so 100 lines must give 101. A sale that was not found becomes
  // an empty record and fails here too. The clock has stopped by then.
  if (bytes.split('Cig koftelik').length !== lines + 1) throw new Error('Lines are missing');
  return time;
}

/**
 * Sorts the given array in place. Of 31 times, 31 >> 1 = 15 picks the middle one.
 */
const median = (times: number[]): number => times.sort((a, b) => a - b)[times.length >> 1] ?? 0;

export async function run(): Promise<Figure[]> {
  await openMemoryStore();
  setUpUser();
  await db.run(`INSERT INTO CARI_HESAPLAR (cari_kodu, cari_adi) VALUES ('C1', 'Bakkal')`);
  const [small, large] = [await storeSale(FEW), await storeSale(MANY)];

  const figures: Figure[] = [];
  for (const [engine, tip] of Object.entries({ template: 500, 'fixed layout': 1 })) {
    const design = YAZICI_SABLONLARI.find((it) => it.tip === tip);
    if (!design) throw new Error(`The demo has no ${engine}`);
    const times = { few: [] as number[], many: [] as number[] };
    // In turns of as many lines each, so that a busy moment or the garbage collector hits both alike.
    for (let n = 0; n < ROUNDS; n++) {
      let sum = 0;
      // Prints the short sale ten times, for `lines` from 0 to 900, and stores the mean of those
      // ten as one time.
      for (let lines = 0; lines < MANY; lines += FEW) sum += await timed(small, design, FEW);
      times.few.push(sum / (MANY / FEW));
      times.many.push(await timed(large, design, MANY));
    }
    const [few, many] = [median(times.few), median(times.many)];
    figures.push({
      figure: `Printing ${MANY} lines against ${FEW}, ${engine}`,
      measured: `${(many / few).toFixed(2)} times (${many.toFixed(1)} ms, ${few.toFixed(1)} ms)`,
      limit: `${LIMIT} times`,
      ok: many <= LIMIT * few,
    });
  }
  return figures;
}
