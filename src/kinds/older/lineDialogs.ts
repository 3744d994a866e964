import { isNumeric } from '../../base/numbers';
import type { StokItem } from '../../document/types';
import { quantityDecimals } from '../../domain/quantity';
import { userNumber } from '../../domain/user';
import { texts } from '../../entry/line/texts';
import { askLineRates, type LineDialog, withScans } from '../../flow/lines/lineDialogs';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { askValues } from '../../ui/askValues';
import { showAlert } from '../../ui/dialogs';
import { baseQuantity, setBaseQuantity } from './countedLines';

/* The dialogs in which the older screens differ from the editors. */

/** Asks until it gets a number other than 0, and answers with it without its sign, unrounded. */
async function askAmount(
  line: StokItem,
  value: number,
  asked: readonly [title: Text, hint: Text, notNumeric: Text],
  decimals: number,
): Promise<number | undefined> {
  const [title, hint, notNumeric] = asked;
  const [typed] =
    (await askValues({
      title: ceviriGetir(title),
      text: line.stok_adi,
      fields: [{ value, placeholder: ceviriGetir(hint), number: true, decimals }],
    })) ?? [];
  if (typed === undefined) return undefined;
  if (isNumeric(typed) && Number(typed) !== 0) return Math.abs(Number(typed));
  await showAlert(ceviriGetir(isNumeric(typed) ? texts.aboveZero : notNumeric));
  return askAmount(line, value, asked, decimals);
}

const PRICE = [texts.enterPrice, texts.newPrice, words.priceNotNumeric] as const;
const QUANTITY = [texts.enterQuantity, texts.newQuantity, words.quantityNotNumeric] as const;

/** A price that is only confirmed stays its list's, and goes on following the payment kind. */
export const satis_stokfiyatdegistir: LineDialog = async (document, line) => {
  const fiyat = await askAmount(line, line.fiyat, PRICE, userNumber('ondalik_basamak_fiyat'));
  if (fiyat !== undefined && fiyat !== line.fiyat) document.satirFiyatDegistir(line, fiyat);
};

/** Asks for the first three rates; the others stay. */
export const satis_iskontodegistir: LineDialog = async (document, line) => {
  if (line.iskonto_yapilamaz) return showAlert('Bu Stokta İskonto Uygulanamaz!');
  const typed = await askLineRates(line, 3);
  if (!typed) return;
  const [first = 0, second = 0, third = 0] = typed;
  document.satirIskontoUygula(line, first, second, third);
};

export const deposayim_stokmiktardegistir: LineDialog = async (document, line) => {
  const miktar = await withScans(
    () => baseQuantity(line),
    (now) => askAmount(line, now, QUANTITY, quantityDecimals(now)),
  );
  if (miktar !== undefined) setBaseQuantity(document, line, miktar);
};
