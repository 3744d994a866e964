/*
 * Runs the adding, changing and looking up of customer cards against a database in memory and a
 * test office that plays the server. The tests use the same functions as the pages and compare the
 * fault that the user would read, or what is stored afterwards. Each test starts from an empty
 * store with the optional checks switched off, and turns on only those it needs.
 */
import { beforeEach, expect, test } from 'vitest';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import { layOver } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { addressesOf } from '../../store/customers/addresses';
import { cardOf } from '../../store/customers/cards';
import { cari_listele } from '../../store/customers/customerSearch';
import { openMemoryStore } from '../../store/memoryStore';
import { rebuildSearchIndex } from '../../store/search/searchIndex';
import { db_cari_duzenle, db_cari_ekle, emptyCardForm, lookUpTaxNumber } from './cardForm';
import type { Fault } from './rules';

const { wholesaler, signIn } = await openTestOffice();

const BY_NUMBER = { yeni_cari_kod_kimlik_kullansin: 1 };
const TAX = { yeni_cari_vkn_zorunlu: 1 };
const CONTACT = { yeni_cari_iletisim_bilgileri_zorunlu: 1 };

beforeEach(async () => {
  signIn();
  // Sets each switch back to 0, since a test before may have laid 1 over it.
  const switches = Object.keys({ ...BY_NUMBER, ...TAX, ...CONTACT }).map((key) => [key, 0]);
  layOver({ kod_eki: 'K1', ...Object.fromEntries(switches) });
  await openMemoryStore();
});

/**
 * A form that passes with all switches off. `more` comes last and replaces its members.
 */
const form = (more: object = {}) => ({
  ...emptyCardForm(),
  cari_kodu: 'ab12',
  cari_adi: 'çiğdem',
  ...more,
});
const said = (fault: Fault | undefined) => fault && ceviriGetir(fault.text);

// The rows also fix which fault comes first: a missing code before a missing name, and with
// compulsory contact data the address before the name. The e-mail with blanks around it passes
// because it is trimmed before the check.
test.each([
  [{}, { cari_kodu: '', cari_adi: '' }, 'Cari Kodu Boş Geçilemez'],
  [{}, { cari_adi: '' }, 'Cari Adı Boş Geçilemez'],
  [BY_NUMBER, { cari_adi: '' }, 'Vergi Numarası Boş Geçilemez'],
  [TAX, { vergi_numarasi: '1' }, 'Vergi Dairesi Boş Geçilemez'],
  [{}, { vergi_numarasi: '123456789' }, 'Vergi Numarası Hatalı'],
  [{}, { vergi_numarasi: '12345 6789' }, 'Vergi Numarası Numerik Olmalı'],
  [{}, { eposta: 'a..b@c.de' }, 'Geçerli bir E-Posta girilmelidir!'],
  [{}, { eposta: ' "a b"@[10.0.0.1] ' }, undefined],
  [CONTACT, { cari_adi: '' }, 'Adres Boş Geçilemez'],
  [CONTACT, { adres: 'A' }, 'Telefon Boş Geçilemez!'],
  [CONTACT, { adres: 'A', tel: '0216 000' }, 'Telefon Numerik Olmalı'],
  [CONTACT, { adres: 'A', tel: '0216000' }, 'E-Posta Boş Geçilemez!'],
])('with %j the form %j says: %s', async (switches, typed, text) => {
  layOver(switches);
  expect(said(await db_cari_ekle(form(typed)))).toBe(text);
  // A refused form must leave no customer behind, an accepted one exactly one.
  expect(await cari_listele({})).toHaveLength(text ? 0 : 1);
});

test('a new customer has the user’s prefix, and is found at once, also by a changed name', async () => {
  // The index is built while there are no customers, so finding one later proves that adding and
  // changing keep it up to date.
  await rebuildSearchIndex();
  await db_cari_ekle(form());
  // The same form gives the code K1_AB12 again, which is taken by now.
  expect(said(await db_cari_ekle(form()))).toMatch('Sistemde Kayıtlı');
  expect(await cari_listele({ arama_text: 'cig' })).toMatchObject([
    { cari_id: -1, cari_kodu: 'K1_AB12', cari_adi: 'ÇIĞDEM' },
  ]);
  const shown = form({ cari_kodu: 'K1_AB12' });
  await db_cari_duzenle({ ...shown, cari_adi: 'Şule' }, shown);
  expect(await cari_listele({ arama_text: 'sule' })).toHaveLength(1);
});

test.each([10, 11])('a looked-up number of %i digits fills card and address', async (digits) => {
  // Takes a customer of the test office whose tax number has the wanted length, so that the lookup
  // has something to find.
  const known = wholesaler
    .rows('CARI_HESAPLAR')
    .find((it) => String(it.vergi_numarasi).length === digits);
  // The lookup puts the number in place of the typed code, and saving adds the prefix.
  const code = `K1_${known?.vergi_numarasi}`;
  const typed = form({ vergi_numarasi: known?.vergi_numarasi });
  expect(await lookUpTaxNumber(typed)).toBeUndefined();
  expect(await db_cari_ekle(typed)).toBeUndefined();
  expect(await cardOf(code)).toMatchObject({
    cari_adi: known?.cari_adi,
    vergi_dairesi: known?.vergi_dairesi,
  });
  // The address is stored although contact data is not compulsory here, because a looked-up card
  // brings its own.
  expect((await addressesOf(code))[0]?.adres).toMatch(/^\S.* {2}Kapı No: \d+ \S+\/İSTANBUL$/);
  // The code is taken now, and a looked-up card says so in words of its own.
  expect(said(await db_cari_ekle(typed))).toBe('Cari kaydedilemedi!');
});

test('a number that is not registered leaves the form as it is', async () => {
  const typed = form({ vergi_numarasi: '0000000000' });
  expect(said(await lookUpTaxNumber(typed))).toBe('Cari Bilgileri Bulunamadı!');
  // `isLookedUp` is still false too, so the form stays open for typing.
  expect(typed).toEqual(form({ vergi_numarasi: '0000000000' }));
});
