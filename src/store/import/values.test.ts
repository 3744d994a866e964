/*
 * Reads one list of sample values by the rules of each master table column and condenses the
 * outcomes into a digest. The test compares the digest with a noted one, so that a change in how
 * values are read can't go by without a new READ_ANEW.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { dbEntities, type MasterTable, masterTables } from '../schema/masterSchema';
import { READ_ANEW } from '../schema/setUp';
import { spelledAsIn } from './spellings';
import { readValues } from './values';

const WRITTEN = [
  ...[
    '',
    ' ',
    'true',
    'FALSE',
    'Evet',
    'H',
    'abc',
    ' 8690000000012 ',
    '0',
    '007',
    '1',
    '-1',
    '2.0',
  ],
  ...['12,5', '1.250', '1.250,75', '1,250.75', '150', '% 10', '1e3', '2026-12-27', '27.12.2026'],
  ...['27/12/2026 08:05', '20261227', '/Date(1700000000000+0300)/', '0000-00-00', '31.02.2026'],
  ...[0, 1, -3, 2.5, 150, true, false],
];
/**
 * Codes that differ from a card in case, in dotted or dotless i, or in a blank at the end, and one
 * that no card has.
 */
const CARDS = ['IP-1', 'İP-1', 'abc', 'ŞİŞE', 'Kilo '];
const CODES = ['ip-1', 'ıp-1', 'IP-1 ', 'ABC', 'Abc', 'şişe', 'sise', 'kilo', 'KİLO', 'none'];

/** What the readers make of every value, each way once. */
function readAll(): unknown[] {
  // Columns that are read alike give the same text and count once; sorted later, the order of the
  // tables doesn't matter either.
  const ways = new Set<string>();
  for (const [table, columns] of Object.entries(masterTables)) {
    for (const column of Object.keys(columns)) {
      const reading = { table: table as MasterTable, columns, spellingFor: () => undefined };
      // Built anew for each column, because readValues writes into the rows it gets.
      const values = WRITTEN.map((value, n) => [n, value]);
      const { rows, unread } = readValues(reading, { members: ['satir', column], values });
      ways.add(JSON.stringify([rows.values, unread.map(({ deger }) => deger)]));
    }
  }
  return [...[...ways].sort(), CODES.map((code) => spelledAsIn(CARDS, code))];
}

test('a device that is updated has its data read anew when they are read otherwise', () => {
  const digest = createHash('sha256').update(JSON.stringify(readAll())).digest('hex').slice(0, 16);
  // Another digest: raise READ_ANEW and the master data's user_version to the next number, and note both here.
  expect({ version: READ_ANEW, digest }).toEqual({ version: 231, digest: '14ad863af1b80597' });
  expect(dbEntities.user_version).toBeGreaterThanOrEqual(READ_ANEW);
});
