/*
 * Checks how the name of a backup becomes its listed time.
 */
import { expect, test } from 'vitest';
import { yedek_isminden_zaman_al } from './backups';
import { layOver } from './user';

test('a backup is listed by the time in its name', () => {
  // The prefix that is cut off contains this code.
  layOver({ kod_eki: '07' });
  expect(yedek_isminden_zaman_al('Korvend07_20241231235958.db')).toBe('31.12.2024 23:59:58');
});
