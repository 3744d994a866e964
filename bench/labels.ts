/*
 * Measures how three label and scale tasks slow down as their surroundings grow: filling labels
 * from a larger store, reading a scale after many frames, and sending copies from a longer queue.
 * run() gathers a pair of times for each task, the small case first, and ratio() turns the pair
 * into µs per repetition and a verdict. Filling and reading check their results as they go, so a
 * broken path throws instead of looking fast. The order within a pair matters, because ratio()
 * divides the second by the first.
 */
import { LABEL_DESIGNS } from '../peers/backOffice/data/labelDesigns';
import { FRAMES } from '../peers/scale/scale';
import { TERAZI_MODEL } from '../src/domain/enums';
import { layOver } from '../src/domain/user';
import { labelText } from '../src/print/labels/design';
import { labelValues } from '../src/print/labels/lookup';
import { setEtiketYaziciItemSsablon } from '../src/print/labels/placeholders';
import { LabelQueue } from '../src/print/labels/queue';
import { WeightReader } from '../src/services/scale/weightReader';
import { openMemoryStore } from '../src/store/memoryStore';
import type { Figure } from './all.bench.test';
import { compare, openStore, SCANS } from './shared/stores';
import { inTurns, timed } from './shared/timing';

export const name = 'Labels and scales';

const DESIGN = LABEL_DESIGNS[0]?.tasarim ?? '';
const FRAMES_AN_HOUR = 36_000;
const READINGS = 1000;
const COPIES = 200;
const ROUNDS = 15;

const ratio = (
  figure: string,
  [first, second]: readonly number[],
  each: number,
  limit: number,
): Figure => {
  // Times come in ms for `each` repetitions: 5 ms for 1000 readings are 5 * 1000 / 1000 = 5 µs.
  // With both times absent, 0 / 0 gives NaN, which is not within the limit, so the figure fails.
  const [few = 0, many = 0] = [first, second].map((ms = 0) => (ms * 1000) / each);
  return {
    figure,
    measured: `${(many / few).toFixed(2)} times (${many.toFixed(1)} µs against ${few.toFixed(1)} µs)`,
    limit: `${limit} times`,
    ok: many / few <= limit,
  };
};

const medians = (cases: readonly number[], measure: (it: number) => Promise<number>) =>
  inTurns(
    ROUNDS,
    cases.map((it) => () => measure(it)),
  );

async function fillAll({ barcodes }: { barcodes: string[] }): Promise<void> {
  for (const barkod of barcodes) {
    const values = await labelValues({ barkod, stok_kodu: '', depo: '1', eskiDepo: '1' });
    const text = labelText(
      setEtiketYaziciItemSsablon(values, { sablon: DESIGN, sablon_ean13: DESIGN }),
    );
    if (!text.includes(barkod)) throw new Error(`No label: ${barkod}`);
  }
}

function readingsAfter(earlier: number): Promise<number> {
  const reader = new WeightReader(TERAZI_MODEL.CI_200A);
  const frame = Buffer.from(FRAMES.CI_200A(1.25), 'latin1');
  const read = (frames: number) => {
    for (let n = 0; n < frames; n++) {
      reader.append(frame);
      if (reader.take() !== 1.25) throw new Error('Misread');
    }
  };
  // The earlier frames pass through the same reader before the clock starts, so whatever it keeps
  // of them burdens the timed readings without being timed itself.
  read(earlier);
  return timed(() => read(READINGS));
}

/** Counting and saving copies, without the printer's time and the gap. */
async function copiesAmong(length: number): Promise<number> {
  let [sent, start, taken] = [0, 0, 0];
  const send = async () => {
    if (sent === 0) start = performance.now();
    // Calls 1 to 200 return at once; the 201st stops the clock and pauses the queue. The time thus
    // spans 200 steps from one send to the next.
    if (sent++ < COPIES) return;
    taken = performance.now() - start;
    await queue.pause();
  };
  const queue = new LabelQueue(send, async () => {});
  const label = {
    data: DESIGN,
    barkod: '1',
    stok_adi: '',
    stok_kodu: '',
    url: 'printer',
    bluetoothAddr: '',
    depo: '',
  };
  // 50 copies an item: even the queue of 5 holds 250, enough to reach the 201st send, which sets
  // `taken`.
  const items = Array.from({ length }, () => ({
    ...label,
    uuid: crypto.randomUUID(),
    count: COPIES / 4,
  }));
  queue.restore(items);
  await queue.save();
  await queue.start();
  return taken;
}

export async function run(): Promise<Figure[]> {
  layOver({
    satisfiyat_tip1: 1,
    satisfiyat_tip2: 2,
    satisfiyat_tip3: 3,
    yerli_etiket_ulke_bilgisi: 'TÜRKİYE',
  });
  const scans = await compare([await openStore(1000), await openStore(100_000)], fillAll);
  const readings = await medians([0, FRAMES_AN_HOUR], readingsAfter);
  await openMemoryStore();
  const copies = await medians([5, 500], copiesAmong);
  return [
    ratio('From scan to filled label: 100,000 items against 1,000', scans, SCANS, 1.3),
    ratio("A scale's reading: after an hour against the first", readings, READINGS, 1.2),
    ratio('Counting and saving a copy: a queue of 500 against 5', copies, COPIES, 2),
  ];
}
