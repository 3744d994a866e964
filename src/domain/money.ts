import { type Numeral, toDecimal } from '../base/numbers';

/** An amount to the kuruş. Halves go away from zero, so that a return gives back what its sale took. */
export function roundMoney(amount: number): number {
  // 1.005 may have been calculated as 1.00499999999999989.
  const size = toDecimal(toDecimal(Math.abs(amount), 8), 2);
  return amount < 0 && size !== 0 ? -size : size;
}

/**
 * What a document's total comes to in TL: the one figure that balance, risk limit, reports and whatever
 * is to be paid go by. What is stored and sent keeps the document's currency, unrounded.
 */
export const payableInLira = (yekun: number, doviz_kuru?: Numeral | null): number =>
  roundMoney(yekun * (Number(doviz_kuru) || 1));
