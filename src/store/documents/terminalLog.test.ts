/*
 * Exercises the LOG table through a database opened anew for each test. Terminal exchanges go in
 * through `terminal_hareket_log` and are read back as raw rows, so masking and trimming are
 * checked on what is stored. The vehicle entry instead travels as a statement inside the
 * transactions that save and delete its document.
 */
import { beforeEach, expect, test } from 'vitest';
import { storedAs } from '../../domain/storedKinds';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { evrak_sil, saveDocument } from './documents';
import {
  son_aracyb_har_kaydet,
  son_aracyb_har_sil,
  son_aracyb_har_tarih_getir,
  terminal_hareket_log,
} from './terminalLog';

beforeEach(async () => void (await openMemoryStore()));

test('the log of the payment terminal keeps no secret and no picture, and stays small', async () => {
  const request = { Pin: 4711, Sale: { Total: 12.5 }, Login: [{ Password: 'geheim' }] };
  await terminal_hareket_log('PAVOPAY_REQUEST', {
    url: 'http://10.0.0.5/Sale',
    data: JSON.stringify({ body: JSON.stringify(request), ReceiptImage: 'iVBORw0KGgo' }),
  });
  // Text before the first brace is masked apart from the JSON after it, so 99 survives here.
  await terminal_hareket_log('PAVOPAY_RESPONSE', { data: '500\n{"Password":"geheim","Code":99}' });
  await terminal_hareket_log('PAVOPAY_RESPONSE', { data: 'Pin=4711 {"Code":98}' });
  // Unparsable JSON that names a secret is replaced whole.
  await terminal_hareket_log('PAVOPAY_RESPONSE', { data: 'cut off: {"Fingerprint":"geheim' });
  const details = (await db.rows('SELECT log_detay FROM LOG ORDER BY id')).map((it) =>
    String(it.log_detay),
  );
  expect(details.join()).not.toMatch(/4711|geheim|iVBOR/);
  expect(details[0]).toContain('12.5');
  expect(details[1]).toContain('99');

  for (let n = 0; n < 510; n++)
    await terminal_hareket_log('PAVOPAY_REQUEST', { data: 'x'.repeat(n * 100) });
  const size = await db.row('SELECT count(*) AS n, max(length(log_detay)) AS longest FROM LOG');
  // Trimming counts per log type: of 511 requests 500 stay, plus the 3 responses.
  expect(size?.n).toBe(503);
  expect(size?.longest).toBeLessThan(21_000);
});

test('a vehicle load is noted with its document and forgotten with it', async () => {
  const type = 'EVRAK_KAYIT_ARACY';
  expect(await son_aracyb_har_tarih_getir(type)).toBeUndefined();
  const load = { seri_no: 'ARY', sira_no: 1, islem_tipi: 1, uuid: '' };
  // The entry finds the document's id by `uuid`, so the row must already be stored when it runs.
  const id = await saveDocument(storedAs.DEPO_SEVK, load, ({ uuid }) => ({
    statements: [son_aracyb_har_kaydet(type, uuid, '2026-03-05 09:07:03')],
  }));
  expect(await son_aracyb_har_tarih_getir(type)).toBe('2026-03-05 09:07:03');
  await evrak_sil(id, { statements: [son_aracyb_har_sil(type, id)] });
  expect(await son_aracyb_har_tarih_getir(type)).toBeUndefined();
});
