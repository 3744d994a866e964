import { type Numeral, toDecimal } from '../base/numbers';

/** An amount to the kuruş. Halves go away from zero, so that a return gives back what its sale took. */
export function roundMoney(amount: number): number {
  // 0.165 TL may come as 0.00394230 USD times their rate, which is a little less.
  const size = toDecimal(toDecimal(Math.abs(amount), 6), 2);
  return amount < 0 && size !== 0 ? -size : size;
}

/**
 * What a document's total comes to in TL: the one figure that balance, risk limit, reports and whatever
 * is to be paid go by. What is stored and sent keeps the document's currency, unrounded.
 */
export const payableInLira = (yekun: number, doviz_kuru?: Numeral | null): number =>
  roundMoney(yekun * (Number(doviz_kuru) || 1));
