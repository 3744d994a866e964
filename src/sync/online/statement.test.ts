/*
 * Tests the customer statement against a test back office and a store in memory. `store` writes
 * documents straight into doc2, and the tests then compare the rows and running balances that
 * `cari_hesap_ekstresi_indir` returns. They cover the order and signs of unsent documents, the
 * carry-over from before the range, uploads that got no answer, and replies that can't be used.
 * The office is shared by all tests, so it is reset and signed in to before each one.
 */
import { beforeEach, expect, test } from 'vitest';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import { formatYYYYMMDD } from '../../base/dates';
import { O_EVRAK_TIPI as TIP } from '../../domain/enums';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { veri_gonder_tt } from '../upload/documentUpload';
import { cari_hesap_ekstresi_indir } from './statement';

const { office, wholesaler, signIn } = await openTestOffice();
const range = { baslangic_tarihi: '2024-03-01', bitis_tarihi: '2024-03-05' };

beforeEach(async () => {
  office.reset();
  signIn();
  await openMemoryStore();
});

/**
 * `moved` is what the document adds to the customer's debt, so payments received and purchases are
 * negative. `more` can replace the default customer and date, and the columns follow it. `?5`
 * reads the uuid from the same JSON text that is stored as evrakDetay.
 */
function store(tip: string, moved: number, more: object = {}, durum = 0) {
  const evrak = { cari_kodu: 'NEW', evrak_tarihi: '2024-03-05 9:5:3', ...more };
  return db.run(
    `INSERT INTO doc2 (evrakTipi, evrakAktarimDurum, evrakCariKodu, evrakTarih, evrakDetay, cariHareket, evrakUUID)
     VALUES (?, ?, ?, ?, ?, ?, json(?5) ->> 'uuid')`,
    [tip, durum, evrak.cari_kodu, evrak.evrak_tarihi, JSON.stringify(evrak), moved],
  );
}

test('unsent documents of the customer and the range follow kind by kind, in the main currency', async () => {
  // Stored first but expected last: the kinds decide the order of the rows, not the order of
  // storing.
  await store(TIP.PLANSIZ_MALKABUL, -300);
  await store(TIP.TEDIYE, 7, { islem_listesi: [{ meblag: '7' }] });
  // 2 at a rate of 25 is 50 in the main currency; with the 100 in cash that makes the 150 moved.
  await store(TIP.TAHSILAT, -150, {
    islem_listesi: [{ meblag: 100 }, { cinsi: 19, meblag: 2, kur_carpani: 25 }],
  });
  await store(TIP.SATIS, 325, {
    ticaret_turu: '1',
    seri_no: 'A',
    sira_no: 7,
    aciklama: 'NOT',
  });
  await store(TIP.SATIS, -20, { normal_iade: '1' });
  // A dispatch note moves nothing, so it must give no row.
  await store(TIP.SATIS, 0, { evrak_turu: '1' });
  const satis = { islem_listesi: [{ meblag: '30' }] };
  // The debt grows by only 10 although 30 was paid, so the invoice must have been 40. The
  // statement shows both: 40 as debit, then 30 as credit.
  await store(TIP.TAHSILATLI_SATIS, 10, { satis });
  // None of these four may appear: one already transferred, one of another customer, one from the
  // day after the range, and a quotation.
  await store(TIP.SATIS, 1, {}, 2);
  await store(TIP.SATIS, 1, { cari_kodu: 'OTHER' });
  await store(TIP.SATIS, 1, { evrak_tarihi: '2024-03-06 00:00:00' });
  await store(TIP.TEKLIF, 1);

  const rows = await cari_hesap_ekstresi_indir('NEW', range);
  expect(rows[0]).toMatchObject({
    __type: 'cihazdanGirilenEvrak',
    tarih: '05.03.2024',
    evrak_seri: 'A',
    evrak_sira: '7',
    aciklama: 'NOT',
  });
  // The balance is credit minus debit: -325 after the first sale, -305 after the return of 20, and
  // so on to 128.
  const columns = ['evrak_tipi', 'evrak_cinsi', 'islem_tipi', 'borc', 'alacak', 'bakiye'] as const;
  expect(rows.map((row) => columns.map((it) => row[it]).join('|'))).toEqual([
    '*Satış  Faturasi|Perakende Fatura|Borç|325|0|-325',
    '*Satış İade Faturasi|Toptan Fatura|Alacak|0|20|-305',
    '*Satış  Faturasi|Toptan Fatura|Borç|40|0|-345',
    '*Tahsilat Makbuzu|Nakit|Alacak|0|30|-315',
    '*Tahsilat Makbuzu|Nakit|Alacak|0|100|-215',
    '*Tahsilat Makbuzu|Kredi Kartı|Alacak|0|50|-165',
    '*Tediye Makbuzu|Nakit|Borç|7|0|-172',
    '*Alış  Faturasi|Toptan Fatura|Alacak|0|300|128',
  ]);
});

test('they continue the balance with which the server ends, after those from before the first day', async () => {
  const { cari_kodu, bakiye } = wholesaler.rows('CARI_HESAPLAR')[0] ?? {};
  await store(TIP.SATIS, 200, { cari_kodu });
  // The last second before the range. With the 20 collected earlier, 70 - 20 = 50 is carried over
  // as debit.
  await store(TIP.SATIS, 70, { cari_kodu, evrak_tarihi: '2024-02-29 23:59:59' });
  await store(TIP.TAHSILAT, -20, {
    cari_kodu,
    evrak_tarihi: '2024-02-01',
    islem_listesi: [{ meblag: 20 }],
  });
  // The range runs to today so that the server's last row can be held against the customer's
  // present balance.
  const untilToday = { ...range, bitis_tarihi: formatYYYYMMDD(new Date()) };
  const rows = await cari_hesap_ekstresi_indir(String(cari_kodu), untilToday);
  expect(rows[0]).toMatchObject({
    tarih: '01.03.2024',
    evrak_tipi: '*Devir',
    borc: 50,
    bakiye: -50,
  });
  // The customer's own bakiye has the opposite sign of the statement's. The carried 50 lowers each
  // server row, and the sale of 200 then makes it 250.
  expect(rows.at(-2)?.bakiye).toBeCloseTo(-Number(bakiye) - 50);
  expect(rows.at(-1)?.bakiye).toBeCloseTo(-Number(bakiye) - 250);
});

test('a sale whose upload got no answer is on it once, whether it was booked or not', async () => {
  const [item] = wholesaler.rows('STOKLAR');
  const cari_kodu = String(wholesaler.rows('CARI_HESAPLAR')[1]?.cari_kodu);
  const line = { stok_kodu: item?.stok_kodu, miktar: 1, birim_katsayi: 1, satir_fiyati: 50 };
  const evrak_tarihi = `${formatYYYYMMDD(new Date())} 00:00:00`;
  const header = { cari_kodu, evrak_tarihi, depoid: '4', evrak_turu: 0, normal_iade: 0 };
  for (const sira_no of [7, 8]) {
    const evrak = { ...header, seri_no: 'A', sira_no, ticaret_turu: 1, stok_listesi: [line] };
    await store(TIP.SATIS, 50, { ...evrak, uuid: `U${sira_no}` });
    // Sale 7 is booked and only its answer is lost; sale 8 never arrives. The device can't tell
    // the two cases apart.
    const kind = sira_no === 7 ? 'drop-after' : 'drop';
    office.misbehave([{ kind, method: 'pelmor_veri_gonder_v2' }]);
    await veri_gonder_tt(TIP.SATIS);
    await db.run('UPDATE doc2 SET lckFlg = 2');
  }
  // Only sale 7 arrived, so its row comes from the server and that of sale 8 from the device.
  expect(office.received()).toHaveLength(1);
  const untilToday = { ...range, bitis_tarihi: formatYYYYMMDD(new Date()) };
  const rows = await cari_hesap_ekstresi_indir(cari_kodu, untilToday);
  const sold = rows.slice(-2).map((row) => [row.evrak_seri, row.evrak_sira, row.borc]);
  expect(sold).toEqual([
    ['A', '7', 50],
    ['A', '8', 50],
  ]);
  expect(rows.filter(({ evrak_seri }) => evrak_seri === 'A')).toHaveLength(2);

  // So is it in the balance with which a later day begins.
  const tomorrow = formatYYYYMMDD(new Date(Date.now() + 86_400_000));
  // Both sales now lie before the range. The server's carried balance includes sale 7 but not 8,
  // so only 8 may be added; counting 7 again would make the balance 50 lower.
  const later = { baslangic_tarihi: tomorrow, bitis_tarihi: tomorrow };
  const next = await cari_hesap_ekstresi_indir(cari_kodu, later);
  expect(next.at(-1)?.bakiye).toBe(rows.at(-1)?.bakiye);
});

// It has to fail rather than return the device's documents alone, which would look like a full
// statement.
test.each(['drop', 'nonsense', 'status'] as const)('there is none after: %s', async (kind) => {
  office.misbehave([{ kind }]);
  await expect(cari_hesap_ekstresi_indir('NEW', range)).rejects.toThrow();
});
