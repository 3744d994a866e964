import { expect, test } from 'vitest';
import { sealedPassword, watchPasswords } from './passwords';

const OWN = 'şifre "1"';
const blanks = ' \u00a0'.repeat(1000);

/** How many passwords besides the user's own are seen in a body that comes in pieces of this size. */
async function seenIn(body: string | Buffer, size: number): Promise<number> {
  const bytes = Buffer.from(body);
  const pieces = Array.from({ length: Math.ceil(bytes.length / size) }, (_, n) =>
    bytes.subarray(n * size, (n + 1) * size),
  );
  let seen = 0;
  const found = (password: string) => {
    if (password !== sealedPassword(OWN)) seen++;
  };
  const passed: Buffer[] = [];
  for await (const piece of watchPasswords(pieces, found, async () => {})) passed.push(piece);
  expect(Buffer.concat(passed).equals(bytes)).toBe(true);
  return seen;
}

test.each([
  ['as terminals send it', '{"kullanici_adi":"boss","parola":"1"}'],
  ['behind his own', `{"parola":${JSON.stringify(OWN)},"parola":"1"}`],
  ['of the console', '{"cloudUri":"","pass":"1"}'],
  ['in capitals and single quotes', "{'PAROLA':'1'}"],
  ['without quotes', '{"a":1, parola : 1}'],
  ['behind many blanks', `{${blanks}parola${blanks}:${blanks}'1'}`],
  ['with many blanks behind its name', `{"parola"${blanks}:"1"}`],
  ['with an escaped letter', '{"\\u0050arola":"1"}'],
  ['too long', `{"parola":"${'1'.repeat(2000)}"}`],
  ['in a text', JSON.stringify({ dto: JSON.stringify({ dto: '{"parola":"1"}' }) })],
  ['in another character set', Buffer.from('\ufeff{"parola":"1"}', 'utf16le')],
])('a password %s is seen, however the request is cut', async (_, body) => {
  for (const size of [1, 7, 501, 10_000]) expect(await seenIn(body, size)).toBeGreaterThan(0);
});

test('notes and prints hold no password, however they are cut', async () => {
  const notes = ['parola: 12', 'Wifi parola: 12', 'Parola : ç', '"parola" sor', 'C:\\u2'];
  const documents = notes.map((aciklama) => ({ aciklama, ozel: 'x'.repeat(200) }));
  const dto = { parola: OWN, veri_icerigi: JSON.stringify(documents) };
  for (const body of [JSON.stringify({ dto }), '\x1b@\0ş,\xff Wifi\nparola: 12\n']) {
    for (const size of [1, 7, 501, 10_000]) expect(await seenIn(body, size)).toBe(0);
  }
});
