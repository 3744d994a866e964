import { roundTo } from '../base/rounding';
import { userNumber } from './user';

const decimalsOf = (value: number): number => /\.(\d+)$/.exec(String(value))?.[1]?.length ?? 0;

/**
 * A quantity that somebody gives, rounded as the company wants it. One that it takes the place of may have
 * more decimals, from a weighed label for example: what is added to those keeps them.
 */
export const givenQuantity = (quantity: number, now = 0): number =>
  roundTo(quantity, Math.max(userNumber('ondalik_basamak_miktar'), decimalsOf(now)));
