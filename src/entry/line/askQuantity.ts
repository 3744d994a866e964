import { isNumeric } from '../../base/numbers';
import type { StokItem } from '../../document/types';
import { givenQuantity, quantityDecimals } from '../../domain/quantity';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { askValues } from '../../ui/askValues';
import { showAlert } from '../../ui/dialogs';
import { texts } from './texts';

/** Asks for a line's quantity until it can be one; undefined when cancelled. */
export async function askQuantity(line: StokItem, value: number): Promise<number | undefined> {
  const [typed] =
    (await askValues({
      title: ceviriGetir(texts.enterQuantity),
      text: line.stok_adi,
      fields: [
        {
          value,
          placeholder: ceviriGetir(texts.newQuantity),
          number: true,
          decimals: quantityDecimals(value),
        },
      ],
    })) ?? [];
  if (typed === undefined) return undefined;
  const miktar = givenQuantity(Number(typed), value);
  if (isNumeric(typed) && miktar !== 0) return miktar;
  await showAlert(ceviriGetir(isNumeric(typed) ? texts.aboveZero : words.quantityNotNumeric));
  // Else what is typed next would pass for a barcode.
  return askQuantity(line, value);
}
