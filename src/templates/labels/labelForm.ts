import { fromField, isNumeric } from '../../base/numbers';
import { PrintRefused } from '../../print/refused';

/** What is set on the label screen. */
export interface LabelForm {
  group: string;
  depo: string;
  /** Empty: none. */
  eskiDepo: string;
  /** As typed. Goes back to 1 with every label. */
  copies: string;
  isQueued: boolean;
}

/** Outlasts the page, which is built again on the way back from its stock list. */
export const labelScreen: {
  /** While the screen is in view. */
  open?: LabelForm | undefined;
  /** While its stock list is in view, with what was picked there. */
  left?: { form: LabelForm; stok_kodu?: string } | undefined;
} = {};

/** The whole part of a typed number of copies. Fails with a `PrintRefused` when that is less than 1. */
export function readCopies(
  text: string,
  notANumber = 'Baskı miktarı olarak tamsayı girilmelidir!',
): number {
  const typed = fromField(text, 0);
  if (!isNumeric(typed)) throw new PrintRefused(notANumber);
  const copies = Math.trunc(Number(typed));
  if (copies < 1) throw new PrintRefused("Baskı miktarı olarak 0'dan büyük bir sayı girilmelidir!");
  return copies;
}
