/** Text, which is folded to ASCII on its way to the printer. */
export const TEXT = 0;
/** The bytes of an image or a QR code, which nothing may change. */
export const RAW = 1;

export interface Segment {
  type: typeof TEXT | typeof RAW;
  /** One character a byte. */
  data: string;
}

/** What one print sends, in order. A value, so that a second print can't overwrite it. */
export type PrintJob = readonly Segment[];

const TURKISH = 'ÂâûÇçĞğİıŞşÖöÜü';
const PLAIN = 'AauCcGgIiSsOoUu';
const TURKISH_LETTER = new RegExp(`[${TURKISH}]`, 'g');

/** Printers are never switched to a Turkish code page. One letter for one, so columns stay. */
export const clearTurkishChar = (metin: string): string =>
  metin.replace(TURKISH_LETTER, (letter) => PLAIN.charAt(TURKISH.indexOf(letter)));

/** What phones and office programs write, by what every printer has for it. */
const SIGNS = new Map(
  Object.entries({
    "'": '‘’‚‛′ʼ',
    '"': '“”„‟″',
    '-': '‐‒–—―−',
    '*': '•●▪',
    '/': '⁄',
    '<': '‹',
    '>': '›',
    ' ': '\u2028\u2029',
    TL: '₺',
    EUR: '€',
    e: 'ə',
    E: 'Ə',
    l: 'ł',
    L: 'Ł',
    d: 'đ',
    D: 'Đ',
    oe: 'œ',
    OE: 'Œ',
  }).flatMap(([plain, signs]) => [...signs].map((sign) => [sign, plain] as const)),
);
const WIDE = /[^\0-\xff]/gu;
const WIDE_PUNCTUATION = /(?![\0-\xff])\p{P}/gu;

/**
 * A text without signs that have no byte: they would be question marks on paper. It may get longer, so it is
 * asked for before the text is laid out.
 */
export const printable = (text: string): string =>
  text
    .normalize('NFC')
    .replace(WIDE, (sign) =>
      (SIGNS.get(sign) ?? sign.normalize('NFKD'))
        .replace(/[\p{M}\p{Cf}]/gu, '')
        .replace(WIDE, (part) => SIGNS.get(part) ?? part),
    );

/** The same of punctuation alone: a label printer may have letters of any script. */
export const plainPunctuation = (text: string): string =>
  text.replace(WIDE_PUNCTUATION, (sign) => SIGNS.get(sign) ?? sign.normalize('NFKD'));

/** The job as it goes to the printer, one character a byte. */
export const outputText = (job: PrintJob): string =>
  job.map(({ type, data }) => (type === RAW ? data : clearTurkishChar(data))).join('');
