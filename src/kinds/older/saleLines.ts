import { html, type TemplateResult } from 'lit-html';
import type { BaseDocument } from '../../document/document';
import type { DipToplam, StokItem } from '../../document/types';
import { userNumber } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { fixed, short } from '../../print/record/values';
import { documentButtons, stockItemLabel } from '../../templates/document/documentLine';
import { iskontoDegistir } from '../../templates/document/lineDialogs';
import { type LineButton, type LineList, lineList } from '../../templates/document/lineList';
import { barcodeNote } from './pieces';
import { texts } from './texts';

/* The older sale screens write numbers with a decimal point. */

export const price = (value: number): string => fixed(value, userNumber('ondalik_basamak_fiyat'));

/** 12.5 TL */
export const shortTotal = ({ dip_toplam, evrak }: BaseDocument, total: keyof DipToplam): string =>
  `${short(dip_toplam[total] ?? 0, userNumber('ondalik_basamak_fiyat'))} ${evrak.doviz_sembol}`;

function face(line: StokItem, document: BaseDocument): TemplateResult {
  const { fiyat, miktar, doviz_sembol } = line;
  const quantity = fixed(miktar, userNumber('ondalik_basamak_miktar'));
  return html`
    <strong>${stockItemLabel(line, document)}${line.stok_adi}</strong>
    ${barcodeNote(line)}
    <span class="figures">
      <b>${quantity} ${line.birimadi}</b>
      <span class=${line.fiyat_liste_no === -1 ? 'number bad' : 'number'}>
        ${quantity}X${price(fiyat)} ${doviz_sembol} = <b>${price(fiyat * miktar)} ${doviz_sembol}</b>
      </span>
    </span>
  `;
}

const NAMES: Readonly<Record<string, Text>> = Object.fromEntries(
  [texts.quantity, texts.price, texts.discount, texts.note, words.remove].map((it) => [it.tr, it]),
);

/** Here a discount takes the right to change prices too. */
const buttons = (line: StokItem, document: BaseDocument): LineButton[] =>
  documentButtons(line, document)
    .filter(({ run }) => run !== iskontoDegistir || userNumber('yetki_fiyat_degistirme') === 1)
    .map((button) => ({ ...button, text: ceviriGetir(NAMES[button.text] ?? button.text) }));

export const satislistesigoruntule = (document: BaseDocument, redraw: () => void): LineList =>
  lineList({ document, redraw, face, buttons: (line) => buttons(line, document) });
