import { randomUUID } from 'node:crypto';
import { parsePayload } from '../src/base/payload';
import { seal } from './seal';

/** An empty one, which no terminal sends, is like no other. */
export const sealedPassword = (password: unknown): string =>
  seal(password ? String(password) : randomUUID());

/** The members in which terminals send passwords: the users' and the managers', and the console's. */
const NAME = '(?:parola|pass)';
/** All that may stand between them, in any language. */
const BLANK = '[^!-~]*';
const BEFORE_NAME = `(?<=[{,]${BLANK}`;
/** Characters in which such a member fits. */
const LENGTH = 500;

/**
 * Such a member in any quotes and at any depth, with its password if that stands there as terminals write it. An
 * office may take names without quotes too; in a note the word follows others. Escapes of plain letters may hide one,
 * and so may another character set, the only one with the last sign: no terminal has a use for either.
 */
const PASSWORD = new RegExp(
  `(?:["']${NAME}\\\\*["']|${NAME}${BEFORE_NAME}${NAME}))` +
    `${BLANK}(?::${BLANK}("(?:[^"\\\\]|\\\\.){0,200}")?|$)|(?:\\\\u00[4-7]|\\xff)[^]*`,
  'gi',
);
const NAME_MAY_FOLLOW = new RegExp(`${BEFORE_NAME})`, 'y');

/**
 * Hands on a request's body, always a piece behind. `found` is told of each password in it, sealed; `mayGoOn` is
 * waited for before every piece, and so before the last: no office judges half a request.
 */
export async function* watchPasswords(
  body: Iterable<Buffer> | AsyncIterable<Buffer>,
  found: (password: string) => void,
  mayGoOn: () => Promise<void>,
): AsyncGenerator<Buffer> {
  let text = '';
  let last: Buffer | undefined;
  const lookUntil = (end: number): void => {
    for (const { index, 1: value = '' } of text.matchAll(PASSWORD)) {
      if (index >= end) return;
      found(sealedPassword(parsePayload(Buffer.from(value, 'latin1').toString())));
    }
  };
  for await (const piece of body) {
    text += piece.toString('latin1');
    // What may go on in the next piece is looked at with that.
    const end = text.length - LENGTH;
    if (end > 0) {
      lookUntil(end);
      NAME_MAY_FOLLOW.lastIndex = end;
      text = (NAME_MAY_FOLLOW.test(text) ? '{' : '') + text.slice(end);
    }
    if (last) {
      await mayGoOn();
      yield last;
    }
    last = piece;
  }
  lookUntil(text.length);
  await mayGoOn();
  if (last) yield last;
}
