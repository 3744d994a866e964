import { expect, test } from 'vitest';
import { readDate } from '../base/dates';
import { clearStorage, setlocalstorage } from '../base/storage';
import { contradictedTime } from './clock';

test.each([
  // Each set by the server's clock; the end of the download by this one; now.
  { clock: 'right', sets: ['2026-12-27 08:00:00'], here: '2026-12-27 08:01:00', now: '2027-02-01' },
  {
    clock: 'fallen back',
    sets: ['2026-12-27'],
    here: '2026-12-27',
    now: '2020-01-01',
    wrong: true,
  },
  {
    clock: 'ahead',
    sets: ['1900-01-01', '2026-12-27'],
    here: '2027-01-06',
    now: '2027-01-07',
    wrong: true,
  },
  { clock: 'put right since', sets: ['2026-12-27'], here: '2027-01-06', now: '2026-12-28' },
  {
    clock: 'in another time zone',
    sets: ['2026-12-27 08:00'],
    here: '2026-12-27 20:00',
    now: '2026-12-26 21:00',
  },
  {
    clock: 'of a device that asks for all anew',
    sets: ['1900-01-01', ''],
    here: '2026-12-27',
    now: '2026-12-28',
  },
])('a clock that is $clock', ({ sets, here, now, wrong = false }) => {
  clearStorage();
  for (const [set, time] of sets.entries()) setlocalstorage(`son_veri_tarihi_${set}`, time);
  setlocalstorage('son_veri_tarihi', here);
  expect(contradictedTime(readDate(now).getTime()) !== undefined).toBe(wrong);
});
