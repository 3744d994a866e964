import { expect, test, vi } from 'vitest';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { glbPelmorUser, layOver } from '../../domain/user';
import { countRenewals, renewSignIn } from '../../platform/network/route';
import { guardPage } from '../../platform/tab';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { online_evrak_detaylar } from '../online/documentLines';
import { deactivateUser, finishSignOut, kickPelmorUser, signIn } from './account';

/**
 * vi.mock is moved above the imports, so the map that its factory uses has to be hoisted too.
 */
const secrets = vi.hoisted(() => new Map<string, string>());
vi.mock('../../platform/secrets', () => ({
  readSecret: async (name: string) => secrets.get(name),
  writeSecret: async (name: string, secret: string) => void secrets.set(name, secret),
}));
vi.stubGlobal('navigator', { onLine: true });
let reply: object = { status: 0, data: [] };
vi.mock('../request', async (original) => ({
  ...(await original()),
  postToBackOffice: async () => JSON.stringify(reply),
}));

test('a sign-out that the device was too full for ends with the next start', async () => {
  const connection = await openMemoryStore();
  layOver({ kullanici_adi: 'rep', parola: 'secret', yerel_sunucu_adresi: 'office' });
  secrets.set('parola', 'secret');
  setlocalstorage('askida_fatura', 'of the rep');
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu) VALUES (1, 'of the rep')`);
  // The password is still there, so this start must wipe nothing.
  await finishSignOut(connection);
  expect(getlocalstorage('askida_fatura')).toBe('of the rep');

  // The wipe empties the storage table first, in a transaction of its own. When that fails, the
  // master data are not touched and `dbok` stays, by which the next start knows that there is work
  // left.
  await db.run(`CREATE TEMP TRIGGER full BEFORE DELETE ON main.storage
                BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // The office refuses him when the server's relay wants a new sign-in, which passes on nothing else.
  await renewSignIn(countRenewals());
  await vi.waitFor(() => expect(glbPelmorUser.kullanici_adi).toBe(''));
  // Gives back the promise of the sign-out that has already begun, so the trigger is dropped only
  // after that one has ended.
  await kickPelmorUser(true);
  log.mockRestore();
  await db.run('DROP TRIGGER full');

  await finishSignOut(connection);
  expect(getlocalstorage('askida_fatura')).toBe('');
  expect(await db.rows('SELECT 1 FROM CARI_HESAPLAR')).toEqual([]);
});

test('what a deactivated user has left is there for him alone, also after the next start', async () => {
  const connection = await openMemoryStore();
  layOver({ kullanici_adi: 'rep', parola: 'secret', yerel_sunucu_adresi: 'office' });
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu) VALUES (1, 'of the rep')`);
  // The open document is finished first.
  guardPage(true);
  // The caller gets its answer at once, while the sign-out itself waits for the page to be free:
  // the password must still be there.
  expect(await online_evrak_detaylar('IRS', '1')).toEqual({ outcome: 'signedOut' });
  expect(glbPelmorUser.parola).toBe('secret');
  guardPage(false);
  await vi.waitFor(() => expect(glbPelmorUser).toMatchObject({ kullanici_adi: '', parola: '' }));
  // The mark of a deactivated user makes this start open the databases without wiping them.
  await finishSignOut(connection);

  const customersFor = async (kullanici_adi: string) => {
    reply = { status: 1, tum_veri_sil: 1, data: [{ kullanici_adi, parola: 'secret' }] };
    const server = { yerel_sunucu_adresi: 'office', uzak_sunucu_adresi: '' };
    const form = { musteri_no: '', kullanici_adi, parola: 'secret', beni_hatirla: false };
    expect(await signIn({ ...form, ...server })).toEqual({ outcome: 'signedIn' });
    return db.rows('SELECT 1 FROM CARI_HESAPLAR');
  };
  // Nobody is signed in by now, so both calls have to return early. Else they would write a mark
  // with an empty user name, and the rep's own sign-in would take the data for somebody else's and
  // wipe them.
  await Promise.all([deactivateUser(), deactivateUser()]);
  setlocalstorage('son_veri_tarihi_', '2026-01-01');
  expect(await customersFor('rep')).toHaveLength(1);
  expect(getlocalstorage('son_veri_tarihi_'), 'his rights were reset').toBe('');
  await deactivateUser();
  // Same server but another name: the mark doesn't match the new owner, so signIn wipes before it
  // goes on.
  expect(await customersFor('another')).toEqual([]);
});

test('a sign-in that the device has no room for is told of as that', async () => {
  await openMemoryStore();
  // The office accepts the user here, and only writing to the device fails. That must not look
  // like a wrong password or a missing connection.
  await db.run(`CREATE TEMP TRIGGER full BEFORE INSERT ON main.storage
                BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const server = { yerel_sunucu_adresi: 'office', uzak_sunucu_adresi: '' };
  const form = { musteri_no: '', kullanici_adi: 'rep', parola: 'secret', beni_hatirla: false };
  reply = { status: 1, data: [{ kullanici_adi: 'rep', parola: 'secret' }] };
  expect(await signIn({ ...form, ...server })).toMatchObject({ outcome: 'notStored' });
  log.mockRestore();
  await db.run('DROP TRIGGER full');
  // The failed attempt leaves nothing behind that blocks the same form once there is room.
  expect(await signIn({ ...form, ...server })).toEqual({ outcome: 'signedIn' });
});
