/*
 * Plays random runs of writing, changing, deleting, delivering, sending and downloading goods
 * documents, and keeps its own ledger beside the real store and the test back office. Each step
 * works through the application's own functions, reckons apart from them what must come of it, and
 * notes that in `entries` and `device`. `compare` then holds the device's stock table against
 * `device`, and the office's against `opening` plus the entries that have arrived there. The
 * variables are shared by all runs, so the test sets them anew before it walks.
 */
import { expect, test, vi } from 'vitest';
import { idFor } from '../peers/backOffice/guids';
import { openTestOffice } from '../peers/backOffice/testOffice';
import type { BaseDocument } from '../src/document/document';
import { setOpenDocument } from '../src/document/open';
import { withWeight } from '../src/document/weighedBarcodes';
import { glbPelmorUser, layOver } from '../src/domain/user';
import { popupHandler } from '../src/entry/line/addLine';
import type { LinePopup } from '../src/entry/line/linePopup';
import { reopen } from '../src/flow/edit';
import { begin, complete, OF_BRANCH, OF_CUSTOMER } from '../src/flow/fixture';
import type { OpenDocument } from '../src/flow/kind';
import { selectOrders } from '../src/flow/orders/selection';
import { deleteDocument } from '../src/flow/remove';
import { db } from '../src/store/databases';
import { leaveEditor } from '../src/store/documents/documents';
import { EVRAK_AKTARIM_DURUM } from '../src/store/documents/row';
import { DB_TABLES } from '../src/store/import/dataSets';
import { openMemoryStore } from '../src/store/memoryStore';
import { barkoddan_stok_getir } from '../src/store/stock/stockSearch';
import { downloadData } from '../src/sync/download/download';
import { veri_gonder_tt } from '../src/sync/upload/documentUpload';
import {
  BRANCH,
  CONFIRMATION,
  deliveredBy,
  deliveryOf,
  type Entry,
  Figures,
  type Goods,
  isBranchOrder,
  MAIN,
  MOVES,
  ORDERS,
  type Part,
  round,
  WAREHOUSES,
} from './audit/goodsLedger';
import { withHalfBad } from './audit/trouble';
import { rounds, type Step, type Walker, walk } from './audit/walk';

/*
 * Random days with goods. After each step the device, the back office and the audit's ledger agree about
 * every warehouse, and at each delivery about what is open of its order.
 */

const STEPS = 60;

/**
 * Vitest lifts the mocks above the imports, so what a factory refers to has to be lifted with
 * them. `scan` puts its own `fill` here before each scan, and the mocked popup calls it.
 */
const screen = vi.hoisted(() => ({ fill: (_form: LinePopup['form']): void => {} }));
vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../src/ui/screen', () => ({ navigate: vi.fn() }));
vi.mock('../src/ui/dialogs', () => ({
  showAlert: async () => {},
  dbErrorHandler: async (error: Error) => console.error(error),
  askConfirm: async () => true,
  // Orders that are short stay open.
  ask: async () => 0,
  createWarningVibration: () => {},
}));
vi.mock('../src/platform/tab', () => ({ guardPage: vi.fn() }));
vi.mock('../src/platform/secrets', () => ({ writeSecret: async () => {} }));
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));
vi.mock('../src/entry/line/addPopup', () => ({
  addPopupInView: () => undefined,
  whenUncovered: async () => {},
}));
vi.mock('../src/entry/line/linePopup', () => ({
  createPopup: async (_: BaseDocument, { form, ekle }: LinePopup) => {
    screen.fill(form);
    await ekle();
  },
}));

const { AKTARILMADI, BEKLIYOR } = EVRAK_AKTARIM_DURUM;
const { office, wholesaler, signIn } = await openTestOffice(250);
/**
 * Goes by index with the codes below: the test gives the card at FOUND[1] the code at ITEMS[1],
 * and `label` finds the card of a code in the same way. The codes hold quotes, a percent sign, a
 * backslash and the start of a comment, so they would break SQL that was put together without
 * escaping.
 */
const cards = wholesaler.rows('STOKLAR');
/** Sold by piece and case, by weight, and in colours and sizes. */
const FOUND = [
  cards.find((it) => it.birim2_adi && !it.stok_renk_kodu),
  cards.find((it) => it.birim1_adi === 'KİLOGRAM'),
  cards.find((it) => it.stok_renk_kodu),
];
/** Their codes from the morning on. */
const ITEMS = ["P'1%", 'W"2 #ı', 'C\\3/*'];
const CUSTOMER = String(wholesaler.rows('CARI_HESAPLAR')[0]?.cari_kodu);

/**
 * `opening` stays as it is through a run. `device` is what the audit expects on the device, never
 * what it reads there. `entries` holds the documents that are stored and not deleted, sent or not.
 */
let opening = new Figures();
let device = new Figures();
let entries: Entry[] = [];

function inOffice(): Figures {
  const figures = new Figures();
  for (const { depo_kodu, stokkodu, miktar } of wholesaler.rows('stok_miktar')) {
    figures.set(String(depo_kodu), String(stokkodu), Number(miktar));
  }
  return figures;
}

function booked(): Entry[] {
  // The office is asked, not the device: a document whose answer was lost counts as booked here
  // although the device still has it as waiting.
  const arrived = new Set(office.received().map(({ uuid }) => uuid));
  return entries.filter(({ uuid }) => arrived.has(uuid));
}

/** What the device still has to send, or has sent without an answer. */
async function waiting(durum: number): Promise<Entry[]> {
  const rows = await db.rows<{ id: number }>('SELECT id FROM doc2 WHERE evrakAktarimDurum = ?', [
    durum,
  ]);
  return entries.filter((entry) => rows.some(({ id }) => id === entry.id));
}
const allWaiting = async () => [...(await waiting(AKTARILMADI)), ...(await waiting(BEKLIYOR))];

/** A label of the item as it is scanned, and the base units that it stands for. */
function label({ oneOf, below }: Walker, item: string) {
  const row = oneOf(wholesaler.rows('BARKOD_TANIMLARI').filter((it) => it.stok_kodu === item));
  const barkod = String(row.bar_kodu);
  const weight = (1 + below(3000)) / 1000;
  const weighed = withWeight(barkod, weight);
  if (weighed) return { barkod: weighed, size: weight, isWeighed: true };
  const unit = wholesaler.rows('STOK_BIRIMLERI').find(({ id }) => id === row.birim)?.birim_adi;
  const card = FOUND[ITEMS.indexOf(item)];
  // A barcode of the second unit counts for its factor without the sign, so -12 means 12 base
  // units. Any other barcode counts for 1.
  return { barkod, size: unit === card?.birim2_adi ? Math.abs(Number(card?.birim2_katsayi)) : 1 };
}

/** Scans an item, and notes what must have come onto the document by it. */
async function scan(walker: Walker, part: Part, goods: Map<string, number>, before?: Goods) {
  const { below, oneOf, say } = walker;
  const item = oneOf(ITEMS);
  const { barkod, size, isWeighed } = label(walker, item);
  const isQuick = isWeighed || below(2) === 0;
  const typed = 1 + below(4);
  const comesBack = part.name === 'sale' && !isQuick && below(5) === 0;
  // Unloading leaves the quantity that the form proposes, which has to be all that is there.
  screen.fill = (form) => {
    if (!part.isUnloading) form.miktar = String(typed);
    form.iade = comesBack;
  };
  const found = await barkoddan_stok_getir({ barkod });
  if (!found?.stok) throw new Error(`${barkod} is unknown`);
  await popupHandler(isQuick ? { ...found.stok, miktar: found.miktar } : found.stok, barkod);

  const has = goods.get(item) ?? 0;
  // `device` already lacks what the stored document took, so a change adds that back. With 10 in
  // the warehouse and 4 on the document, `device` has 6, and 6 + 4 can be used again.
  const there = round(device.at(part.from, item) + (before?.get(item) ?? 0));
  let quantity = size * (isQuick ? 1 : typed) * (comesBack ? -1 : 1);
  // Unloading takes all that is there on the first scan and nothing on the next ones; a stock
  // below 0 counts as none.
  if (part.isUnloading) quantity = goods.has(item) ? 0 : Math.max(there, 0);
  // A checked part refuses the whole scan, not just what is too much: with 5 there and 3 on the
  // document, another 3 adds nothing. Returns are below 0 and pass.
  if (part.isChecked && quantity > 0 && round(has + quantity) > there) quantity = 0;
  say(`  ${barkod} of ${item}: ${quantity}`);
  if (quantity !== 0) goods.set(item, round(has + quantity));
}

/** Stores the document, unless there is nothing on it, and books it. */
async function keep(
  part: Part & Pick<Entry, 'order'>,
  document: OpenDocument<BaseDocument>,
  goods: Goods,
  old?: Entry,
) {
  setOpenDocument(undefined);
  // Also true of a document without lines. A stored document then stays as it was, so its editor
  // is left and `old` is neither forgotten nor moved.
  if (document.draft.stok_listesi.every(({ miktar }) => miktar === 0)) {
    if (document.id !== undefined) leaveEditor(document.id);
    return;
  }
  const id = await complete(document);
  const { uuid, seri_no, sira_no } = document.draft.evrak;
  const numbers = { seri_no: String(seri_no), sira_no: Number(sira_no) };
  // The old goods go back before the new ones are moved. Where 4 became 6, `device` ends 2 further
  // than before.
  if (old) forget(old);
  entries.push({ ...part, id, uuid, goods, numbers });
  if (!part.isBookedThere) device.move(part, goods);
}

function forget(entry: Entry): void {
  entries = entries.filter((other) => other !== entry);
  // An entry with `isBookedThere` did not move `device` in `keep`, so there is nothing to take
  // back.
  if (!entry.isBookedThere) device.move(entry, entry.goods, -1);
}

const write =
  (parts: readonly Part[]): Step =>
  async (walker) => {
    const part = walker.oneOf(parts);
    walker.say(part.name);
    const document = await begin(part.kind, part.fields, CUSTOMER);
    setOpenDocument(document.draft);
    const goods = new Map<string, number>();
    // The bound is drawn anew on each pass. At n = 0 a draw of 0 is enough, so one scan is
    // certain; at n = 3 it takes a 3 at least.
    for (let n = 0; n <= walker.below(4); n++) {
      await scan(walker, part, goods);
      // The next scan of the item finds it at another price.
      const [line] = document.draft.stok_listesi;
      if (line && walker.below(4) === 0) document.draft.satirFiyatDegistir(line, line.fiyat + 1);
    }
    await keep(part, document, goods);
  };

const change: Step = async (walker) => {
  const old = walker.oneOf((await waiting(AKTARILMADI)).filter(({ order }) => !order));
  if (!old) return;
  const document = await reopen(old.kind, old.id);
  setOpenDocument(document.draft);
  // A copy, since `old.goods` is still needed: `scan` adds it to the stock, and `forget` takes it
  // back at the end.
  const goods = new Map(old.goods);
  const item = walker.oneOf([...goods.keys()]);
  walker.say(`${old.name} ${old.id} without ${item}, then`);
  for (const line of document.draft.stok_listesi.filter((it) => it.stok_kodu === item)) {
    document.draft.satirSil(line);
  }
  goods.delete(item);
  for (let n = 0; n <= walker.below(3); n++) await scan(walker, old, goods, old.goods);
  await keep(old, document, goods, old);
};

const remove: Step = async ({ oneOf, say }) => {
  const old = oneOf(await waiting(AKTARILMADI));
  if (!old) return;
  say(`${old.name} ${old.id} is deleted`);
  expect(await deleteDocument(old.kind, old.id)).toBeUndefined();
  forget(old);
};

function choose({ numbers: { seri_no, sira_no }, ...order }: Entry): void {
  const numbers = { siparis_seri_no: [seri_no], siparis_sira_no: [sira_no] };
  selectOrders(
    isBranchOrder(order)
      ? { ...OF_BRANCH, ...numbers, depoid_kaynak: MAIN, depoid_hedef: BRANCH }
      : {
          ...{
            ...OF_CUSTOMER,
            ...numbers,
            depoid: order.fields?.depoid ?? '',
            cari_kodu: CUSTOMER,
          },
          doviz_id: idFor(glbPelmorUser, 'DOVIZ', 1),
        },
  );
}

/** Delivers a part of an order, or confirms as a branch what has arrived of it. */
const deliver: Step = async ({ oneOf, below, say }) => {
  const order = oneOf(booked().filter((entry) => deliveryOf(entry)));
  // `earlier` knows only booked deliveries, so an order with one that still waits is passed over:
  // what is open could not be reckoned.
  if (!order || (await allWaiting()).some((entry) => entry.order === order)) return;
  const earlier = booked().filter((entry) => entry.order === order);
  const confirms = isBranchOrder(order) && earlier.length > 0 && below(2) === 0;
  // With `deliveredBy` at 4 of 10 ordered, a delivery finds 6 open and a confirmation 4.
  const openOf = (item: string, ordered: number) => {
    const arrived = deliveredBy(earlier, item);
    return round(confirms ? arrived : ordered - arrived);
  };
  const part = confirms ? CONFIRMATION : (deliveryOf(order) as Part);
  say(`${part.name} of ${order.name} ${order.id}`);
  choose(order);
  // With nothing open the document must not even begin, and the message has to say that the order
  // is no longer open.
  if (![...order.goods].some(([item, ordered]) => openOf(item, ordered) > 0)) {
    return expect(begin(part.kind, {}, CUSTOMER)).rejects.toThrow('artık açık değil');
  }
  const document = await begin(part.kind, {}, CUSTOMER);
  const { draft } = document;
  setOpenDocument(draft);

  // Adds up in base units, whatever unit a line has: 2 of factor 12 and 3 of factor 1 make 27.
  // Rounding at each addition keeps the sum comparable by `toBe`.
  const sum = (item: string, member: 'miktar' | 'sip_miktar') =>
    draft.stok_listesi
      .filter((line) => line.stok_kodu === item)
      .reduce((total, line) => round(total + Number(line[member]) * line.birim_katsayi), 0);
  const goods = new Map<string, number>();
  for (const [item, ordered] of order.goods) {
    const open = sum(item, 'sip_miktar');
    expect(open, `open of ${item}`).toBe(openOf(item, ordered));
    for (const line of draft.stok_listesi.filter((it) => it.stok_kodu === item)) {
      const quantity = round(Number(line.sip_miktar) * oneOf([0, 0.5, 1]));
      await draft.sipMiktarKarsila(line, quantity);
      if (below(4) === 0) draft.satirSil(line);
    }
    goods.set(item, sum(item, 'miktar'));
    say(`  ${goods.get(item)} of ${open} ${item}`);
  }
  await keep({ ...part, order }, document, goods);
};

async function send(): Promise<void> {
  for (const tip of new Set((await allWaiting()).map(({ kind }) => kind.stored.tip))) {
    await veri_gonder_tt(tip);
  }
}

const upload: Step = async (walker) => {
  const { oneOf, say, below } = walker;
  const all = await allWaiting();
  if (all.length === 0) return;
  if (below(2) === 0) {
    say('upload of much that is bad');
    const uuids = all.map(({ uuid }) => uuid);
    const good = await withHalfBad(office, walker, uuids, send);
    expect(booked().map(({ uuid }) => uuid)).toEqual(expect.arrayContaining(good));
    return;
  }
  // A back office never sends back what it has booked.
  const isUnsure = (await waiting(BEKLIYOR)).length > 0;
  // `undefined` is an upload without a fault. While some documents have no answer yet, 'refuse'
  // gives way to 'drop'.
  const kind = oneOf([undefined, 'drop', 'drop-after', isUnsure ? 'drop' : 'refuse'] as const);
  say(`upload${kind ? `, with ${kind}` : ''}`);
  if (kind) office.misbehave([{ kind, method: 'pelmor_veri_gonder_v2' }]);
  await send();
};

/** Brings the back office's figures, with what it lacks on top. */
async function download(anew: boolean): Promise<void> {
  const veri_tipleri = [DB_TABLES.stok_miktar];
  const result = await downloadData({ veri_tipleri, storeTime: false, anew, starter: 'user' });
  expect(result.failure).toBe('');
  const figures = inOffice();
  for (const entry of await waiting(AKTARILMADI)) {
    if (!entry.isBookedThere) figures.move(entry, entry.goods);
  }
  // Nobody can say whether the back office has these: what the device knows stays.
  for (const { from, to, goods, isBookedThere } of await waiting(BEKLIYOR)) {
    // Runs before `device` is replaced below, since it reads the old figures. A part can lack one
    // of its warehouses, which the test of `depo` allows for.
    for (const depo of isBookedThere ? [] : [from, to]) {
      for (const item of goods.keys()) if (depo) figures.set(depo, item, device.at(depo, item));
    }
  }
  device = figures;
}

const refresh: Step = async ({ below, say }) => {
  const anew = below(3) === 0;
  say(`download${anew ? ' of everything' : ''}`);
  await download(anew);
};

async function compare(): Promise<void> {
  const onDevice = new Figures();
  for (const row of await db.rows<{ depo_kodu: string; stokkodu: string; miktar: number }>(
    'SELECT * FROM stok_miktar',
  )) {
    onDevice.set(row.depo_kodu, row.stokkodu, row.miktar);
  }
  const atOffice = inOffice();
  // A copy, so that `opening` stays. Each booked entry counts here, also one with `isBookedThere`,
  // which reaches `device` only by a download.
  const expected = new Figures(opening);
  for (const entry of booked()) expected.move(entry, entry.goods);
  for (const item of ITEMS) {
    for (const depo of WAREHOUSES) {
      const place = `${item} in ${depo}`;
      expect(onDevice.at(depo, item), `${place}, on the device`).toBe(device.at(depo, item));
      expect(atOffice.at(depo, item), `${place}, in the office`).toBe(expected.at(depo, item));
    }
  }
}

test.each(rounds(8))('goods add up on random days: $seed, $system', async ({ seed, system }) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  office.reset();
  // Recoding follows the reset, as it starts from the old codes, and comes before the download, so
  // that the device only hears of the new ones.
  for (const [n, to] of ITEMS.entries()) {
    office.change({ change: 'recode', table: 'STOKLAR', from: String(FOUND[n]?.stok_kodu), to });
  }
  signIn(system);
  await openMemoryStore();
  await downloadData({ veri_tipleri: [], storeTime: true, starter: 'user' });
  // Seeds vary the settings: seed 5 sets each `aynikodlu_` setting to 1 and
  // `ondalik_basamak_miktar` to 2, while seed 6 sets them all to 0.
  const merges = ['satis', 'siparis', 'aracyb', 'deposevk', 'sarfevrak', 'subesiparis'];
  layOver({
    ...Object.fromEntries(merges.map((kind) => [`aynikodlu_${kind}`, seed % 2])),
    ondalik_basamak_miktar: seed % 3,
    depo_miktarkontrol_satis: 2,
    depo_miktarkontrol_aracyuklebosalt: 2,
    depo_miktarkontrol_deposevk: 2,
    yetki_aracb_miktar_degistir: 0,
    yetki_risklimiti: 0,
  });
  entries = [];
  opening = inOffice();
  device = inOffice();

  const writing = [write(MOVES), write(MOVES), write(MOVES), write([...ORDERS.keys()])];
  // A step that stands here more than once is drawn more often: writing has 4 of the 12 places.
  const steps = [...writing, change, change, remove, deliver, deliver, upload, upload, refresh];
  const later = (step: Step): Step => {
    return (walker) => {
      // The back office tells what has changed by the second.
      vi.advanceTimersByTime(2000);
      return step(walker);
    };
  };
  await walk(seed, STEPS, steps.map(later), compare);

  vi.advanceTimersByTime(2000);
  await send();
  expect(await allWaiting()).toEqual([]);
  await download(false);
  await compare();
  vi.useRealTimers();
});
