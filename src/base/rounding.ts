/**
 * Moves the decimal point in the number's text: 1.005 * 100 is 100.49999999999999, but 1.005 with its
 * point moved by two is 100.5.
 */
export function movePoint(value: number, places: number): number {
  const [digits, exponent = '0'] = String(value).split('e');
  return Number(`${digits}e${Number(exponent) + places}`);
}

/** Halves go away from zero, so that a return gives back what its sale took. 0 has no sign. */
function halvesAway(value: number, places: number): number {
  if (!Number.isFinite(value)) return value;
  const size = movePoint(Math.round(movePoint(Math.abs(value), places)), -places);
  return value < 0 ? 0 - size : size;
}

const EXACT = 8;

/** The decimal number that a calculation stands for: 2.3 - 2.1 is 0.2, not 0.19999999999999973. */
export const exact = (value: number): number => halvesAway(value, EXACT);

/** Rounds what was calculated: 11.75 * 1.18 is 13.865 and goes up, not 13.864999999999998. */
export const roundTo = (value: number, places: number): number =>
  halvesAway(places < EXACT ? exact(value) : value, places);

/** An amount of money. 0.165 TL may come as 0.00394230 USD times their rate, which is a little less. */
export const roundToKurus = (amount: number): number => halvesAway(halvesAway(amount, 6), 2);
