import { isNumeric } from '../../base/numbers';
import type { StokItem } from '../../document/types';
import { givenQuantity } from '../../domain/quantity';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { askValues } from '../../ui/askValues';
import { showAlert } from '../../ui/dialogs';
import { texts } from './texts';

/** Asks for a line's quantity; undefined when cancelled, or after an alert about bad input. */
export async function askQuantity(
  { stok_adi }: StokItem,
  value: number,
): Promise<number | undefined> {
  const [typed] =
    (await askValues({
      title: ceviriGetir(texts.enterQuantity),
      text: stok_adi,
      fields: [{ value, placeholder: ceviriGetir(texts.newQuantity), number: true }],
    })) ?? [];
  if (typed === undefined) return undefined;
  const miktar = givenQuantity(Number(typed), value);
  if (isNumeric(typed) && miktar !== 0) return miktar;
  await showAlert(ceviriGetir(isNumeric(typed) ? texts.aboveZero : words.quantityNotNumeric));
  return undefined;
}
