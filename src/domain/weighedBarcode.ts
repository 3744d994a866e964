/*
 * The scale prints an article's code and its weight into one barcode: a prefix of two characters, ten
 * digits for both, a check digit. The layout type says how many digits belong to the code (one for
 * every four types) and how many of the others are decimals.
 */

const PREFIX = 2;
const DIGITS = 10;
const LAYOUTS = 36;

const codeDigits = (barkod_tip: number): number =>
  barkod_tip >= 0 && barkod_tip < LAYOUTS ? Math.floor(barkod_tip / 4) + 1 : DIGITS;

/** The digits that stand for the article. */
export const terazibarkodstokkodugetir = (barkod: string, barkod_tip: number): string =>
  barkod.slice(PREFIX, PREFIX + codeDigits(barkod_tip));

/** The quantity as a text; without digits when the barcode is too short to have one. */
export function terazibarkodmiktargetir(barkod: string, barkod_tip: number): string {
  const code = codeDigits(barkod_tip);
  if (code === DIGITS) return '0';
  const digits = barkod.slice(PREFIX + code, PREFIX + DIGITS);
  const decimals = barkod_tip % 4;
  if (digits === '' || decimals === 0) return digits;
  const whole = DIGITS - code - decimals;
  return whole > 0
    ? `${digits.slice(0, whole)}.${digits.slice(whole)}`
    : `0.${'0'.repeat(-whole)}${digits}`;
}

/** Anything but a text of twelve characters stays as it is. */
export function createBarcodeWithCheckDigit(barcode: string): string {
  if (barcode.length !== PREFIX + DIGITS) return barcode;
  const sum = [...barcode].reduce((total, digit, n) => total + Number(digit) * (n % 2 ? 3 : 1), 0);
  return `${barcode}${(10 - (sum % 10)) % 10}`;
}

/**
 * The full barcode for a registered one and a quantity, which is cut to the layout's decimals. Empty
 * when the layout can't hold the quantity.
 */
export function terazibarkodmiktaryerlestir(
  barkod: string,
  barkod_tip: number,
  miktar: number,
): string {
  const decimals = barkod_tip % 4;
  const places = DIGITS - codeDigits(barkod_tip) - decimals;
  // Nine decimals leave out binary noise: 1.4 - 0.1 is not to be cut to 1.299.
  const [, whole, fraction = ''] = /^(\d+)\.(\d+)$/.exec(miktar.toFixed(9)) ?? [];
  if (!whole || !(whole.length <= places)) return '';
  return createBarcodeWithCheckDigit(
    barkod + whole.padStart(places, '0') + fraction.slice(0, decimals),
  );
}
