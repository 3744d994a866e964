/*
 * Asks for a quantity of an order line and repeats the question until the answer passes or the
 * user cancels. The rules about zero and numbers are kept here, while the caller brings its own
 * through a callback, which may use the pack test.
 */
import { isNumeric } from '../../base/numbers';
import { exact, roundTo } from '../../base/rounding';
import { type PazaryeriSatir, packOf } from '../../document/marketplace';
import { quantityDecimals } from '../../domain/quantity';
import { userNumber } from '../../domain/user';
import { texts } from '../../entry/line/texts';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { askValues } from '../../ui/askValues';
import { showAlert } from '../../ui/dialogs';

/**
 * With packs of 6, 12 gives 2 and passes, 9 gives 1.5 and fails. The quotient goes through exact
 * first, since 0.3 / 0.1 is 2.9999999999999996 in floating point.
 */
export const isWholePacks = (line: PazaryeriSatir, miktar: number): boolean =>
  Number.isInteger(exact(miktar / packOf(line)));

/** Asks for a part of an order line until it can be one. Undefined when cancelled. */
export async function askPackQuantity(
  line: PazaryeriSatir,
  title: string,
  faultOf: (miktar: number) => string | undefined,
): Promise<number | undefined> {
  // Proposes the whole ordered quantity. A line without one starts at 0, which is refused if left
  // as it is.
  const value = Math.max(0, line.sip_miktar ?? 0);
  const [typed] =
    (await askValues({
      title: packOf(line) === 1 ? title : `${title} (${packOf(line)} ve Katları)`,
      text: line.stok_adi,
      fields: [
        {
          value,
          placeholder: ceviriGetir(texts.newQuantity),
          number: true,
          decimals: quantityDecimals(),
        },
      ],
    })) ?? [];
  if (typed === undefined) return undefined;
  // Rounded before the checks, so that faultOf judges the very number that is returned.
  const miktar = roundTo(Number(typed), userNumber('ondalik_basamak_miktar'));
  const numberFault = isNumeric(typed) ? undefined : words.quantityNotNumeric;
  // The numeric fault goes first: NaN > 0 is false, and text would otherwise be reported as not
  // above zero.
  const fault = numberFault ?? (miktar > 0 ? faultOf(miktar) : texts.aboveZero);
  if (!fault) return miktar;
  await showAlert(ceviriGetir(fault));
  // Starts over from the ordered quantity, not from what was typed.
  return askPackQuantity(line, title, faultOf);
}
