/*
 * Holds the folders under src to ARCHITECTURE.md: its table rows give the rooms in order, the
 * first test compares them with the folders on disk, and the second reads the .ts files and
 * reports imports that point to a room further down the table.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { expect, test } from 'vitest';

const root = join(import.meta.dirname, '..');
const src = join(root, 'src');
const described = readFileSync(join(root, 'ARCHITECTURE.md'), 'utf8').matchAll(
  /^\| `src\/(\w+)\/`/gm,
);
const rooms = [...described].map(([, room = '']) => room);

test('every room is described', () => {
  const folders = readdirSync(src, { withFileTypes: true }).filter((entry) => entry.isDirectory());
  expect(folders.map(({ name }) => name).sort()).toEqual([...rooms].sort());
});

test('a room imports only from itself and from the rooms described above it', () => {
  const wrong: string[] = [];
  for (const file of readdirSync(src, { recursive: true, encoding: 'utf8' })) {
    if (!file.endsWith('.ts')) continue;
    const room = rooms.indexOf(file.split(sep)[0] ?? '');
    const text = readFileSync(join(src, file), 'utf8');
    for (const [, path = ''] of text.matchAll(/(?:from|import\()\s*'(\.[^']+)'/g)) {
      const target = relative(src, join(src, file, '..', path));
      // A target outside the table has index -1 and passes, as do imports that leave src.
      if (rooms.indexOf(target.split(sep)[0] ?? '') > room) wrong.push(`${file} -> ${target}`);
    }
  }
  expect(wrong).toEqual([]);
});
