/*
 * Checks a customer's container balance against a simulated back office and an in-memory device
 * store. Sales are put into doc2 by store, and cari_stok_bakiyesi_indir has to merge them with the
 * server's history, with or without dates. The office is opened once for all tests, so beforeEach
 * resets it, signs in and opens the store again to keep them apart.
 */
import { beforeEach, expect, test } from 'vitest';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import { O_EVRAK_TIPI } from '../../domain/enums';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { identity, postToBackOffice } from '../request';
import { cari_stok_bakiyesi_indir, type DepozitoHareket } from './balances';

const { office, wholesaler, signIn } = await openTestOffice();

beforeEach(async () => {
  office.reset();
  signIn();
  await openMemoryStore();
});

const container = (barkod: string, miktar: number | string, stok_cins_id = -5) => ({
  barkod,
  miktar,
  stok_cins_id,
  stok_adi: 'Kasa',
  stok_kodu: 'DEP1',
});

interface Sale {
  cari_kodu: string;
  evrak_tarihi?: string;
  normal_iade?: string;
  stok_listesi: ReturnType<typeof container>[];
}

/**
 * normal_iade is '0' unless the sale brings its own, because the spread comes later. durum is the
 * transfer state: sales with 2 are left out of the local figures, while 0 and 1 are counted.
 */
const store = (evrak: Sale, tip: string = O_EVRAK_TIPI.SATIS, durum = 0) =>
  db.run(
    'INSERT INTO doc2 (evrakTipi, evrakAktarimDurum, evrakCariKodu, evrakDetay) VALUES (?, ?, ?, ?)',
    [tip, durum, evrak.cari_kodu, JSON.stringify({ normal_iade: '0', ...evrak })],
  );

test('sales that the server lacks count, date by date, and nothing else does', async () => {
  // The server knows nothing of this customer.
  const cari_kodu = 'NEW';
  const on = (day: string, ...stok_listesi: Sale['stok_listesi']): Sale => ({
    cari_kodu,
    evrak_tarihi: `2024-03-${day} 00:00:00`,
    stok_listesi,
  });
  await store(on('07', container('8690000000012', 1)), O_EVRAK_TIPI.PLANLI_SATIS, 1);
  // The text '5' is read as a number, and X is left out for its stok_cins_id of 0.
  await store(on('05', container('8690000000012', '5'), container('11', 1), container('X', 9, 0)));
  await store({ ...on('06', container('8690000000012', 2)), normal_iade: '1' });
  // Together with the 5 above, 0.3 goes out and 0.1 comes back on the same date: 5.3 - 0.1 = 5.2.
  await store(on('05', container('8690000000012', 0.3), container('8690000000012', -0.1)));
  // Each of the three sales of 50 breaks one condition: already transferred, a type that moves no
  // containers, another customer.
  await store(on('05', container('8690000000012', 50)), O_EVRAK_TIPI.SATIS, 2);
  await store(on('05', container('8690000000012', 50)), O_EVRAK_TIPI.TAHSILATLI_SATIS);
  await store({ ...on('05', container('8690000000012', 50)), cari_kodu: 'OTHER' });

  const dated = await cari_stok_bakiyesi_indir(cari_kodu, true);
  expect(
    dated.map((row) => [
      row.stok_barkod,
      row.evrak_tarihi,
      row.depozito_degisim,
      row.depozito_bakiye,
    ]),
  ).toEqual([
    ['11', '2024-03-05', 1, 1],
    ['8690000000012', '2024-03-05', 5.2, 5.2],
    ['8690000000012', '2024-03-06', -2, 3.2],
    ['8690000000012', '2024-03-07', 1, 4.2],
  ]);
  // Index 1, because '11' is an integer-like key and comes first. Out: 5 + 0.3 + 1 = 6.3; back: 2
  // + 0.1 = 2.1.
  expect((await cari_stok_bakiyesi_indir(cari_kodu, false))[1]).toEqual({
    stok_barkod: '8690000000012',
    stok_adi: 'Kasa',
    stok_kodu: 'DEP1',
    depozito_giden: 6.3,
    depozito_gelen: 2.1,
  });
});

test('a container is one, with and without the leading zeros of its barcode', async () => {
  const sold = (...stok_listesi: Sale['stok_listesi']): Sale => ({
    cari_kodu: 'NEW',
    evrak_tarihi: '2024-03-05 00:00:00',
    stok_listesi,
  });
  // Rows are read by id, so the spelling stored first names the merged container; the negative
  // quantity counts as 2 returned.
  await store(sold(container('00000077', -2)));
  await store(sold(container('77', 5)));
  const rows = await cari_stok_bakiyesi_indir('NEW', false);
  expect(rows).toMatchObject([{ stok_barkod: '00000077', depozito_giden: 5, depozito_gelen: 2 }]);
});

test('a sale counts once, whether it waits here or has reached the server', async () => {
  const { cari_kodu } = wholesaler.rows('CARI_HESAPLAR')[0] ?? {};
  const history = () => cari_stok_bakiyesi_indir(String(cari_kodu), false);
  const [held] = await history();
  const { stok_barkod, stok_kodu } = held as DepozitoHareket;
  const evrak = {
    uuid: 'u1',
    cari_kodu: String(cari_kodu),
    depoid: '1',
    evrak_tarihi: '2026-03-05 9:7:3',
    stok_listesi: [{ ...container(stok_barkod, 3), stok_kodu }],
  };
  await store(evrak);
  const waiting = await history();
  expect(waiting.find((row) => row.stok_barkod === stok_barkod)?.depozito_giden).toBe(
    Number(held?.depozito_giden) + 3,
  );

  await postToBackOffice(
    'pelmor_veri_gonder_v2',
    {
      ...identity(),
      veri_tipi: 17,
      veri_icerigi: JSON.stringify([{ ...evrak, normal_iade: '0' }]),
    },
    { timeout: 5000 },
  );
  // Marks the local copy as transferred; otherwise the 3 would be counted both here and at the
  // server.
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 2');
  // Sorted, since a waiting sale is merged ahead of the history and can change which container
  // comes first.
  const totals = (rows: DepozitoHareket[]) =>
    rows.map(({ stok_barkod: barkod, depozito_giden }) => [barkod, depozito_giden]).sort();
  expect(totals(await history())).toEqual(totals(waiting));
});

test.each(['drop', 'nonsense', 'status'] as const)(
  'no figures are better than wrong ones: %s',
  async (kind) => {
    office.misbehave([{ kind }]);
    await expect(cari_stok_bakiyesi_indir('NEW', false)).rejects.toThrow();
  },
);
