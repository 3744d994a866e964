/*
 * Checks how the shared user record takes in logins, downloads, single changes and stored text,
 * and how rights and tax rates read back from it. Record and tax table are mutated in place, so
 * each test starts from a login that asks for a full reset. The reset spares some built-in keys
 * and does not touch keys without a built-in value, so what a test writes there reaches later
 * ones.
 */
import { beforeEach, expect, test } from 'vitest';
import { SETTINGS_PASSWORD } from '../base/settings';
import {
  fillFromDownload,
  fillFromLogin,
  glbPelmorUser,
  isSignedIn,
  layOver,
  restoreUser,
  serializeUser,
  userNumber,
  userText,
  vergi_bilgileri,
} from './user';

const form = {
  musteri_no: '10001',
  yerel_sunucu_adresi: '10.0.0.2',
  uzak_sunucu_adresi: '',
  https_adresler: '10.0.0.2',
};
const reply = {
  data: [{ kullanici_adi: 'ayse', parola: 'gizli-parola', kod_eki: '07' }],
  vergi: '[{"id":1,"kdv_oran":1},{"id":2,"kdv_oran":"8"},{"id":2,"kdv_oran":10}]',
  ondalik_basamak_fiyat: 2,
};

beforeEach(() => {
  fillFromLogin({ ...reply, tum_veri_sil: 1 }, form);
  // Has to follow the login, whose reset sets `yetki_sarfevrak` to 0.
  layOver({ yetki_sarfevrak: 1, ayarlar_sifre: '7654321' });
});

test('rights read the same whether they come as numbers, texts or not at all', () => {
  layOver({ yetki_cari: '1', yetki_stok: 1, yetki_satis: null, yetki_etiket: '', is_demo: true });
  expect(
    (
      ['yetki_cari', 'yetki_stok', 'yetki_satis', 'yetki_etiket', 'is_demo', 'seri_iade1'] as const
    ).map(userNumber),
  ).toEqual([1, 1, 0, 0, 1, 0]);
  // No earlier test may set `seri_iade`: the reset would leave it in the record.
  expect(userText('seri_iade')).toBe('');
});

test('a setting that the company has left open has its standard', () => {
  const set = { toptan_ticaret_tercihi: 0, gonderilen_evraklari_sakla: 0, yetki_cari: 1 };
  const standard = { toptan_ticaret_tercihi: 2, gonderilen_evraklari_sakla: 5, yetki_cari: 0 };
  layOver({ ...set, ayarlar_sifre: '' });
  // Null falls back to the built-in value, while the 0 and the empty text laid over before count
  // as decisions.
  fillFromDownload(
    Object.fromEntries([...Object.keys(set), 'ayarlar_sifre'].map((key) => [key, null])),
  );
  expect(glbPelmorUser).toMatchObject({ ...standard, ayarlar_sifre: SETTINGS_PASSWORD });
});

test('a download that leaves open what the sign-in told takes no decimals from prices', () => {
  fillFromDownload({ ondalik_basamak_fiyat: null });
  // The null would become the built-in 0, so the 2 from the login is laid over it.
  expect(userNumber('ondalik_basamak_fiyat')).toBe(2);
  fillFromDownload({ ondalik_basamak_fiyat: 3 });
  expect(userNumber('ondalik_basamak_fiyat')).toBe(3);
});

test.each([
  ['True', 1],
  ['Evet', 1],
  ['False', 0],
])('a right sent as %s is %i', (sent, right) => {
  // The second has no built-in value.
  layOver({ yetki_risklimiti: sent, satistan_sonra_tahsilat_sorulsun: sent });
  expect(userNumber('yetki_risklimiti')).toBe(right);
  // Stored as the text that was sent and converted on reading; the right above was converted when
  // it was laid over.
  expect(userNumber('satistan_sonra_tahsilat_sorulsun')).toBe(right);
});

test('a login fills the record, and resets it only when the server asks', () => {
  expect(isSignedIn()).toBe(true);
  // Id 2 comes twice and the later rate wins: 8, then 10.
  expect(vergi_bilgileri).toEqual({ 1: 1, 2: 10 });

  layOver({ yetki_cari: 1, arac_km_sor: 0, pavo_cihaz_ip: '10.0.0.9', seri_iade: 'IAD' });
  expect(fillFromLogin({ ...reply, tum_veri_sil: '0' }, form)).toBe(false);
  expect(userNumber('yetki_cari')).toBe(1);

  expect(fillFromLogin({ ...reply, tum_veri_sil: '1' }, form)).toBe(true);
  // `yetki_sarfevrak` ends at 0 although its built-in value is 1. `arac_km_sor` and
  // `pavo_cihaz_ip` are in `KEPT_BY_RESET`, and `seri_iade` is no built-in key.
  expect(glbPelmorUser).toMatchObject({
    kullanici_adi: 'ayse',
    yetki_cari: 0,
    yetki_sarfevrak: 0,
    ayarlar_sifre: '1234567',
    arac_km_sor: 0,
    pavo_cihaz_ip: '10.0.0.9',
    seri_iade: 'IAD',
  });
});

test('a download replaces rights, but neither the typed addresses nor the customer number', () => {
  fillFromDownload({
    musteri_no: 5,
    yerel_sunucu_adresi: 'evil',
    https_adresler: '',
    yetki_cari: '1',
    vergi_bilgileri: 'not json',
    kullanici_adi: null,
    parola: null,
    // Emptied in the back office by a blank: the user has no box of his own.
    kasa_kodu_nakit: ' ',
  });
  expect(isSignedIn()).toBe(true);
  expect(glbPelmorUser).toMatchObject({ ...form, yetki_cari: '1', kasa_kodu_nakit: '' });
  expect(vergi_bilgileri).toEqual({ 1: 1, 2: 10 });
});

test('the stored record holds no password and comes back with those from protected storage', () => {
  layOver({ yeni_anahtar: 'x' });
  const stored = serializeUser();
  expect(stored).not.toMatch(/gizli-parola|7654321/);

  layOver({ kod_eki: '', parola: '', yeni_anahtar: '', vergi_bilgileri: {} });
  restoreUser(stored, { parola: 'gizli-parola', ayarlar_sifre: '7654321' });
  expect(glbPelmorUser).toMatchObject({
    kod_eki: '07',
    parola: 'gizli-parola',
    ayarlar_sifre: '7654321',
    yeni_anahtar: 'x',
  });
  // Identity matters: importers hold this object, so a restore has to refill it, not replace it.
  expect(glbPelmorUser.vergi_bilgileri).toBe(vergi_bilgileri);
  expect(vergi_bilgileri).toEqual({ 1: 1, 2: 10 });
});

test('lost secrets sign the user out without opening the settings', () => {
  // With both secrets empty the settings password is skipped and the record keeps its own, while
  // `parola` is emptied.
  restoreUser(serializeUser(), { parola: '', ayarlar_sifre: '' });
  expect(isSignedIn()).toBe(false);
  expect(userText('ayarlar_sifre')).not.toBe('');
});

test.each(['', '{"kod_eki":', '[]', 'null'])(
  'an unreadable stored record %j changes nothing',
  (json) => {
    const before = serializeUser();
    // Parsing is not enough: a list or null is no record, so `restoreUser` returns before it lays
    // anything over.
    restoreUser(json, { parola: 'x' });
    expect(serializeUser()).toBe(before);
  },
);
