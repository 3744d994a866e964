import { roundTo } from './rounding';
import { fold } from './text';

/** A number from a screen, a server or storage: it may be its decimal text. */
export type Numeral = number | string;

/** A finite decimal number, written with or without an exponent. Blanks around it don't count. */
export function isNumeric(n: unknown): boolean {
  if (typeof n === 'number') return Number.isFinite(n);
  return (
    typeof n === 'string' &&
    /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i.test(n) &&
    Number.isFinite(Number(n))
  );
}

/** A number as it stands in a field that people type into, with a comma before its decimals. */
export const toField = (value: number | string): string => String(value).replace('.', ',');

/** Points that can only stand between thousands: before a decimal comma, or more than one. */
const GROUPED = /^-?[1-9]\d{0,2}((\.\d{3})+,\d*|(\.\d{3}){2,})$/;

/** A single point before exactly three digits: it may begin decimals, or separate thousands. */
export const isAmbiguous = (text: string): boolean => /^-?[1-9]\d{0,2}\.\d{3}$/.test(text.trim());

/**
 * What was typed into such a field, the way numbers are read. A single point is a decimal point, unless as many
 * digits follow it as the figure can't have: 1.250 TL are a thousand and more.
 */
export function fromField(text: string, decimals = Number.POSITIVE_INFINITY): string {
  const typed = text.trim();
  const isGrouped = GROUPED.test(typed) || (decimals < 3 && isAmbiguous(typed));
  return (isGrouped ? typed.replaceAll('.', '') : typed).replace(',', '.');
}

/** The same in an English notation: 1,250.50 and 1,250,000. */
const ENGLISH = /^-?[1-9]\d{0,2}((,\d{3})+\.\d*|(,\d{3}){2,})$/;

/**
 * A number of another system, whichever decimal sign it writes. Null: there is none; undefined: it can't
 * be read, and must not be guessed.
 */
export function readNumber(value: unknown): number | null | undefined {
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  if (value === null || value === undefined) return null;
  if (typeof value === 'boolean') return Number(value);
  if (typeof value !== 'string') return undefined;
  const text = value.trim();
  if (text === '') return null;
  const plain = ENGLISH.test(text) ? text.replaceAll(',', '') : fromField(text);
  return isNumeric(plain) ? Number(plain) : undefined;
}

const FLAGS: Readonly<Record<string, boolean>> = {
  ...{ 1: true, TRUE: true, EVET: true, E: true, YES: true, Y: true },
  ...{ 0: false, FALSE: false, HAYIR: false, H: false, NO: false, N: false },
};

/** A yes or a no of another system. Undefined: it is neither. */
export const readFlag = (value: unknown): boolean | undefined => FLAGS[fold(String(value)).trim()];

const formatters = new Map<number, Intl.NumberFormat>();

/**
 * A number as it is shown: 1.234,50. No decimal places means two. A numeric text keeps its digits,
 * only its marks change.
 */
export function formatNumeric(value: number | string, decimal_places = 0): string {
  if (typeof value === 'string') {
    return value.replace(/,|\./g, (mark) => (mark === ',' ? '.' : ','));
  }
  const places = decimal_places || 2;
  let formatter = formatters.get(places);
  if (formatter === undefined) {
    formatter = new Intl.NumberFormat('tr-TR', {
      minimumFractionDigits: places,
      maximumFractionDigits: places,
    });
    formatters.set(places, formatter);
  }
  return formatter.format(value);
}

/** How a number is written, with so many decimals. What is none is written as 0. */
export type Form = (value: number, places: number) => string;

/** 1.234,50; no places means two. */
export const grouped: Form = (value, places) =>
  formatNumeric(roundTo(value, places || 2) || 0, places);
/** 1234.50 */
export const fixed: Form = (value, places) => (roundTo(value, places) || 0).toFixed(places);
/** 1234.5 */
export const short: Form = (value, places) => String(roundTo(value, places) || 0);

export function sumOf<Item>(list: readonly Item[], fn: (item: Item) => number): number {
  return list.reduce((sum, item) => sum + fn(item), 0);
}

/** How a currency code is shown. */
export function dovizSembolGetir(sembol: string): string {
  switch (sembol) {
    case 'TL':
      return '₺';
    case 'USD':
      return '$';
    case 'EUR':
      return '€';
    default:
      return sembol;
  }
}
