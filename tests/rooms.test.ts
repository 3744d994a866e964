import { readdirSync, readFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { expect, test } from 'vitest';

const rooms = [
  'platform',
  'languages',
  'common',
  'store',
  'document',
  'sync',
  'print',
  'services',
  'workers',
  'templates',
  'entry',
  'kinds',
  'zpages',
  'app',
];
const src = join(import.meta.dirname, '../src');

test('a room imports only from itself and from the rooms below it', () => {
  const wrong: string[] = [];
  for (const file of readdirSync(src, { recursive: true, encoding: 'utf8' })) {
    if (!file.endsWith('.ts')) continue;
    const room = rooms.indexOf(file.split(sep)[0] ?? '');
    const text = readFileSync(join(src, file), 'utf8');
    for (const [, path = ''] of text.matchAll(/(?:from|import\()\s*'(\.[^']+)'/g)) {
      const target = relative(src, join(src, file, '..', path));
      if (rooms.indexOf(target.split(sep)[0] ?? '') > room) wrong.push(`${file} -> ${target}`);
    }
  }
  expect(wrong).toEqual([]);
});
