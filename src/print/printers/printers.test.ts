/*
 * Exercises binding from the stored designs to local storage: `tasarimlariGetir` lists the rows,
 * their `bind` writes printers, and `deletePrinter` takes them away again. Every test starts with
 * the same seven rows and two saved printers, and the rows' order matters because several tests
 * pick printers by index.
 */
import { beforeEach, expect, test } from 'vitest';
import { getlocalstorage } from '../../base/storage';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { labelGroups, transferGroups } from './bindings';
import { type DesignRow, tasarimlariGetir } from './designRows';
import { deletePrinter, seciliYaziciIdxGetir, yazicilariKaydet } from './savedPrinters';

const MOBILE = { tipi: '0', adi: 'Mobil', adresi: '02:00:00:00:00:01' };
const OFFICE = { tipi: '1', adi: 'Ofis', adresi: '0' };

let rows: DesignRow[];

beforeEach(async () => {
  await openMemoryStore();
  // The two rows for target 0 become one, 16 is skipped, and 8 and 9 merge into a single RAF
  // group. 999 is no known target, so it appears as a label group.
  await db.run(`INSERT INTO KULLANICI_YAZICISABLONLARI (hedef_yazici, grup_adi) VALUES
    (14, ''), (0, ''), (0, NULL), (16, ''), (999, 'YENİ'), (8, 'RAF'), (9, 'RAF'), (7, 'MERKEZ'), (7, 'ŞUBE')`);
  rows = await tasarimlariGetir();
  yazicilariKaydet([MOBILE, OFFICE]);
});

const stored = (key: string): unknown => JSON.parse(getlocalstorage(key));

test('single targets come first, then each group once, then the built-in design', () => {
  expect(rows.map(({ label }) => label)).toEqual([
    'Fatura Yazıcısı',
    'Evrak Etiketi Yazıcısı',
    'Etiket Grubu',
    'MERKEZ (Deposevk Grubu)',
    'ŞUBE (Deposevk Grubu)',
    'RAF (Etiket Grubu)',
    'Depo Sevk Ön İzleme',
  ]);
});

test('a name that transfers and labels share is bound for each of them', async () => {
  await db.run("INSERT INTO KULLANICI_YAZICISABLONLARI (hedef_yazici, grup_adi) VALUES (7, 'RAF')");
  const shared = (await tasarimlariGetir()).filter(({ label }) => label.startsWith('RAF'));
  // Transfers are target 7 and sort before labels, so the transfer group gets the office printer
  // and the label group the mobile one.
  for (const [n, row] of shared.entries()) row.bind([OFFICE, MOBILE][n] ?? OFFICE);
  expect([transferGroups, labelGroups].map((it) => it.printer('RAF')?.adi)).toEqual([
    'Ofis',
    'Mobil',
  ]);
});

test("binding writes a target's keys, or replaces its group's entry", () => {
  transferGroups.bind('ŞUBE', MOBILE, { sablon_adi: 'SEVK' });
  transferGroups.makeCurrent('ŞUBE');
  // Rebinding ŞUBE resets its `sablon_adi` to blank but keeps its place ahead of MERKEZ, and the
  // current group in `deposevk_adi` survives.
  for (const row of rows) row.bind(OFFICE);

  const keys = ['fatura_yazici_tipi', 'etiket_yazici_adi2', 'depo_sevk_onizleme_yazici_adresi'];
  expect(keys.map((key) => getlocalstorage(`yazici_${key}`))).toEqual(['1', 'Ofis', '0']);
  const printer = { yazici_tipi: '1', yazici_adi: 'Ofis', yazici_adresi: '0' };
  expect(stored('deposevk_yazici_ayarlari')).toEqual({
    deposevk_adi: 'ŞUBE',
    items: ['ŞUBE', 'MERKEZ'].map((deposevk_adi) => ({
      deposevk_adi,
      sablon_adi: '',
      sablon_id: '',
      ...printer,
    })),
  });
  expect(stored('etiket_yazici_ayarlari')).toEqual({
    items: ['YENİ', 'RAF'].map((etiketYaziciGrupAdi) => ({ etiketYaziciGrupAdi, ...printer })),
  });
});

test('deleting a printer unbinds its rows alone; the last one takes unlisted groups along', () => {
  // Even rows get the mobile printer and odd rows the office one. ESKİ is bound directly and has
  // no row in the list.
  for (const [n, row] of rows.entries()) row.bind(n % 2 ? OFFICE : MOBILE);
  labelGroups.bind('ESKİ', OFFICE);
  deletePrinter(MOBILE, rows);
  // With the mobile printer gone, the office one moves up to index 0, and -1 marks the rows left
  // without a printer.
  expect(rows.map(seciliYaziciIdxGetir)).toEqual([-1, 0, -1, 0, -1, 0, -1]);
  expect(labelGroups.printer('ESKİ')).toEqual(OFFICE);

  deletePrinter(OFFICE, rows);
  expect(rows.flatMap((row) => row.printer() ?? [])).toEqual([]);
  expect(stored('yazici_listesi')).toEqual([]);
  // RAF was still bound to the last printer and keeps an entry, now without a printer; YENİ and
  // ESKİ are gone from the record.
  expect(labelGroups.record()?.items).toMatchObject([{ etiketYaziciGrupAdi: 'RAF' }]);
});
