/*
 * The scale prints an article's code and its weight into one barcode: a prefix of two characters, ten
 * digits for both, a check digit. The layout type says how many digits belong to the code (one for
 * every four types) and how many of the others are decimals.
 */

const PREFIX = 2;
const DIGITS = 10;
const LAYOUTS = 36;

function split(barkod: string, barkod_tip: number): { code: string; quantity: string } {
  const digits = barkod.slice(PREFIX, PREFIX + DIGITS);
  const known = barkod_tip >= 0 && barkod_tip < LAYOUTS;
  const codeDigits = known ? Math.floor(barkod_tip / 4) + 1 : DIGITS;
  return { code: digits.slice(0, codeDigits), quantity: known ? digits.slice(codeDigits) : '0' };
}

/** The digits that stand for the article. */
export function terazibarkodstokkodugetir(barkod: string, barkod_tip: number): string {
  return split(barkod, barkod_tip).code;
}

/** The quantity as a text; without digits when the barcode is too short to have one. */
export function terazibarkodmiktargetir(barkod: string, barkod_tip: number): string {
  const { quantity } = split(barkod, barkod_tip);
  const decimals = barkod_tip >= 0 && barkod_tip < LAYOUTS ? barkod_tip % 4 : 0;
  if (decimals === 0 || quantity === '') return quantity;
  const padded = quantity.padStart(decimals + 1, '0');
  return `${padded.slice(0, -decimals)}.${padded.slice(-decimals)}`;
}
