import { fromField } from '../base/numbers';
import { roundTo } from '../base/rounding';
import { userNumber } from './user';

const decimalsOf = (value: number): number => /\.(\d+)$/.exec(String(value))?.[1]?.length ?? 0;

/**
 * How many decimals a quantity can have that somebody gives. One that it takes the place of may have more than the
 * company wants, from a weighed label for example: what is added to those keeps them.
 */
export const quantityDecimals = (now = 0): number =>
  Math.max(userNumber('ondalik_basamak_miktar'), decimalsOf(now));

export const givenQuantity = (quantity: number, now = 0): number =>
  roundTo(quantity, quantityDecimals(now));

/** What was typed into a field of a quantity: 1.250 pieces are a thousand and more. */
export const readQuantity = (text: string, now = 0): string =>
  fromField(text, quantityDecimals(now));
