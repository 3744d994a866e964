/*
 * Runs the lookups for customers, warehouses, price lists and stock against a store in memory.
 * Every test fills the tables it needs, and the cases include rows that are missing, since the
 * lookups answer those with a default.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { glbPelmorUser } from '../../domain/user';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { stokDepodakiMiktarGetir } from '../stock/stockFigures';
import { depo_listesi_getir, fiyat_tanim_listesi_getir } from '../stock/stockSearch';
import {
  cari_fiyat_liste_no_getir,
  cari_stok_temini_var,
  is_cari_acikhesap_allowed,
} from './lookups';

const fill = (...statements: string[]) => db.batch(statements.map((sql) => ({ sql })));

beforeEach(async () => {
  await openMemoryStore();
  glbPelmorUser.kullanici_adi = 'demo';
  glbPelmorUser.ondalik_basamak_miktar = 2;
});

// `temin_tip` 0 stands for purchases, 1 for sales and 2 for both, so B is found either way and X,
// without a row, never.
test('a customer is supplied with a range for sales, for purchases or for both', async () => {
  await fill(
    `INSERT INTO CARI_STOK_TEMIN (cari_kodu, stok_kodu, temin_tip) VALUES ('P', 'A', 0), ('S', 'A', 1), ('B', 'A', 2)`,
  );
  const supplied = (satis: boolean) =>
    Promise.all(['P', 'S', 'B', 'X'].map((cari) => cari_stok_temini_var(cari, satis)));
  expect(await supplied(true)).toEqual([false, true, true, false]);
  expect(await supplied(false)).toEqual([true, false, true, false]);
});

test('a customer may buy on account unless it is known that he may not', async () => {
  await fill(
    `INSERT INTO CARI_HESAPLAR (id, cari_kodu, fiyat_liste_no, is_acikhesap) VALUES (1, 'A', 3, 1), (2, 'B', NULL, 0)`,
  );
  const allowed = () => Promise.all(['A', 'B', 'X'].map(is_cari_acikhesap_allowed));
  expect(await allowed()).toEqual([true, false, true]);
  // B has a row without a price list and X has no row; both give 0.
  expect(await Promise.all(['A', 'B', 'X'].map(cari_fiyat_liste_no_getir))).toEqual([3, 0, 0]);

  vi.spyOn(console, 'error').mockImplementation(() => {});
  // A failing query is logged and then treated like an unknown customer, so even B, refused above,
  // is allowed.
  await fill('DROP TABLE CARI_HESAPLAR');
  expect(await allowed()).toEqual([true, true, true]);
});

test('the warehouses and price lists of the user, and what a warehouse holds', async () => {
  await fill(
    `INSERT INTO DEPOLAR (id, depo_kodu, depo_adi) VALUES (1, '1', 'ANA'), (2, '4', 'ARAÇ'), (3, '09', 'ŞUBE'), (4, 'M', 'MERKEZ')`,
    `INSERT INTO KULLANICI_DEPO (kullanici_adi, depo_kodu, tip) VALUES ('demo', 4, 0), ('demo', '09', 1), ('demo', 'M', 1), ('other', 1, 0)`,
    `INSERT INTO FIYAT_TANIMLARI (id, adi, default_fiyat) VALUES (1, 'PERAKENDE', 'true'), (2, 'TOPTAN', 'false')`,
    `INSERT INTO stok_miktar (stokkodu, depo_kodu, miktar, rezerve_miktar) VALUES ('A', '4', 2.3456, 1)`,
  );
  // True selects the rows with `tip` 0. Warehouse 1 belongs to another user and stays out.
  expect(await depo_listesi_getir(true)).toEqual([{ depo_kodu: '4', depo_adi: 'ARAÇ' }]);
  expect(await depo_listesi_getir(false)).toEqual([
    { depo_kodu: '09', depo_adi: 'ŞUBE' },
    { depo_kodu: 'M', depo_adi: 'MERKEZ' },
  ]);

  // While no price list is assigned, only the default one is listed; once list 2 is, it alone
  // remains.
  const list = { id: 1, adi: 'PERAKENDE', is_varsayilan_fiyat_tanim: 1 };
  expect(await fiyat_tanim_listesi_getir()).toEqual([list]);
  await fill('INSERT INTO KULLANICI_FIYAT_TANIMLARI VALUES (2, 0)');
  expect(await fiyat_tanim_listesi_getir()).toMatchObject([
    { id: 2, is_varsayilan_fiyat_tanim: 0 },
  ]);

  // The quantity keeps its four decimals although the user's setting is 2. A warehouse without a
  // row holds 0.
  expect(await stokDepodakiMiktarGetir('A', 4)).toEqual({ miktar: 2.3456, rezerve_miktar: 1 });
  expect(await stokDepodakiMiktarGetir('A', 9)).toEqual({ miktar: 0, rezerve_miktar: 0 });
});
