/** In other languages a small İ is an i with this behind it. */
const DOT = 0x307;

/** Code of a capital to the code of the plain letter it is searched as; 0 where it stays. */
const PLAIN = new Uint16Array(DOT + 1);
PLAIN[DOT] = DOT;
for (const [letter, plain] of ['ÇC', 'ĞG', 'İI', 'ÖO', 'ŞS', 'ÜU', 'ÂA', 'ÎI', 'ÛU']) {
  PLAIN[(letter as string).charCodeAt(0)] = (plain as string).charCodeAt(0);
}

/**
 * Folds a text for searching: capitals without Turkish marks. Stored and typed texts both pass through
 * here, so keyboard and case don't matter. The loop is hand-written because it runs over whole tables:
 * twice as fast as a regular expression.
 */
export function fold(text: string): string {
  const capitals = text.toUpperCase();
  let folded = '';
  let copied = 0;
  for (let i = 0; i < capitals.length; i++) {
    const plain = PLAIN[capitals.charCodeAt(i)];
    if (!plain) continue;
    folded += capitals.slice(copied, i) + (plain === DOT ? '' : String.fromCharCode(plain));
    copied = i + 1;
  }
  return copied === 0 ? capitals : folded + capitals.slice(copied);
}

/** A text whose small İ are an i and a dot, with capital ones. */
export const withWholeI = (text: string): string => text.replaceAll('i\u0307', 'İ');

/**
 * Replaces every key of the map, whatever its case, in one pass: what was put in is not searched
 * again. Where keys overlap, the one listed first wins.
 */
export function replaceAll(
  text: string,
  replacementMap: Readonly<Record<string, string | number>>,
): string {
  const keys = Object.keys(replacementMap).filter((key) => key !== '');
  if (keys.length === 0) return text;
  const literals = keys.map((key) => `(${key.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')})`);
  return text.replace(new RegExp(literals.join('|'), 'gi'), (found, ...groups) => {
    const key = keys[groups.findIndex((group) => group !== undefined)];
    return key === undefined ? found : String(replacementMap[key]);
  });
}

/** istanbul becomes Istanbul: the payment terminal knows places by language-independent case. */
export function titleCase(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1).toLowerCase();
}

/** Base64 of characters 0 to 255, in lines of 76. */
export function base64Encode(str: string): string {
  return btoa(str).replace(/.{76}(?=.)/g, '$&\n');
}

/** The bytes behind a Base64 text, as characters 0 to 255. Whatever is no Base64 symbol is skipped. */
export function base64Decode(str: string): string {
  const symbols = str.replace(/[^A-Za-z0-9+/]/g, '');
  // A single symbol left over at the end holds no whole byte.
  return atob(symbols.length % 4 === 1 ? symbols.slice(0, -1) : symbols);
}

/** A text for whoever takes it as HTML. */
export const asMarkup = (text: string): string =>
  text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`).replace(/\n/g, '<br>');

const RUN = String.raw`[^\s"<>()[\]\\.,;:@]+`;
const DOMAIN = String.raw`\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,}`;
const EMAIL = new RegExp(String.raw`^(${RUN}(\.${RUN})*|".+")@(${DOMAIN})$`);

export const isEmail = (text: string): boolean => EMAIL.test(text.toLowerCase());
