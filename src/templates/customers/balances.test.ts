/*
 * Checks the exact text of the balance alert against a database in memory, for users with and
 * without risk limits. The alert is replaced by a mock, whose last call is compared.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { layOver } from '../../domain/user';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { showAlert } from '../../ui/dialogs';
import { cari_bakiye_getir } from './balances';

vi.mock('../../ui/dialogs', async (original) => ({
  ...(await original<object>()),
  showAlert: vi.fn(async () => undefined),
}));

beforeAll(async () => {
  await openMemoryStore();
  // Three decimals apply to the remaining limit only: 1000 less 250.5 is shown as 749.500, while
  // the balance keeps two, 250.50.
  layOver({ ondalik_basamak_fiyat: 3 });
});

// An empty balance is shown as 0 and leaves the whole limit, and a limit of 0 leaves nothing.
test.each([
  [1, 250.5, 1000, 'Ali\nBakiye : 250.50 TL\nRisk Limiti : 1000.00 TL\nKalan Limit : 749.500 TL'],
  [1, -20, 1000, 'Ali\nBakiye : -20.00 TL\nRisk Limiti : 1000.00 TL\nKalan Limit : 1020.000 TL'],
  [1, '', 1000, 'Ali\nBakiye : 0 TL\nRisk Limiti : 1000.00 TL\nKalan Limit : 1000.000 TL'],
  [1, 5, 0, 'Ali\nBakiye : 5.00 TL\nRisk Limiti : 0.00 TL\nKalan Limit : 0 TL'],
  [0, 1, 1000, 'Ali\nBakiye : 1.00 TL\nRisk Limiti Uygulanmıyor'],
])(
  'the balance, with risk limits %i, of %s owed',
  async (yetki_risklimiti, bakiye, risklimiti, text) => {
    layOver({ yetki_risklimiti });
    await db.run('DELETE FROM CARI_HESAPLAR');
    await db.run('INSERT INTO CARI_HESAPLAR (cari_kodu, bakiye, risklimiti) VALUES (?, ?, ?)', [
      'C1',
      bakiye,
      risklimiti,
    ]);
    await cari_bakiye_getir('C1', 'Ali');
    expect(showAlert).toHaveBeenLastCalledWith(text);
    // The table holds only C1, so C2 is reported as unknown.
    await cari_bakiye_getir('C2', 'Can');
    expect(showAlert).toHaveBeenLastCalledWith('Cari Bulunamadı');
  },
);
