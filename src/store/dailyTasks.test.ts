/*
 * Runs the clearing of old data and the daily odometer question against a store in memory. The
 * clearing tests fill doc2, doc and LOG or the local storage, call gonderilenEvraklariSil and
 * compare what is left. How long sent documents stay is a setting of the shared glbPelmorUser,
 * which two of the tests set before they clear. Both subjects depend on the date, so the tests
 * that move the clock hand it back when they finish.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { formatYYYYMMDD, formatYYYYMMDDTIME } from '../base/dates';
import { getlocalstorage, setlocalstorage, storageKeys } from '../base/storage';
import { glbPelmorUser } from '../domain/user';
import { notedClock } from './clock';
import { db } from './databases';
import { gonderilenEvraklariSil } from './documents/purge';
import { openMemoryStore } from './memoryStore';
import { isOdometerDue, isOdometerReading, storeOdometerReading } from './queues/odometer';

/**
 * Calendar days back from today, without a time. A negative count gives a day to come:
 * daysAgo(-300) lies 300 days ahead.
 */
const daysAgo = (days: number) => {
  const date = new Date();
  date.setDate(date.getDate() - days);
  return formatYYYYMMDD(date);
};
const uuids = async () =>
  (await db.rows<{ evrakUUID: string }>('SELECT evrakUUID FROM doc2 ORDER BY id')).map(
    ({ evrakUUID }) => evrakUUID,
  );

beforeEach(async () => {
  await openMemoryStore();
  setlocalstorage('son_arac_km_sorgu_tarih', '');
});

test('sent documents and change records go when they are old enough, nothing else does', async () => {
  // Exactly five days back, shifted by some minutes. With five days to keep, -1 falls just outside
  // the limit and 1 just inside, so a comparison by whole days would fail here.
  const fiveDaysAgo = (minutes: number) =>
    formatYYYYMMDDTIME(new Date(Date.now() - 5 * 86_400_000 + minutes * 60_000));
  // State 2 alone lets a document go: those with 0 and 1 stay even after 400 days, and so does one
  // without a date. The time 9:7:3 has no leading zeros and must still be understood.
  for (const [uuid, date, state] of [
    ['a minute too old', fiveDaysAgo(-1), 2],
    ['a minute too young', fiveDaysAgo(1), 2],
    ['old', `${daysAgo(6)} 9:7:3`, 2],
    ['fresh', `${daysAgo(3)} 09:07:03`, 2],
    ['unsent', daysAgo(400), 0],
    ['taken', daysAgo(400), 1],
    ['undated', '', 2],
  ] as const) {
    await db.run('INSERT INTO doc2 (evrakUUID, evrakTarih, evrakAktarimDurum) VALUES (?, ?, ?)', [
      uuid,
      date,
      state,
    ]);
  }
  const old = { id: 1, evrak_tarihi: `${daysAgo(9)} 9:7` };
  const fresh = { id: 2, evrak_tarihi: daysAgo(1) };
  const lists = {
    yeni_cari_gonderilen: [old, fresh, old, { id: 3 }, old],
    km_gonderilen: [{ tarih: daysAgo(9) }],
    bekleyen: [old],
  };
  for (const [id, list] of Object.entries(lists)) {
    await db.run('INSERT INTO doc VALUES (?, ?)', [id, JSON.stringify(list)]);
  }

  // A negative setting keeps everything, so the seven rows are still there.
  glbPelmorUser.gonderilen_evraklari_sakla = -1;
  await gonderilenEvraklariSil();
  expect(await uuids()).toHaveLength(7);

  // The setting may also be a text.
  glbPelmorUser.gonderilen_evraklari_sakla = '5';
  await gonderilenEvraklariSil();
  expect(await uuids()).toEqual(['a minute too young', 'fresh', 'unsent', 'taken', 'undated']);
  const rows = await db.rows<{ _id: string; _value: string }>('SELECT * FROM doc');
  // Of three equal old entries the first two go and the last one of the list stays, as does the
  // entry without a date. The other two lists are left as they were.
  expect(Object.fromEntries(rows.map(({ _id, _value }) => [_id, JSON.parse(_value)]))).toEqual({
    ...lists,
    yeni_cari_gonderilen: [fresh, { id: 3 }, old],
  });
});

test('a user who keeps no sent documents is rid of those of another setting, but for today’s', async () => {
  const now = formatYYYYMMDDTIME(new Date());
  await db.run(
    'INSERT INTO doc2 (evrakUUID, evrakTarih, evrakAktarimDurum) VALUES (?, ?, 2), (?, ?, 2)',
    ['old', daysAgo(2), 'code', now],
  );
  glbPelmorUser.gonderilen_evraklari_sakla = 0;
  await gonderilenEvraklariSil();
  expect(await uuids()).toEqual(['code']);
});

test('the past is forgotten, but not when a vehicle was last loaded', async () => {
  for (const [type, day] of [
    ['EVRAK_KAYIT_ARACY', 90],
    ['EVRAK_KAYIT_ARACY', 60],
    ['GIRIS', 60],
    ['GIRIS', 3],
  ] as const) {
    await db.run('INSERT INTO LOG (log_tipi, log_tarihi) VALUES (?, ?)', [type, daysAgo(day)]);
  }
  for (const day of [60, 3]) setlocalstorage(`gunluk_ozet:${daysAgo(day)}`, '[]');
  await gonderilenEvraklariSil();
  // Two rows bear the day 60 days back, and one of them is left. The row of 90 days ago goes
  // although it has the type of a loading, because a later loading is there.
  expect(await db.rows('SELECT log_tarihi FROM LOG')).toEqual([
    { log_tarihi: daysAgo(60) },
    { log_tarihi: daysAgo(3) },
  ]);
  expect(storageKeys('gunluk_ozet:')).toEqual([`gunluk_ozet:${daysAgo(3)}`]);
});

test('a clock that has jumped ahead since the last download deletes nothing', async () => {
  onTestFinished(() => void vi.useRealTimers());
  const today = formatYYYYMMDD(new Date());
  setlocalstorage(`gunluk_ozet:${today}`, '[]');
  await db.run('INSERT INTO doc2 (evrakUUID, evrakTarih, evrakAktarimDurum) VALUES (?, ?, 2)', [
    'sent',
    formatYYYYMMDDTIME(new Date()),
  ]);
  // Stands for a download at which the server's time equals that of the device.
  const download = () => {
    for (const [key, value] of Object.entries(notedClock(formatYYYYMMDDTIME(new Date())))) {
      setlocalstorage(key, value);
    }
  };
  const left = async () => [...(await uuids()), ...storageKeys('gunluk_ozet:')];
  download();
  // Moves the date of the device alone. The time noted at the download now lies 30 days behind it.
  vi.setSystemTime(Date.now() + 30 * 86_400_000);
  await gonderilenEvraklariSil();
  expect(await left()).toEqual(['sent', `gunluk_ozet:${today}`]);
  // The server's time has come as far.
  download();
  await gonderilenEvraklariSil();
  expect(await left()).toEqual([]);
});

test('the odometer is asked once a day, and the day is done only with its reading', async () => {
  onTestFinished(() => void vi.useRealTimers());
  expect(isOdometerDue()).toBe(true);
  await storeOdometerReading('34 ABC 12', '000123');
  expect(isOdometerDue()).toBe(false);

  setlocalstorage('son_arac_km_sorgu_tarih', `${daysAgo(1)} 00:00:00`);
  expect(isOdometerDue()).toBe(true);
  await storeOdometerReading('34 ABC 12', '456');
  const queue = await db.row<{ _value: string }>('SELECT _value FROM doc');
  const readings = JSON.parse(queue?._value ?? '') as { km_bilgi: string }[];
  expect(readings.map(({ km_bilgi }) => km_bilgi)).toEqual(['000123', '456']);

  // Given by a clock that had gone ahead, and was put right.
  setlocalstorage('son_arac_km_sorgu_tarih', `${daysAgo(-300)} 00:00:00`);
  // A day noted 300 days ahead holds the question back for today, not until that day has come:
  // tomorrow it is due again.
  expect(isOdometerDue()).toBe(false);
  vi.setSystemTime(Date.now() + 86_400_000);
  expect(isOdometerDue()).toBe(true);

  // Without its table the reading can't be stored. The day must then stay open, or the reading
  // would be missed until tomorrow.
  setlocalstorage('son_arac_km_sorgu_tarih', '');
  await db.run('DROP TABLE doc');
  await expect(storeOdometerReading('34 ABC 12', '789')).rejects.toThrow();
  expect(getlocalstorage('son_arac_km_sorgu_tarih')).toBe('');
  expect(['', '0', '-5', '12.5', '000123'].map(isOdometerReading)).toEqual([
    false,
    false,
    false,
    false,
    true,
  ]);
});
