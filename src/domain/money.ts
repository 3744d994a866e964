import type { Numeral } from '../base/numbers';
import { roundToKurus } from '../base/rounding';

/**
 * What a document's total comes to in TL: the one figure that balance, risk limit, reports and whatever
 * is to be paid go by. What is stored and sent keeps the document's currency, unrounded.
 */
export const payableInLira = (yekun: number, doviz_kuru?: Numeral | null): number =>
  roundToKurus(yekun * (Number(doviz_kuru) || 1));
