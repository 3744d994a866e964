/*
 * Checks the summary of a day's documents from its list functions up to the report. The first test
 * runs the functions on plain arrays. The later ones store their changes through changedSummary
 * and storeChanges, then read them back with entriesOfDay or gunlukOzetRaporu. A fresh memory
 * store is opened before each test, so no entries carry over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { formatYYYYMMDD } from '../../base/dates';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { storeChanges } from '../changes';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { gunlukOzetRaporu } from '../reports/day';
import {
  changedSummary,
  type DlReport,
  emptiedSummary,
  entriesOfDay,
  GUNLUK_OZET,
  gunlukOzetEkle,
  gunlukOzetSil,
  VERI_TIPI,
} from './dailySummary';

const today = formatYYYYMMDD(new Date());
const entry = (changes: Partial<DlReport>): DlReport => ({
  tarih: today,
  veriTipi: VERI_TIPI.SATIS,
  seri: 'A',
  sira: 1,
  tutar: 100,
  doviz_kuru: 1,
  cari_kodu: '120.01',
  cari_adi: 'Yıldız Market',
  kaynak_depo_kodu: 1,
  kaynak_depo_adi: 'Merkez',
  hedef_depo_kodu: '',
  hedef_depo_adi: '',
  ...changes,
});

beforeEach(() => openMemoryStore());

test('a document has one entry a kind, renewed in its place and found by value', () => {
  const sale = entry({});
  const receipt = entry({ veriTipi: VERI_TIPI.TAHSILAT, tutar: 40 });
  const order = entry({ sira: '12' });
  const stored = [sale, receipt, order].reduce(gunlukOzetEkle, []);

  // Neither entry has a uuid, so kind, series and number decide. The text '1' equals the number 1,
  // so the sale is replaced where it stands, while the receipt of the same number stays because
  // its kind differs.
  const edited = entry({ sira: '1', tutar: 70 });
  const renewed = gunlukOzetEkle(stored, edited);
  expect(renewed).toEqual([edited, receipt, order]);
  expect(gunlukOzetSil(renewed, { ...order, sira: 12 })).toEqual([edited, receipt]);
  expect(gunlukOzetSil(renewed, entry({ seri: 'B' }))).toEqual(renewed);
  // What one change gave does not leak into another that starts from the older list.
  expect(gunlukOzetSil(stored, receipt)).toEqual([sale, order]);
});

const add = (added: DlReport) =>
  storeChanges({ values: changedSummary((entries) => gunlukOzetEkle(entries, added)) });

// The samples fail at different depths: cut-off JSON, JSON that is no list, a list whose item is
// no entry, and an entry whose islem_listesi is no array.
test.each(['[{"seri":', '{}', '7', '[null]', `[{"tarih":"${today}","islem_listesi":7}]`])(
  'a damaged text (%s) takes the next entry',
  async (text) => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    setlocalstorage(GUNLUK_OZET, text);
    await add(entry({}));
    expect(entriesOfDay(today)).toEqual([entry({})]);
    log.mockRestore();
  },
);

test('other days are set aside, and one that the clock comes back to goes on where it was', async () => {
  const [first, ahead, second] = [
    entry({}),
    entry({ sira: 2, tarih: '2099-01-01' }),
    entry({ sira: 3 }),
  ];
  await add(first);
  vi.setSystemTime(new Date(2099, 0, 1));
  await add(ahead);
  expect(JSON.parse(getlocalstorage(GUNLUK_OZET))).toEqual([ahead]);
  vi.useRealTimers();
  expect(entriesOfDay(today)).toEqual([first]);
  // The main list holds only the entry of 2099 and the first sale stands aside. The change joins
  // them to first, ahead, second, and drops the key that was set aside; otherwise the first sale
  // would be counted twice.
  await add(second);
  expect([entriesOfDay(today), entriesOfDay(ahead.tarih)]).toEqual([[first, second], [ahead]]);
  await storeChanges({ values: changedSummary((entries) => gunlukOzetSil(entries, ahead)) });
  expect(entriesOfDay(ahead.tarih)).toEqual([]);

  await storeChanges({ values: emptiedSummary() });
  expect([entriesOfDay(today), entriesOfDay(ahead.tarih)]).toEqual([[], []]);
});

test('the report adds up today alone, each kind for itself', async () => {
  const entries = [
    entry({}),
    entry({ sira: 2, tutar: 20.5 }),
    entry({ sira: 3, veriTipi: VERI_TIPI.SATIS_IADE, tutar: 30 }),
    entry({ sira: 4, tarih: '2020-01-01' }),
  ];
  setlocalstorage(GUNLUK_OZET, JSON.stringify(entries));
  await db.run(
    `INSERT INTO LOG (plasiyer_kodu, log_tipi, log_tarihi) VALUES
     ('', 'EVRAK_KAYIT_ARACY', '2024-03-05 08:00:00'),
     ('', 'EVRAK_KAYIT_ARACY', '2024-03-06 08:00:00'),
     ('P2', 'EVRAK_KAYIT_ARACY', '2024-03-07 08:00:00')`,
  );
  // Sales give 100 + 20.5 = 120.5. The return of 30 is not subtracted from them, and the entry of
  // 2020 is left out. The log row of P2 is newer than the expected time, but does not count.
  expect(await gunlukOzetRaporu()).toMatchObject({
    gunluk_satis_tutar: 120.5,
    gunluk_satis_iade_tutar: 30,
    gunluk_siparis_tutar: 0,
    gunluk_ozet_gun: today,
    gunluk_ozet_son_aracy_tarih: '2024-03-06 08:00:00',
    gunluk_ozet_son_aracb_tarih: '-',
  });
});
