/*
 * Runs the sign-up checks and the account creation over HTTP against a server started here. The
 * wizard's values are one shared object, reset before each test, whereas the server and its
 * accounts last for the whole run. Tests that create accounts therefore use names of their own,
 * and the one that compares the list of created accounts comes before the one that adds `ada_3`.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { CLOUD_LINK } from '../../../peers/accountService';
import { createServer } from '../../../peers/server';
import { HttpError } from '../../platform/network/failure';
import { kontrol_db, kontrol_kullanici_bilgileri, newAccount, pelmor_create } from './newAccount';
import { passwordStrength } from './passwordStrength';

const { server, port, accountService } = await createServer({ root: import.meta.dirname, port: 0 });
afterAll(() => void server.close());
vi.stubGlobal('navigator', { onLine: true });

/**
 * A deep copy taken before a test can change anything; `beforeEach` copies it again, so nested
 * objects are not shared between tests.
 */
const blank = structuredClone(newAccount);
const sifre = 'mor-Vapur 41 zeytin';
const manager = {
  firma_unvani: 'Ada Gıda',
  email: 'Ada@Firma.com',
  kullanici_adi: 'ada_1',
  sifre,
  sifre_tekrar: sifre,
};

beforeEach(() => {
  vi.stubEnv('VITE_ACCOUNT_SERVICE', `http://127.0.0.1:${port}`);
  Object.assign(newAccount, structuredClone({ ...blank, manager }));
});

// Each row spoils otherwise valid input. The first spoils two fields and expects the message of
// the earlier check; only `demo` passes the local checks and is refused by the service.
test.each([
  [{ firma_unvani: '', email: '' }, 'Firma Ünvanı'],
  [{ kullanici_adi: 'çınar' }, 'Noktalama'],
  [{ sifre_tekrar: 'x' }, 'aynı değil'],
  [{ sifre: 'Zonguldak67', sifre_tekrar: 'Zonguldak67' }, 'güvenli görünmüyor'],
  [{ email: 'ada@firma' }, 'geçersiz'],
  [{ kullanici_adi: 'demo' }, 'kullanılmaktadır'],
])('the first page refuses %o', async (typed, text) => {
  Object.assign(newAccount.manager, typed);
  expect((await kontrol_kullanici_bilgileri())?.text).toContain(text);
});

test.each([
  ['123456', 'Bu ilk 10 ortak şifredir. Bir veya iki kelime'],
  ['Gümüşhane', 'Tek başına bir kelimeyi'],
  ['hüseyin', 'Adları ve soyadları'],
])('the feedback on %s is Turkish', (password, text) => {
  expect(passwordStrength(password).feedback).toContain(text);
});

test('an account is created once, with the database of its cloud link', async () => {
  // '1' is `PROGRAM_TIPI.KX4`, the choice for which `kontrol_db` asks the service about the link.
  Object.assign(newAccount, { program_tipi: '1', bulutUrl: 'unknown' });
  expect((await kontrol_db())?.text).toContain('tanımlanmamış');
  newAccount.bulutUrl = CLOUD_LINK;
  expect(await pelmor_create()).toMatchObject({ kullanici_adi: 'ada_1', parola: sifre });
  expect(accountService.created).toMatchObject([
    {
      user: {
        email: 'Ada@Firma.com',
        dbAnaVeriTabani: 'KX4_DEMO',
        dbEntegreVeriTabani: 'KX4_DEMO',
      },
      config: { vergioran3: '18', ondalik_basamak_fiyat: '2', ondalik_basamak_miktar: '3' },
    },
  ]);
  expect(await pelmor_create()).toEqual({ text: 'Kullanıcı adı kullanılmaktadır.' });
  newAccount.manager.kullanici_adi = 'ada_2';
  expect((await kontrol_kullanici_bilgileri())?.title).toBe('Eposta Kutunuzu Kontrol Edin');
});

test('whoever tries again after a lost reply learns that his account may exist', async () => {
  newAccount.manager.kullanici_adi = 'ada_3';
  const { fetch } = globalThis;
  // The request is let through before the error is thrown, so the account exists although the
  // caller got no answer. Other requests keep their replies.
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await fetch(url, init);
    if (url.endsWith('insertDB')) throw new TypeError('Lost');
    return reply;
  });
  await expect(pelmor_create()).rejects.toThrow(HttpError);
  vi.stubGlobal('fetch', fetch);
  expect(await pelmor_create()).toMatchObject({ text: expect.stringContaining('önceki denemede') });
});

test('a service that does not answer is a failure', async () => {
  vi.stubEnv('VITE_ACCOUNT_SERVICE', `http://127.0.0.1:${port}/nowhere`);
  await expect(pelmor_create()).rejects.toThrow(HttpError);
});
