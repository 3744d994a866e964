/*
 * Runs `download` from the sync menu against a store in memory, with the dialogs, the page, the
 * upload and the download itself mocked. Each case starts with one sales document in `doc2`;
 * whether the mocked upload removes it decides if the download is called.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { setlocalstorage } from '../../base/storage';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { NEVER } from '../../store/schema/setUp';
import { btn_veri_indir_nwo } from './download';
import { download } from './syncMenu';
import { veri_gonder } from './upload';

// Says yes to both questions, sending first and downloading anyway.
vi.mock('../../ui/dialogs', () => ({ askConfirm: vi.fn(async () => true) }));
vi.mock('../../ui/choose', () => ({ choose: vi.fn() }));
// On another page `download` would return right after the upload.
vi.mock('../../ui/screen', () => ({ currentPage: () => 'workgroup' }));
vi.mock('./download', () => ({ btn_veri_indir_nwo: vi.fn() }));
vi.mock('./upload', () => ({ veri_gonder: vi.fn() }));

beforeEach(async () => {
  await openMemoryStore();
  // Without this it is no first download, and the upload would be skipped.
  setlocalstorage('son_veri_tarihi', NEVER);
  await db.run(`INSERT INTO doc2 (evrakTipi, evrakAktarimDurum) VALUES ('SATIŞ', 0)`);
});

// 'sent' empties `doc2`, so `download` returns after the upload: 0 calls. 'refused' leaves the
// row, the second question is confirmed: 1 call.
test.each([
  ['sent', 0],
  ['refused', 1],
])('before a first download documents go up; what is %s bars nobody from work', async (end, n) => {
  // The mock is shared by both cases, so calls counted in one would show up in the next.
  vi.mocked(btn_veri_indir_nwo).mockClear();
  vi.mocked(veri_gonder).mockImplementation(async () => {
    if (end === 'sent') await db.run('DELETE FROM doc2');
  });
  await download();
  expect(btn_veri_indir_nwo).toHaveBeenCalledTimes(n);
});
