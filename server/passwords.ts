import { randomUUID } from 'node:crypto';
import { seal } from './seal';

/** An empty one, which no terminal sends, is like no other; so is one that can't be read. */
export const sealedPassword = (password: unknown): string =>
  seal(password ? String(password) : randomUUID());

/** The members in which terminals send passwords: the users' and the managers', and the console's. */
const NAMES = ['parola', 'pass'];
/** Characters. No password is as long as this, but documents are. */
const LONG_TEXT = 200;
/** Stands for what has been left out: no text in UTF-8 has this byte. */
const LEFT_OUT = '\xff';
/** Characters to wait for before long texts are left out, and the most that may remain. */
const STEP = 50_000;
const LIMIT = 300_000;

/** The last text may go on in the next piece. */
const withoutLongTexts = (json: string): string =>
  json.replace(/"((?:[^"\\]|\\.)*)("?)/gs, (whole, text: string, end: string) =>
    text.length < LONG_TEXT ? whole : `"${LEFT_OUT}${end}`,
  );

/**
 * The passwords in a request, sealed. Its JSON has a character for each byte. What isn't written as terminals write it
 * counts as one: an office may find a password where a member is named twice, in other quotes or another character set.
 */
export function passwordsIn(json: string): string[] {
  const found: string[] = [];
  try {
    const sent = JSON.parse(json, (name, value) => {
      if (NAMES.includes(name.toLowerCase())) {
        const isWhole = typeof value === 'string' && !value.includes(LEFT_OUT);
        found.push(sealedPassword(isWhole && Buffer.from(value, 'latin1').toString()));
      }
      return value;
    });
    if (JSON.stringify(sent) === json) return found;
  } catch {
    // An office may be less strict.
  }
  return [sealedPassword('')];
}

/**
 * Hands on a request's body, always a piece behind: back offices read a request to its end before they judge it. Before
 * the last piece, `mayEnd` is told the JSON, a large one without its long texts, and waited for.
 */
export async function* holdEnd(
  body: Iterable<Buffer> | AsyncIterable<Buffer>,
  mayEnd: (json: string) => Promise<void>,
): AsyncGenerator<Buffer> {
  let json = '';
  let enough = STEP;
  let last: Buffer | undefined;
  for await (const piece of body) {
    if (last) yield last;
    last = piece;
    json += piece.toString('latin1');
    if (json.length < enough) continue;
    json = withoutLongTexts(json);
    if (json.length > LIMIT) json = LEFT_OUT;
    // What remains is searched again only with as much new.
    enough = STEP + 2 * json.length;
  }
  await mayEnd(json);
  if (last) yield last;
}
