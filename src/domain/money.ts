import { formatNumeric, type Numeral } from '../base/numbers';
import { roundToKurus } from '../base/rounding';

/** The decimals of what is paid. Prices have as many as the company wants. */
export const KURUS = 2;

/** As people read it: 1.250,00 TL. */
export const inLira = (amount: number): string => `${formatNumeric(amount, KURUS)} TL`;

/**
 * What a document's total comes to in TL: the one figure that balance, risk limit, reports and whatever
 * is to be paid go by. What is stored and sent keeps the document's currency, unrounded.
 */
export const payableInLira = (yekun: number, doviz_kuru?: Numeral | null): number =>
  roundToKurus(yekun * (Number(doviz_kuru) || 1));
