import { beforeEach, expect, test, vi } from 'vitest';
import { formatYYYYMMDD } from '../../base/dates';
import { setlocalstorage } from '../../base/storage';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import {
  type DlReport,
  GUNLUK_OZET,
  gunlukOzetEkle,
  gunlukOzetRaporu,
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
  const stored = [sale, receipt, order].reduce(gunlukOzetEkle, '');

  const edited = entry({ sira: '1', tutar: 70 });
  const renewed = gunlukOzetEkle(stored, edited);
  expect(JSON.parse(renewed)).toEqual([edited, receipt, order]);
  expect(JSON.parse(gunlukOzetSil(renewed, { ...order, sira: 12 }))).toEqual([edited, receipt]);
  expect(gunlukOzetSil(renewed, entry({ seri: 'B' }))).toBe(renewed);
  // What one change gave does not leak into another that starts from the older text.
  expect(JSON.parse(gunlukOzetSil(stored, receipt))).toEqual([sale, order]);
});

test.each(['[{"seri":', '{}', '7', '[null]'])(
  'a damaged text (%s) takes the next entry',
  (text) => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    expect(JSON.parse(gunlukOzetEkle(text, entry({})))).toEqual([entry({})]);
    log.mockRestore();
  },
);

test('the report adds up today alone, each kind for itself', async () => {
  const entries = [
    entry({}),
    entry({ sira: 2, tutar: 20.5 }),
    entry({ sira: 3, veriTipi: VERI_TIPI.SATIS_IADE, tutar: 30 }),
    entry({ sira: 4, tarih: '2020-01-01' }),
  ];
  setlocalstorage(GUNLUK_OZET, entries.reduce(gunlukOzetEkle, ''));
  await db.run(
    `INSERT INTO LOG (log_tipi, log_tarihi) VALUES
     ('EVRAK_KAYIT_ARACY', '2024-03-05 08:00:00'), ('EVRAK_KAYIT_ARACY', '2024-03-06 08:00:00')`,
  );
  expect(await gunlukOzetRaporu()).toMatchObject({
    gunluk_satis_tutar: 120.5,
    gunluk_satis_iade_tutar: 30,
    gunluk_siparis_tutar: 0,
    gunluk_ozet_gun: today,
    gunluk_ozet_son_aracy_tarih: '2024-03-06 08:00:00',
    gunluk_ozet_son_aracb_tarih: '-',
  });
});
