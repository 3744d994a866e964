import { ceviriGetir } from '../../languages';
import { PrintRefused } from '../refused';
import { texts } from './texts';

/* Puts values into commands of label printers, so that they print as they are and command nothing. */

function refuse(value: string): never {
  throw new PrintRefused(`${value}\n${ceviriGetir(texts.unprintable)}`);
}

/** Languages that take values between quotes, each known by how such a line begins. */
const QUOTING = [
  // EPL
  {
    line: /^\s*[AB]\d+,/i,
    refused: /(?!)/,
    quote: (value: string) => value.replace(/["\\]/g, '\\$&'),
  },
  // TSPL
  {
    line: /^\s*(TEXT|BLOCK|BARCODE|QRCODE|DMATRIX|PDF417|AZTEC)\s/i,
    refused: /\\\[|~!/,
    quote: (value: string) => value.replaceAll('"', '\\["]'),
  },
  { line: /^/, refused: /["\\^~]/, quote: (value: string) => value },
];

/** Behind `printed`, whose last line may hold an open quote. */
export function quoteInLine(printed: string, value: string, after: string): string {
  const line = printed.slice(printed.lastIndexOf('\n') + 1);
  const isQuoted = line.split('"').length % 2 === 0;
  const way = isQuoted ? QUOTING.find((it) => it.line.test(line)) : undefined;
  if ((way?.refused ?? /[\^~]/).test(value)) refuse(value);
  return printed + (way?.quote(value) ?? value) + after;
}

const asHex = (text: string, signs: string, indicator: string): string =>
  Array.from(text, (letter) =>
    signs.includes(letter)
      ? indicator + letter.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')
      : letter,
  ).join('');

/** The same in ZPL, where a field can hold any sign as hexadecimal digits once `^FH` says so. */
export function quoteInZpl(printed: string, value: string, after: string): string {
  const start = Math.max(printed.lastIndexOf('^FS'), printed.lastIndexOf('^XA'), 0);
  const [, head = '', opening, own = ''] = /^(.*)(\^F[DV])(.*)$/s.exec(printed.slice(start)) ?? [];
  const announced = /\^FH([^^\s]?)/.exec(head);
  const indicator = announced?.[1] || '_';
  // In a text block, a backslash begins a line break.
  const escaped = head.includes('^FB') ? value.replaceAll('\\', '\\\\') : value;
  const signs = `^~${indicator}`;
  if (announced) return printed + asHex(escaped, signs, indicator) + after;
  if (!/[\^~]/.test(value)) return printed + escaped + after;
  if (!opening) refuse(value);
  const [rest = ''] = after.split('^');
  return [
    printed.slice(0, start) + head,
    `^FH${opening}`,
    asHex(own, indicator, indicator),
    asHex(escaped, signs, indicator),
    asHex(rest, indicator, indicator),
    after.slice(rest.length),
  ].join('');
}
