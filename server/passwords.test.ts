/*
 * Sends request bodies through `holdEnd` in pieces of several sizes and counts the passwords that
 * `passwordsIn` finds besides the user's own. The count must not depend on the cuts, and the bytes
 * must come out unchanged.
 */
import { expect, test } from 'vitest';
import { holdEnd, passwordsIn, sealedPassword } from './passwords';

/**
 * In UTF-8 the first letter takes two bytes, read as two characters: it matches only if they are
 * decoded again.
 */
const OWN = 'şifre "1"';
const blanks = ' '.repeat(1000);
const SIZES = [7, 501, 65_536];

/** How many passwords besides the user's own are seen in a body that comes in pieces of this size. */
async function seenIn(body: string | Buffer, size: number): Promise<number> {
  const bytes = Buffer.from(body);
  const pieces = Array.from({ length: Math.ceil(bytes.length / size) }, (_, n) =>
    bytes.subarray(n * size, (n + 1) * size),
  );
  let seen: string[] = [];
  const passed: Buffer[] = [];
  const mayEnd = async (json: string) => {
    // By now all pieces but the last must have been handed on: the target can't have the whole
    // request before the check.
    expect(passed).toHaveLength(pieces.length - 1);
    seen = passwordsIn(json).filter((password) => password !== sealedPassword(OWN));
  };
  for await (const piece of holdEnd(pieces, mayEnd)) passed.push(piece);
  expect(Buffer.concat(passed).equals(bytes)).toBe(true);
  return seen.length;
}

// Some count because the JSON doesn't come out of parsing as it went in. With `parola` twice,
// parsing keeps only the last, his own, but the text gets shorter. The 400,000 numbers exceed the
// limit even without long texts, so even his own password counts there.
test.each([
  ['as terminals send it', '{"kullanici_adi":"boss","parola":"1"}'],
  ['before his own', `{"parola":"1","parola":${JSON.stringify(OWN)}}`],
  ['of the console', '{"cloudUri":"","pass":"1"}'],
  ['in capitals', '{"dto":{"PAROLA":"1"}}'],
  ['in single quotes', "{'parola':'1'}"],
  ['without quotes', '{"a":1,parola:1}'],
  ['behind a comment', '{"a":1,/*"*/"parola":"1"/*"*/}'],
  ['behind many blanks', `{${blanks}"a"${blanks}:"1"}`],
  ['with an escaped letter', '{"\\u0050arola":"1"}'],
  ['of a form', 'kullanici_adi=boss&parola=1'],
  ['in another character set', Buffer.from('\ufeff{"parola":"1"}', 'utf16le')],
  ['behind a document', JSON.stringify({ icerik: '"\\ç'.repeat(70_000), parola: '1' })],
  ['behind too much', JSON.stringify({ list: Array(400_000).fill(1), parola: OWN })],
])('a password %s is seen, however the request is cut', async (_, body) => {
  for (const size of SIZES) expect(await seenIn(body, size)).toBe(1);
});

test('a password that is too long to be read is never taken for another', async () => {
  // With 1001 characters the password is left out like a document, and each reading gets a random
  // seal: two equal bodies give two.
  const long = Buffer.from(JSON.stringify({ parola: `1${blanks}`, icerik: 'x'.repeat(200_000) }));
  const seen = new Set<string>();
  const mayEnd = async (json: string) => void passwordsIn(json).forEach(seen.add, seen);
  for (const body of [[long], [long]]) for await (const _ of holdEnd(body, mayEnd));
  expect(seen.size).toBe(2);
});

test('documents and notes hold no password, however they are cut', async () => {
  const notes = ['parola: 12', 'Kat 3, parola: 12', '{parola: ç}', '"parola":"1"', 'C:\\u0041\0'];
  const documents = notes.map((aciklama) => ({ aciklama, ozel: '\ud83d😀'.repeat(9999) }));
  // The notes alone stay below the 50,000 characters at which long texts are left out; the
  // documents exceed them.
  for (const few of [documents, documents.slice(0, 1), notes]) {
    const dto = { parola: OWN, aciklama: notes[1], veri_icerigi: JSON.stringify(few) };
    for (const size of SIZES) expect(await seenIn(JSON.stringify({ dto }), size)).toBe(0);
  }
});
