import { expect, test, vi } from 'vitest';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { glbPelmorUser, layOver } from '../../domain/user';
import { guardPage } from '../../platform/tab';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { online_evrak_detaylar } from '../online/documentLines';
import { finishSignOut, kickPelmorUser } from './account';

const secrets = vi.hoisted(() => new Map<string, string>());
vi.mock('../../platform/secrets', () => ({
  readSecret: async (name: string) => secrets.get(name),
  writeSecret: async (name: string, secret: string) => void secrets.set(name, secret),
}));
vi.mock('../request', async (original) => ({
  ...(await original()),
  postToBackOffice: async () => JSON.stringify({ status: 0, data: [] }),
}));

test('a sign-out that the device was too full for ends with the next start', async () => {
  const connection = await openMemoryStore();
  layOver({ kullanici_adi: 'rep', parola: 'secret', yerel_sunucu_adresi: 'office' });
  secrets.set('parola', 'secret');
  setlocalstorage('askida_fatura', 'of the rep');
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu) VALUES (1, 'of the rep')`);
  await finishSignOut(connection);
  expect(getlocalstorage('askida_fatura')).toBe('of the rep');

  await db.run(`CREATE TEMP TRIGGER full BEFORE DELETE ON main.storage
                BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  await kickPelmorUser(false);
  log.mockRestore();
  await db.run('DROP TRIGGER full');

  await finishSignOut(connection);
  expect(getlocalstorage('askida_fatura')).toBe('');
  expect(await db.rows('SELECT 1 FROM CARI_HESAPLAR')).toEqual([]);
});

test('a user whom a control count finds deactivated keeps the master data, also after the next start', async () => {
  const connection = await openMemoryStore();
  layOver({ kullanici_adi: 'rep', parola: 'secret', yerel_sunucu_adresi: 'office' });
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu) VALUES (1, 'of the rep')`);
  // The open document is finished first.
  guardPage(true);
  expect(await online_evrak_detaylar('IRS', '1')).toEqual({ outcome: 'signedOut' });
  expect(glbPelmorUser.parola).toBe('secret');
  guardPage(false);
  await vi.waitFor(() => expect(getlocalstorage('pasife_alindi')).toBe('1'));
  expect(glbPelmorUser).toMatchObject({ kullanici_adi: '', parola: '' });

  await finishSignOut(connection);
  expect(await db.rows('SELECT 1 FROM CARI_HESAPLAR')).toHaveLength(1);
});
