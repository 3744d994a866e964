/*
 * Plans visits for four customers and checks which are due on a day, in what order, and which may
 * be made. Customer 2 is locked throughout, and the route starts out as not strict.
 */
import { beforeEach, expect, test } from 'vitest';
import { layOver } from '../../domain/user';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { rotaTamamla, todaysVisits } from './route';

beforeEach(async () => {
  await openMemoryStore();
  layOver({ yetki_rota: 1 });
  for (const n of [1, 2, 3, 4]) {
    await db.run('INSERT INTO CARI_HESAPLAR (cari_kodu, cari_cari_kilitli_flg) VALUES (?, ?)', [
      `C${n}`,
      String(n === 2),
    ]);
    await db.run('INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no) VALUES (?, ?, 1)', [
      n * 10,
      `C${n}`,
    ]);
  }
});

/**
 * The address is given by its id, ten times the customer's number, not by its `adres_no`, which is
 * 1 for all.
 */
const plan = (customer: number, period: number, code: number, sira = customer) =>
  db.run(
    'INSERT INTO ROTA_TANIMLARI (cari_kodu, adres_no, ziyaretperyodu, ziyaretgunu, sira) VALUES (?, ?, ?, ?, ?)',
    [`C${customer}`, customer * 10, period, code, sira],
  );

// 5 January 2025 is a Sunday.
test.each([
  ['01-05', 1, 99, true],
  ['01-05', 2, 7, true],
  ['01-05', 2, 1, false],
  ['01-05', 3, 7, true],
  ['01-06', 3, 8, true],
  ['01-06', 3, 1, false],
  ['01-15', 3, 3, false],
  ['01-15', 8, 17, true],
  ['03-31', 5, 31, true],
  ['04-30', 4, 31, false],
  ['02-01', 7, 32, true],
  ['01-05', 9, 1, true],
  ['01-06', 12, 1, false],
  ['01-06', 10, 1_000_000, true],
])('on %s period %i with day code %i is due: %s', async (day, period, code, due) => {
  await plan(1, period, code);
  // The time makes the text local; a bare date would be read as UTC and could fall on the day
  // before. 15 January is a Wednesday in week 3, so period 8 expects 3 + 14 = 17.
  expect(await todaysVisits(new Date(`2025-${day}T00:00:00`))).toHaveLength(Number(due));
});

test('an address is listed once, by its weekly row before its daily one', async () => {
  await plan(1, 1, 0, 1);
  await plan(3, 1, 0, 5);
  const { lastId } = await plan(1, 2, 7, 9);
  // The weekly row stands for C1 with its place 9, which puts it behind C3 at 5.
  expect(await todaysVisits(new Date(2025, 0, 5))).toMatchObject([
    { cari_kodu: 'C3' },
    { id: lastId },
  ]);
});

test('a strict route opens one visit after the other; a locked customer only keeps its number', async () => {
  for (const n of [1, 2, 3, 4]) await plan(n, 1, 0);
  const route = async () =>
    (await todaysVisits()).map(
      (it) => `${it.isClosed ? '✓' : it.position} ${it.cari_kodu}${it.isEnabled ? '!' : ''}`,
    );
  // Number 2 is missing because the locked C2 is counted before it is hidden.
  expect(await route()).toEqual(['1 C1!', '3 C3!', '4 C4!']);
  layOver({ yetki_rota: 2 });
  expect(await route()).toEqual(['1 C1!', '3 C3', '4 C4']);
  await rotaTamamla(1);
  // Closed visits go last, so C2 now takes number 1 unseen, and C3 is the next open one.
  expect(await route()).toEqual(['2 C3!', '3 C4', '✓ C1']);
  // Closing counts for its day only: two days later C1 leads again.
  expect((await todaysVisits(new Date(Date.now() + 2 * 86_400_000)))[0]).toMatchObject({ id: 1 });
});
