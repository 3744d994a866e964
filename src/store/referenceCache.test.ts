/*
 * Checks what `loadCachedData` makes of the local tables and the user record, on a store in
 * memory. Each test fills tables, sets the user's fields, loads, and then looks at the shared
 * `cachedData`. The load also decides which table names `table` gives afterwards and respells
 * codes in `glbPelmorUser`, so assertions on these must come after it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { getlocalstorage } from '../base/storage';
import { ENTEGRASYON_TIP } from '../domain/enums';
import { glbPelmorUser } from '../domain/user';
import { db } from './databases';
import { openMemoryStore } from './memoryStore';
import { cachedData, loadCachedData } from './referenceCache';
import { table, tablo_adi_getir } from './tables';

// Only these four fields are set anew; others that a test assigns to the shared user record carry
// over to the next. The text `[3,` is broken JSON on purpose, and the second test expects an empty
// list from it.
beforeEach(async () => {
  await openMemoryStore();
  Object.assign(glbPelmorUser, {
    kullanici_adi: 'ayse',
    entegrasyon_tipi: ENTEGRASYON_TIP.KX4,
    satis_fiyat_oncelik_tercih: '[3,1]',
    alis_fiyat_oncelik_tercih: '[3,',
  });
});

const fill = (...statements: string[]) => db.batch(statements.map((sql) => ({ sql })));

test('an empty database gives empty fields', async () => {
  await loadCachedData();
  // Without a main warehouse the code is the number 0, while one that is found keeps its text, as
  // '5' below.
  expect(cachedData).toMatchObject({
    DEPOLAR: [],
    KULLANICI_KASALAR: [],
    ANA_DEPO_KODU: 0,
    VARSAYILAN_FIYAT: 0,
    ANA_DOVIZ: null,
    TEK_CARI_VAR: false,
    TEK_STOK_VAR: false,
    TEK_STOK_KOD: '',
    DEPOZITO_VAR: false,
  });
});

test('holds what the user works with, and loses one field with one table', async () => {
  await fill(
    `INSERT INTO DEPOLAR (id, depo_kodu, tipi) VALUES (1, '7', 4), (2, '5', 0), (3, '6', 0)`,
    `INSERT INTO DOVIZ (id, kur_no, sembol, carpan, ana_doviz)
     VALUES (1, 1, 'USD', 40, 0), (2, 0, 'TL', 1, '1'), (3, 3, 'GBP', NULL, 0)`,
    `INSERT INTO FIYAT_TANIMLARI (id, default_fiyat) VALUES (1, 'false'), (2, 'true')`,
    `INSERT INTO KASA_TANIMLARI (id, kasa_kodu, kasa_tipi) VALUES (1, 'K1', 2), (2, 'K2', 0), (3, 'K3', 0)`,
    `INSERT INTO KULLANICI_KASA_TANIMLARI VALUES ('ayse', 'K1'), ('ayse', 'K2'), ('ali', 'K3')`,
    `INSERT INTO CARI_HESAPLAR (id, cari_cari_kilitli_flg) VALUES (1, 'true'), (2, 'false'), (3, NULL)`,
    `INSERT INTO STOKLAR (id, stok_kodu) VALUES (1, 'S1')`,
    'INSERT INTO STOK_DEPOZITO DEFAULT VALUES',
    'DROP TABLE terazi_barkod',
  );
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await loadCachedData();
  // Counted before the second load, which meets the dropped table again.
  expect(log).toHaveBeenCalledTimes(1);

  // Warehouses 5 and 6 both have `tipi` 0, and 5 has the lower id. GBP drops out for its empty
  // `carpan`, and 2 is the id of the price marked 'true'.
  expect(cachedData).toMatchObject({
    terazi_barkod: [],
    ANA_DEPO_KODU: '5',
    DOVIZ: [{ sembol: 'USD' }, { sembol: 'TL' }],
    ANA_DOVIZ: { sembol: 'TL' },
    VARSAYILAN_FIYAT: 2,
    TEK_CARI_VAR: true,
    TEK_STOK_VAR: true,
    TEK_STOK_KOD: 'S1',
    DEPOZITO_VAR: true,
    SATIS_FIYAT_ONCELIK_TERCIH: [3, 1],
    ALIS_FIYAT_ONCELIK_TERCIH: [],
  });
  // K3 belongs to another user. K2 with `kasa_tipi` 0 comes before K1 with 2, despite its higher
  // id.
  expect(cachedData.KULLANICI_KASALAR.map((box) => box.kasa_kodu)).toEqual(['K2', 'K1']);
  expect(JSON.parse(getlocalstorage('cachedData'))).toEqual(cachedData);

  // A second item must also clear the code 'S1' left by the first load.
  await fill(`INSERT INTO STOKLAR (id, stok_kodu) VALUES (2, 'S2')`);
  await loadCachedData();
  expect(cachedData).toMatchObject({ TEK_STOK_VAR: false, TEK_STOK_KOD: '' });
  log.mockRestore();
});

test('reads the twins that one integration fills, and the plain table of an empty one', async () => {
  await fill(
    `INSERT INTO DOVIZ (id, sembol, carpan) VALUES (1, 'plain', 1)`,
    `INSERT INTO DEPOLAR (id, depo_adi) VALUES (1, 'plain')`,
    `INSERT INTO DOVIZ_Guid (id, sembol, carpan) VALUES ('a', 'twin', 1)`,
  );
  await loadCachedData();
  expect([cachedData.DOVIZ[0]?.sembol, tablo_adi_getir(4)]).toEqual(['plain', 'STOKLAR']);

  glbPelmorUser.entegrasyon_tipi = ENTEGRASYON_TIP.MIKROV16;
  await loadCachedData();
  expect([cachedData.DOVIZ[0]?.sembol, cachedData.DEPOLAR[0]?.depo_adi]).toEqual(['twin', 'plain']);
  // Reading falls back to the plain table where the twin is empty; `tablo_adi_getir` below names
  // `DEPOLAR_Guid` all the same.
  expect([table('DOVIZ'), table('DEPOLAR')]).toEqual(['DOVIZ_Guid', 'DEPOLAR']);
  // Downloads fill the twin, empty or not.
  expect([4, 10, 12, 31, 0, 21, 999].map(tablo_adi_getir)).toEqual([
    'STOKLAR_Guid',
    'DEPOLAR_Guid',
    'CARI_HESAPLAR',
    'FIYATGOR_MEDIA',
    '',
    '',
    '',
  ]);
});

test.each([
  ['DEPOLAR', ENTEGRASYON_TIP.KX4, 1],
  ['DEPOLAR_Guid', ENTEGRASYON_TIP.MIKROV16, 'z'],
])(
  'of several main warehouses in %s the first at the office counts',
  async (name, system, first) => {
    glbPelmorUser.entegrasyon_tipi = system;
    const main = (id: string | number, depo_kodu: string) =>
      db.run(`INSERT INTO ${name} (id, depo_kodu, tipi) VALUES (?, ?, 0)`, [id, depo_kodu]);
    // The expected row goes in second, and as texts '10' sorts before '9', so neither order may
    // decide. In the twin the id can't either: 2 sorts before 'z'.
    await main(2, '10');
    await main(first, '9');
    await loadCachedData();
    expect(cachedData.ANA_DEPO_KODU).toBe('9');
  },
);

test('the warehouses and cash boxes of the user record are spelled as their cards', async () => {
  await fill(
    `INSERT INTO DEPOLAR (id, depo_kodu) VALUES (1, 'ANA'), (2, 'VAN ')`,
    `INSERT INTO KASA_TANIMLARI (id, kasa_kodu) VALUES (1, 'NK1')`,
  );
  // Case and trailing spaces don't count in the match, and the card's spelling wins with its own
  // space: 'van' becomes 'VAN '. An empty code, or one without a card, stays as it is.
  Object.assign(glbPelmorUser, {
    kasa_kodu_nakit: 'nk1 ',
    varsayilan_kaynak_depo_kodu: 'van',
    varsayilan_hedef_depo_kodu: '',
    etiket_fiyat_depo: 'gone',
  });
  await loadCachedData();
  expect(glbPelmorUser).toMatchObject({
    kasa_kodu_nakit: 'NK1',
    varsayilan_kaynak_depo_kodu: 'VAN ',
    varsayilan_hedef_depo_kodu: '',
    etiket_fiyat_depo: 'gone',
  });
});
