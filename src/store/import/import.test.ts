import { beforeEach, expect, test } from 'vitest';
import { DB_TABLES } from '../../domain/enums';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import type { PageJob, ReadPage } from './import';

beforeEach(async () => void (await openMemoryStore()));

const read = (veri_tipi: number, text: string) =>
  db.job<ReadPage>('readPage', { reply: new TextEncoder().encode(text), veri_tipi });

async function store(veri_tipi: number, table: string, data: unknown, template?: string[]) {
  const d = JSON.stringify({ status: 1, serverTime: 'now', data, template });
  const page = await read(veri_tipi, JSON.stringify({ d }));
  const { id } = page;
  const job = { id, veri_tipi, table, page: 0, last: true, twins: false, keepBalances: true };
  await db.job('storePage', { ...job, statements: [] } satisfies PageJob);
  return page;
}

test('rows come as records or as lists, and only known columns get into the table', async () => {
  const { FIYAT_TANIMLARI } = DB_TABLES;
  const records = [
    { id: 1, ADI: "O'nun", default_fiyat: true, 'kod) VALUES (1); --': 1 },
    { id: 2, kod: 7, formul: { a: 1 } },
  ];
  expect(await store(FIYAT_TANIMLARI, 'FIYAT_TANIMLARI', records)).toMatchObject({
    status: 1,
    count: 2,
    serverTime: 'now',
  });
  await store(FIYAT_TANIMLARI, 'FIYAT_TANIMLARI', [[3, 1.5, 'more']], ['id', 'adi']);
  await store(FIYAT_TANIMLARI, 'FIYAT_TANIMLARI', [{ id: 4, adi: 'record' }], ['adi', 'id']);
  expect(await db.rows('SELECT id, adi, kod, default_fiyat, formul FROM FIYAT_TANIMLARI')).toEqual([
    { id: 1, adi: "O'nun", kod: null, default_fiyat: 'true', formul: null },
    { id: 2, adi: null, kod: 7, default_fiyat: null, formul: '{"a":1}' },
    { id: 3, adi: '1.5', kod: null, default_fiyat: null, formul: null },
    { id: 4, adi: 'record', kod: null, default_fiyat: null, formul: null },
  ]);
});

test('a changed customer takes the place of the old one and keeps what was not sent', async () => {
  await db.run(
    `INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi, bakiye, risklimiti)
     VALUES (1, 'A', 'old', 50, 100), (2, 'B', 'old', 60, 100)`,
  );
  const rows = [
    { id: 9, cari_kodu: 'A', cari_adi: 'new' },
    { id: 3, cari_kodu: 'C', cari_adi: 'new', bakiye: 70 },
  ];
  await store(DB_TABLES.CARI_HESAPLAR, 'CARI_HESAPLAR', rows);
  expect(
    await db.rows('SELECT id, cari_adi, bakiye, risklimiti FROM CARI_HESAPLAR ORDER BY cari_kodu'),
  ).toEqual([
    { id: 9, cari_adi: 'new', bakiye: 50, risklimiti: 100 },
    { id: 2, cari_adi: 'old', bakiye: 60, risklimiti: 100 },
    { id: 3, cari_adi: 'new', bakiye: 70, risklimiti: 0 },
  ]);
});

test('of a page that fails nothing is stored, and an unreadable one is no success', async () => {
  const rows = [{ id: 1 }, { id: 'no number' }];
  await expect(store(DB_TABLES.DOVIZ, 'DOVIZ', rows)).rejects.toThrow('MISMATCH');
  expect(await db.rows('SELECT * FROM DOVIZ')).toEqual([]);
  expect((await read(DB_TABLES.DOVIZ, '{"d":"{"}')).status).toBeNaN();
});
