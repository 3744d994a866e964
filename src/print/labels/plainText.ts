/**
 * Strips tags and comments from HTML, then decodes character references through this table or by
 * their number. Tags go first, so that an escaped "&lt;b&gt;" survives as the text "<b>".
 */
const NAMED = new Map(
  Object.entries({
    amp: '&',
    lt: '<',
    gt: '>',
    quot: '"',
    apos: "'",
    nbsp: ' ',
    deg: '°',
    rsquo: "'",
    lsquo: "'",
    ldquo: '"',
    rdquo: '"',
    ndash: '-',
    mdash: '-',
    hellip: '...',
    ccedil: 'ç',
    Ccedil: 'Ç',
    ouml: 'ö',
    Ouml: 'Ö',
    uuml: 'ü',
    Uuml: 'Ü',
    acirc: 'â',
    Acirc: 'Â',
    icirc: 'î',
    ucirc: 'û',
    scedil: 'ş',
    Scedil: 'Ş',
    gbreve: 'ğ',
    Gbreve: 'Ğ',
    imath: 'ı',
    Idot: 'İ',
  }),
);

function character(reference: string, name: string): string {
  if (!name.startsWith('#')) return NAMED.get(name) ?? reference;
  // The zero in front makes both notations readable for `Number`: "#231" becomes "0231" and "#xE7"
  // becomes "0xE7", both ç. What is no number fails the comparison and stays as written.
  const code = Number(`0${name.slice(1)}`);
  return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : reference;
}

/** The text of a description that the back office keeps as HTML. */
export const htmlToPlainText = (markup: string): string =>
  markup
    .replace(/<!--.*?-->|<\/?[a-z][^>]*>/gis, '')
    .replace(/&(#?\w+);/g, character)
    .trim();
