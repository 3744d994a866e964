/*
 * Checks that a scan arriving while a quantity dialog is open is not lost when the typed number is
 * applied. The dialog is replaced by one that scans first and then answers 5, and both the
 * editor's dialog and the older count's run through it.
 */
import { expect, test, vi } from 'vitest';
import { BaseDocument } from '../../document/document';
import { header, rules, setUpUser, sources, stock } from '../../document/fixture';
import type { StokItem } from '../../document/types';
import type { EntryStock } from '../../entry/line/lineEntry';
import { miktarDegistir } from '../../flow/lines/lineDialogs';
import { openMemoryStore } from '../../store/memoryStore';
import { stokeklepopup_deposayim_ok } from './countedLines';
import { deposayim_stokmiktardegistir } from './lineDialogs';

/**
 * vi.mock is moved above the imports, so what its factory uses must be hoisted too.
 */
const screen = vi.hoisted(() => ({ scan: async (): Promise<unknown> => undefined }));
vi.mock('../../ui/askValues', () => ({
  askValues: async () => {
    await screen.scan();
    return ['5'];
  },
}));

const count = (document: BaseDocument) =>
  stokeklepopup_deposayim_ok(document, { stok_kodu: 'S1', birim1_adi: 'ADET' } as EntryStock, {
    miktar: 1,
    birim: 'ADET',
    barkod: '',
  });

test.each([
  ['an editor', miktarDegistir, (document: BaseDocument) => document.satirEkle(stock(), 1)],
  ['the older count', deposayim_stokmiktardegistir, count],
])('what is scanned in %s while its quantity is typed comes on top', async (_, ask, scan) => {
  await openMemoryStore();
  setUpUser();
  const document = new BaseDocument(header(), rules(), {}, sources());
  await scan(document);
  // Set after the first scan, so the second one happens inside the dialog.
  screen.scan = () => scan(document);
  await ask(document, document.stok_listesi[0] as StokItem);
  // One piece is there when the dialog opens, one is scanned meanwhile, and 5 is typed: 5 + 1 = 6,
  // still on a single line.
  expect(document.stok_listesi.map(({ miktar }) => miktar)).toEqual([6]);
});
