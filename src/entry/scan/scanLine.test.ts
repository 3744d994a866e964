/*
 * Runs barkod_okut against an in-memory store and a real SaleDocument, while the dialogs and the
 * popup that adds a line are replaced by functions that record into `seen`. A scan notes the open
 * document when it is read, waits its turn in the `scans` queue, and only then is checked, looked
 * up and added. The tests therefore open a document before scanning, and await either the scan
 * itself or scans.idle() before they look at what was recorded.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { BaseDocument } from '../../document/document';
import { header, rules, setUpUser } from '../../document/fixture';
import { setOpenDocument } from '../../document/open';
import { SaleDocument } from '../../document/sale';
import type { EvrakGirdisi } from '../../document/types';

import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { barkod_okut, scanModesOf, scans } from './scanLine';

/**
 * vi.mock calls are moved above the imports, so what their factories use has to be hoisted too.
 */
const seen = vi.hoisted(() => ({
  alerts: [] as string[],
  added: [] as unknown[][],
  // Awaited before a line is recorded: a test can delay a scan here, make it fail, or change the
  // open document under it.
  adding: async (_: string) => {},
}));
vi.mock('../../ui/dialogs', () => ({
  showAlert: async (text: string) => void seen.alerts.push(text),
  dbErrorHandler: async ({ message }: Error) => void seen.alerts.push(message),
  createWarningVibration: () => void seen.alerts.push('beep'),
}));
vi.mock('../../ui/choose', () => ({}));
// Records the quantity that the popup is given: undefined means that the user would be asked for
// it.
vi.mock('../line/addLine', () => ({
  popupHandler: async ({ stok_kodu, miktar }: Record<string, unknown>, barkod: string) => {
    await seen.adding(barkod);
    seen.added.push([stok_kodu, miktar]);
  },
}));

const SU = '8690001';
const KUM = '8690002';
/** 1.25 kg */
const ET = '2700001012504';

// EURO has no currency, C2 has an agreed range that holds only SU, and for ET just the first seven
// digits of its barcode are stored, without the weight.
beforeAll(async () => {
  await openMemoryStore();
  for (const row of [
    `DOVIZ (id, kur_no, sembol, carpan) VALUES (1, 1, 'TL', 1)`,
    `STOK_BIRIMLERI (id, birim_adi) VALUES (1, 'ADET')`,
    `STOKLAR (id, stok_kodu, doviz_kur_no) VALUES (1, 'SU', 1), (2, 'KUM', 1), (3, 'ET', 1), (4, 'EURO', NULL)`,
    `BARKOD_TANIMLARI (id, bar_kodu, stok_kodu, birim)
     VALUES (1, '${SU}', 'SU', 1), (2, '${KUM}', 'KUM', 1), (3, '2700001', 'ET', 1), (4, '8690009', 'EURO', 1)`,
    `terazi_barkod (id, barkod_tip, baslangic_degeri) VALUES (1, 19, '27')`,
    `CARI_STOK_TEMIN (id, cari_kodu, stok_kodu, temin_tip) VALUES (1, 'C2', 'SU', 1)`,
  ]) {
    await db.run(`INSERT INTO ${row}`);
  }
  await loadCachedData();
});

function open(evrak: Partial<EvrakGirdisi> = {}, keepsToRange = true): BaseDocument {
  const document = new SaleDocument(header(evrak), rules({ keepsToRange }));
  setOpenDocument(document);
  return document;
}

beforeEach(() => {
  setUpUser();
  // The recorders look up these properties at each call, so fresh arrays are enough to separate
  // the tests.
  Object.assign(seen, { alerts: [], added: [], adding: async () => {} });
});

test('a scan brings along how many are added without asking', async () => {
  const modes = scanModesOf(open());
  await barkod_okut(SU);
  await barkod_okut(ET);
  // scanModesOf returns the very object that it keeps for the document, so the change reaches the
  // next scans. SU then comes with a quantity of 1, but ET keeps its weight of 1.25.
  modes.hizli_stok_ekle = true;
  await barkod_okut(SU);
  await barkod_okut(ET);
  expect(seen).toMatchObject({
    added: [
      ['SU', undefined],
      ['ET', 1.25],
      ['SU', 1],
      ['ET', 1.25],
    ],
    alerts: [],
  });
});

test('scans are taken in their order, and one that fails holds up nobody', async () => {
  open();
  let pause = 20;
  seen.adding = async (barkod) => {
    // The waits shrink from 15 to 10, 5 and 0 ms, so scans that ran side by side would finish in
    // the reverse order.
    pause -= 5;
    await new Promise((resolve) => setTimeout(resolve, pause));
    if (barkod === ET) throw new Error('full');
  };
  for (const barkod of [SU, ET, KUM, SU]) void barkod_okut(barkod);
  await scans.idle();
  expect(seen.added.map(([stok_kodu]) => stok_kodu)).toEqual(['SU', 'KUM', 'SU']);
  expect(seen.alerts).toEqual(['beep', 'full']);
});

test('a new price list waits for the scans before it, and those behind it wait for the list', async () => {
  open();
  seen.adding = () => new Promise((resolve) => setTimeout(resolve, 5));
  void barkod_okut(SU);
  void scans.add(async () => void seen.added.push(['list']));
  void barkod_okut(KUM);
  await scans.idle();
  expect(seen.added.map(([what]) => what)).toEqual(['SU', 'list', 'KUM']);
});

test.each([
  ['a sale', true, ['beep', expect.stringMatching(/^KUM\nStok, bu carinin/)]],
  ['a planned sale', false, []],
])('%s to a customer with an agreed range', async (_, keepsToRange, alerts) => {
  // Without keepsToRange the range is not even looked up, and KUM is added as well as SU.
  open({ cari_kodu: 'C2' }, keepsToRange);
  setUpUser({ barkod_stok_ekle: 1, yetki_stok_karti_ekle: 1 });
  await barkod_okut(SU);
  await barkod_okut(KUM);
  expect(seen.alerts).toEqual(alerts);
  expect(seen.added).toHaveLength(alerts.length > 0 ? 1 : 2);
});

test('while containers are taken back, no item is added', async () => {
  // In this mode the scan goes to depozitoIadeCagir and ends there, whether or not that finds
  // something; the item itself is not looked up.
  scanModesOf(open()).depozito_iade = true;
  await barkod_okut(SU);
  expect(seen).toMatchObject({
    added: [],
    alerts: ['beep', 'Girilen barkoda ait depozito stoku bulunamadı!'],
  });
});

test('what was scanned into a document that was dropped does not come into the next', async () => {
  open();
  // Both scans belong to the first document. SU has passed the check when the next document opens,
  // so it is still added; KUM comes to the check afterwards and is dropped without an alert.
  seen.adding = async () => void open();
  for (const barkod of [SU, KUM]) void barkod_okut(barkod);
  await scans.idle();
  expect(seen).toMatchObject({ added: [['SU', undefined]], alerts: [] });
});

test.each([
  [{ isClosed: true }, 'Evrak kaydediliyor.'],
  [{ isCollecting: true }, 'Tahsilat alınıyor.'],
])(
  'what is scanned while the document is stored or paid is refused, and said: %j',
  async (state, why) => {
    Object.assign(open(), state);
    await barkod_okut(SU);
    expect(seen.added).toEqual([]);
    expect(seen.alerts).toEqual(['beep', `Okutulan barkod alınmadı. ${why}`]);
  },
);

test("in a count, and only there, the device's own scanner adds one without asking", async () => {
  open();
  await barkod_okut(SU, true);
  // Both conditions must hold, a counting document and the built-in scanner. A weighed item has
  // its quantity from the barcode and gets 1.25, not 1.
  setOpenDocument(new SaleDocument(header(), rules({ countsScans: true })));
  await barkod_okut(SU);
  await barkod_okut(SU, true);
  await barkod_okut(ET, true);
  expect(seen.added.map(([, miktar]) => miktar)).toEqual([undefined, undefined, 1, 1.25]);
});

test('an item without a currency is counted, but neither sold nor offered as a new card', async () => {
  open();
  setUpUser({ barkod_stok_ekle: 1, yetki_stok_karti_ekle: 1 });
  await barkod_okut('8690009');
  expect(seen.alerts).toEqual(['beep', expect.stringMatching(/^EURO\nStokun para birimi/)]);
  // Items without a currency are let through only where the document is not traded, as with this
  // rule.
  setOpenDocument(new SaleDocument(header(), rules({ isUnpaid: true })));
  await barkod_okut('8690009');
  expect(seen.added).toEqual([['EURO', undefined]]);
});
