/*
 * Draws the lines of an older sale and decides which buttons each line offers.
 * `satislistesigoruntule` hands `face` and `buttons` to the shared line list, which needs them
 * along with the document and a redraw function. Numbers are formatted here by the user's decimal
 * settings, while totals of the whole document go through `shortTotal`.
 */
import { html, type TemplateResult } from 'lit-html';
import { fixed, short } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { takesDiscounts } from '../../document/lines';
import { roundedSums } from '../../document/totals';
import type { StokItem } from '../../document/types';
import { userNumber } from '../../domain/user';
import { stockItemLabel } from '../../flow/lines/documentLine';
import {
  type LineDialog,
  aciklamaDegistir as satis_stokaciklamadegistir,
  miktarDegistir as satis_stokmiktardegistir,
  satirSil as satis_stokmiktarsil,
} from '../../flow/lines/lineDialogs';
import { type LineButton, type LineList, lineList } from '../../flow/lines/lineList';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { satis_iskontodegistir, satis_stokfiyatdegistir } from './lineDialogs';
import { barcodeNote } from './pieces';
import './saleLines.less';

/* The older sale screens write numbers with a decimal point. */

export const price = (value: number): string => fixed(value, userNumber('ondalik_basamak_fiyat'));

/** 12.5 TL, to the kuruş. */
export const shortTotal = (
  { dip_toplam, evrak }: BaseDocument,
  total: keyof ReturnType<typeof roundedSums>,
): string => `${short(roundedSums(dip_toplam)[total], 2)} ${evrak.doviz_sembol}`;

/**
 * The amount is worked out from the unrounded quantity and price, and rounded for display alone.
 * With two decimals for both, 3 at 12.5 reads 3.00X12.50 = 37.50. A price list number of -1 gives
 * the figures the `unpriced` look.
 */
function face(line: StokItem, document: BaseDocument): TemplateResult {
  const { fiyat, miktar, doviz_sembol } = line;
  const quantity = fixed(miktar, userNumber('ondalik_basamak_miktar'));
  return html`
    <strong>${stockItemLabel(line, document)}${line.stok_adi}</strong>
    ${barcodeNote(line)}
    <span class="figures">
      <b>${quantity} ${line.birimadi}</b>
      <span class=${line.fiyat_liste_no === -1 ? 'number unpriced' : 'number'}>
        ${quantity}X${price(fiyat)} ${doviz_sembol} = <b>${price(fiyat * miktar)} ${doviz_sembol}</b>
      </span>
    </span>
  `;
}

/** Here a discount takes the right to change prices too. */
function buttons(line: StokItem): LineButton[] {
  // Rights count only when they are exactly 1. They are read whenever the buttons are built, not
  // once for the page.
  const mayPrice = userNumber('yetki_fiyat_degistirme') === 1;
  // Three conditions must hold: the right to prices, a line that takes discounts, and the right to
  // discounts. A user with the discount right alone gets neither button.
  const mayDiscount =
    mayPrice && takesDiscounts(line) && userNumber('yetki_iskonto_degistirme') === 1;
  const button = (icon: string, text: Text, run: LineDialog) => ({
    icon,
    text: ceviriGetir(text),
    run,
  });
  // The spread of an empty array drops a button without leaving a gap, so the order of the others
  // stays the same.
  return [
    button('calculator', words.quantity, satis_stokmiktardegistir),
    ...(mayPrice ? [button('tag', words.price, satis_stokfiyatdegistir)] : []),
    ...(mayDiscount ? [button('percent', words.discount, satis_iskontodegistir)] : []),
    button('comment', words.explanation, satis_stokaciklamadegistir),
    { ...button('trash-can', words.remove, satis_stokmiktarsil), color: 'red' },
  ];
}

export const satislistesigoruntule = (document: BaseDocument, redraw: () => void): LineList =>
  lineList({ document, redraw, face, buttons });
