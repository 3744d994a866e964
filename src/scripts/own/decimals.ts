import { movePoint } from '../../base/rounding';

/** Scripts count on halves that go up, also below zero: -2.5 is -2. Everybody else rounds by `roundTo`. */
export function toDecimal(value: number, decimalPlaces: number): number {
  if (!Number.isFinite(value)) return value;
  return movePoint(Math.round(movePoint(value, decimalPlaces)), -decimalPlaces);
}

/** Cuts off what follows the first `points` decimals, without rounding. A text stays a text. */
export function sliceDecimal(value: number, points: number): number;
export function sliceDecimal(value: string, points: number): string;
export function sliceDecimal(value: number | string, points: number): number | string {
  if (typeof value === 'number') {
    if (!Number.isFinite(value)) return value;
    return movePoint(Math.trunc(movePoint(value, points)), -points);
  }
  const point = value.indexOf('.');
  if (point < 0) return value;
  return value.slice(0, points > 0 ? point + 1 + points : point);
}
