/*
 * Asks for the quantity of a line, starting from the given value, and returns it with the decimals
 * set for the user. Text that is not numeric and a zero are answered with a message and give
 * undefined.
 */
import { isNumeric, toDecimal } from '../../base/numbers';
import type { StokItem } from '../../document/types';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { askValues } from '../../ui/askValues';
import { showAlert } from '../../ui/dialogs';

/** Asks how many of a line; nothing when the user cancels, or has entered none and been told. */
export async function askQuantity(
  { stok_adi }: StokItem,
  value: number,
): Promise<number | undefined> {
  const [typed] =
    (await askValues({
      title: ceviriGetir('enterQuantity'),
      text: stok_adi,
      fields: [{ value, placeholder: ceviriGetir('newQuantity'), number: true }],
    })) ?? [];
  if (typed === undefined) return undefined;
  const miktar = toDecimal(Number(typed), userNumber('ondalik_basamak_miktar'));
  // Zero is tested after toDecimal, so an entry that comes to 0 at the set decimals is refused
  // too.
  if (isNumeric(typed) && miktar !== 0) return miktar;
  await showAlert(ceviriGetir(isNumeric(typed) ? 'aboveZero' : 'quantityNotNumeric'));
  return undefined;
}
