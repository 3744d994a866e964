/** Repeatable chance: the same seed, table and row always give the same number in [0, 1). */
export type Chance = (table: number, row: number) => number;

export function createChance(seed: number): Chance {
  return (table, row) => {
    let hash = seed ^ Math.imul(table + 1, 0x9e3779b1) ^ Math.imul(row + 1, 0x85ebca6b);
    hash = Math.imul(hash ^ (hash >>> 16), 0x7feb352d);
    hash = Math.imul(hash ^ (hash >>> 15), 0x846ca68b);
    return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32;
  };
}

export function round(value: number, decimals = 2): number {
  // Fixed notation: what is left of a difference, such as 1e-14, has an exponent of its own.
  return Number(`${Math.round(Number(`${value.toFixed(10)}e${decimals}`))}e-${decimals}`);
}

/** An element of a list that has at least one; an index past the end starts over. */
export function at<T>(list: readonly T[], index: number): T {
  return list[Math.floor(index) % list.length] as T;
}

/** A 13-digit barcode of the Turkish number range; different numbers give different barcodes. */
export function ean13(number: number): string {
  return withCheckDigit(`869${String((number * 387_420_489) % 1e9).padStart(9, '0')}`);
}

/** Completes twelve digits to a barcode. */
export function withCheckDigit(digits: string): string {
  let sum = 0;
  for (let i = 0; i < 12; i++) sum += Number(digits[i]) * (i % 2 === 0 ? 1 : 3);
  return `${digits}${(10 - (sum % 10)) % 10}`;
}

/** A company's tax number, 10 digits. */
export function vergiNo(number: number): string {
  const digits = String(100_000_000 + ((number * 7_654_321) % 900_000_000));
  let sum = 0;
  for (let i = 0; i < 9; i++) {
    const shifted = (Number(digits[i]) + 9 - i) % 10;
    sum += shifted === 9 ? 9 : (shifted * 2 ** (9 - i)) % 9;
  }
  return `${digits}${(10 - (sum % 10)) % 10}`;
}

/** A person's identity number, 11 digits, which small shops have in place of a tax number. */
export function kimlikNo(number: number): string {
  const digits = [...String(100_000_000 + ((number * 6_543_211) % 900_000_000))].map(Number);
  const sum = (from: number) => digits.reduce((all, d, i) => (i % 2 === from ? all + d : all), 0);
  const tenth = (((sum(0) * 7 - sum(1)) % 10) + 10) % 10;
  return `${digits.join('')}${tenth}${(sum(0) + sum(1) + tenth) % 10}`;
}
