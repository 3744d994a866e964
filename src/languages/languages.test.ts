/*
 * Checks that the ten subject tables share no key, so that one text cannot silently replace
 * another.
 */
import { expect, test } from 'vitest';
import { languages } from '.';
import { account } from './account';
import { document } from './document';
import { editor } from './editor';
import { entry } from './entry';
import { header } from './header';
import { kinds } from './kinds';
import { scan } from './scan';
import { shell } from './shell';
import { sync } from './sync';
import { upload } from './upload';

test('no part takes the place of a text of another', () => {
  const parts = [shell, account, sync, upload, document, entry, scan, header, editor, kinds];
  const keys = parts.flatMap((part) => Object.keys(part));
  // A key whose first index differs from its own position is a repeat, so a failure lists the
  // clashing keys.
  expect(keys.filter((key, at) => keys.indexOf(key) !== at)).toEqual([]);
  expect(keys).toHaveLength(Object.keys(languages).length);
});
