/*
 * Runs the label flow from barcode to printer against a memory store with one item, while mocks
 * answer the dialogs and record what would be sent. The store, the bindings, the settings and the
 * group remembered by the flow carry over from test to test; only the recorded sends are cleared
 * in between.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { layOver } from '../../domain/user';
import { storeDesigns } from '../../print/labels/fixture';
import { bindPrinter, DOCUMENT_LABEL, labelGroups } from '../../print/printers/bindings';
import { sendLabels } from '../../print/transports/send';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { askChoices } from '../../ui/askChoices';
import { askValues } from '../../ui/askValues';
import { evrak_etiket_yazdir, scanbarcode_etiket_islem } from './labelFlow';

vi.mock('../../ui/dialogs', () => ({ showAlert: vi.fn(async () => undefined) }));
vi.mock('../../ui/waiting', () => ({
  coveredUntilBack: async (work: Promise<unknown>) => ({ result: await work }),
}));
vi.mock('../../ui/askValues', () => ({ askValues: vi.fn() }));
vi.mock('../../ui/askChoices', () => ({ askChoices: vi.fn() }));
// The factory imports Queue itself because vitest lifts vi.mock above the imports. The making
// queue is a real one, so scans still pass through it; there is no add, so these tests can only
// take the direct way to the printer.
vi.mock('./queueButton', async () => {
  const { Queue } = await import('../../base/queue');
  return { labelQueue: { admit() {}, making: new Queue() } };
});
vi.mock('../../print/transports/send', () => ({ sendLabels: vi.fn(async () => undefined) }));

const PRINTER = { tipi: '1', adi: 'Etiket Yazıcısı', adresi: '0' };

// The rows go in before loadCachedData, which could not find them otherwise. The price belongs to
// depo_kodu '2', the same warehouse that etiket_fiyat_depo names.
beforeAll(async () => {
  await openMemoryStore();
  await storeDesigns('A', 'B');
  const rows = [
    'DOVIZ (id, kur_no, carpan) VALUES (1, 0, 1)',
    `STOK_BIRIMLERI (id, birim_adi) VALUES (7, 'ADET')`,
    `STOKLAR (stok_kodu, stok_adi, birim1_adi) VALUES ('E', 'ELMA', 'ADET')`,
    `BARKOD_TANIMLARI (bar_kodu, stok_kodu, birim) VALUES ('E1', 'E', 7)`,
    `STOK_SATIS_FIYAT_LISTELERI (stok_kodu, sira_no, depo_kodu, fiyat, doviz_kur_no) VALUES ('E', 1, '2', 5, 0)`,
  ];
  await db.batch(rows.map((values) => ({ sql: `INSERT INTO ${values}` })));
  layOver({ etiket_fiyat_depo: '2', etiket_baski_miktar_sor: 0 });
  await loadCachedData();
});
beforeEach(() => {
  vi.mocked(sendLabels).mockClear();
});

test('the group that was chosen serves all labels, until it has lost its designs', async () => {
  for (const group of ['A', 'B']) labelGroups.bind(group, { ...PRINTER, adresi: group });
  // The first answer picks A, which serves two scans. Without its designs the third scan fails and
  // the group is forgotten, so the fourth goes to B. The failed scan sends nothing: four scans,
  // three sends.
  vi.mocked(askChoices).mockResolvedValueOnce([0]).mockResolvedValueOnce([1]);
  for (let n = 0; n < 2; n++) expect(await scanbarcode_etiket_islem('E1')).toBe(true);
  await db.run("DELETE FROM KULLANICI_YAZICISABLONLARI WHERE grup_adi = 'A'");
  expect(await scanbarcode_etiket_islem('E1')).toBe(false);
  expect(await scanbarcode_etiket_islem('E1')).toBe(true);
  const printers = vi.mocked(sendLabels).mock.calls.map(([{ adresi }]) => adresi);
  expect(printers).toEqual(['A', 'A', 'B']);
});

test('1.000 copies are a thousand', async () => {
  labelGroups.bind('B', { ...PRINTER, adresi: 'B' });
  // At 0 the flow would take one copy without asking, and the typed text would never be read.
  layOver({ etiket_baski_miktar_sor: 1 });
  vi.mocked(askChoices).mockResolvedValue([0]);
  vi.mocked(askValues).mockResolvedValueOnce(['1.000']);
  expect(await scanbarcode_etiket_islem('E1')).toBe(true);
  // The third argument is the number of copies. Had the dot been read as a decimal point, it would
  // be 1.
  expect(vi.mocked(sendLabels).mock.calls[0]?.[2]).toBe(1000);
});

test("a warehouse document's label is read from Base64 too", async () => {
  bindPrinter(DOCUMENT_LABEL, PRINTER);
  await evrak_etiket_yazdir('MKBPL', 17);
  // The series and number are joined with @, and ^FD and ^FS enclose the data of a ZPL field.
  expect(vi.mocked(sendLabels).mock.calls[0]?.[1].join()).toContain('^FDMKBPL@17^FS');
});
