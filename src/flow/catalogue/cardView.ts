/*
 * Draws one stock of the catalogue as a picture card, with the means to put it into the document.
 * Prices and names come from the card's prepared units, while quantities are read from the
 * document at each draw, so a step shows only after a redraw. A card steps its first unit
 * directly; further units open in a sheet, and a stock sold by colour or size goes through the
 * variant picker instead.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatNumeric, toField } from '../../base/numbers';
import { exact } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import type { PreparedStock, StokItem } from '../../document/types';
import { stockPicture } from '../../templates/stock/picture';
import { dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { openPopup } from '../../ui/popup';
import { stepper } from '../../ui/stepper';
import type { Card } from './cards';
import { inTurn, lineOf, quantityOf, stokMiktarDegistir } from './quantities';
import { stok_rb_sec } from './variantPicker';
import './cardView.less';

/**
 * An empty string means that there is no price and gives a dash, whereas a price of 0 is written
 * as a number.
 */
const priceOf = ({ tmp_girilen_fiyat, doviz_sembol }: PreparedStock): string =>
  tmp_girilen_fiyat === '' ? '–' : `${formatNumeric(Number(tmp_girilen_fiyat))} ${doviz_sembol}`;

/** What the warehouse holds and what is reserved of it, as far as the user may see that. */
export function stockFigures(
  { options }: BaseDocument,
  { depodaki_miktar, rezerve_miktar = 0 }: PreparedStock | StokItem,
): TemplateResult {
  const figure = (label: string, value: number) =>
    html`<span>${label}: ${toField(exact(value))}</span>`;
  return html`
    ${options.depodaki_miktar_gosterilsin ? figure('D. Miktar', depodaki_miktar) : nothing}
    ${options.rezerve_miktar_gosterilsin ? figure('R. Miktar', rezerve_miktar) : nothing}
  `;
}

/**
 * The line is looked up by the stock in this unit, so a box and a piece of the same stock have
 * separate quantities.
 */
const unitStepper = (document: BaseDocument, stok: PreparedStock): TemplateResult =>
  stepper({
    name: stok.stok_adi,
    unit: stok.tmp_birim,
    value: quantityOf(document, lineOf(document, stok)),
    change: (step) => inTurn(() => stokMiktarDegistir(document, stok, step)),
  });

const stok_birim_sec = oneAtATime((document: BaseDocument, { birimler }: Card) =>
  openPopup(
    (sheet) => {
      // The sheet's steppers read the document while drawing, so the sheet has to redraw itself
      // when a step changes the totals.
      document.onDipToplamChanged.subscribe(sheet.redraw, sheet.signal);
      const unit = (stok: PreparedStock) => html`
        <li class="stepped-row">
          <b>${stok.tmp_birim} <span>[${priceOf(stok)}]</span></b>
          ${unitStepper(document, stok)}
        </li>
      `;
      return () => html`
        <h2>${birimler[0]?.stok_adi}</h2>
        <ul class="stepped-rows">${birimler.map(unit)}</ul>
        <button type="button" class="button button-fill button-large" @click=${() => sheet.close()}>KAPAT</button>
      `;
    },
    { sheet: true, className: 'unit-sheet' },
  ),
);

const pickVariants = oneAtATime((document: BaseDocument, stok: PreparedStock) =>
  stok_rb_sec(document, stok).catch(dbErrorHandler),
);

/** A card of the catalogue. `isTaken`: the document holds its stock, in whatever unit. */
export function cardView(document: BaseDocument, card: Card, isTaken: boolean): unknown {
  // The first unit stands for the whole card: it gives the name, picture, price and stepper. A
  // card without units draws nothing.
  const [stok] = card.birimler;
  if (!stok) return nothing;
  const button = (text: string, open: () => unknown) =>
    html`<button type="button" class="button button-outline" @click=${open}>${text}</button>`;
  // With the units KG, GRAM and KOLİ, the card itself steps KG, and this button leads to the other
  // two.
  const hasUnits = !card.is_rb_sec && card.birimler.length > 1;
  return html`
    <li class=${isTaken ? 'stock-card taken' : 'stock-card'}>
      <strong>${stok.stok_adi}</strong>
      <p class="card-facts"><span>${stok.tmp_birim}</span>${stockFigures(document, stok)}</p>
      ${stockPicture(stok)}
      <div class="card-price">
        <b>${priceOf(stok)}</b>
        ${hasUnits ? button('BİRİMLER', () => stok_birim_sec(document, card)) : nothing}
      </div>
      <div class="card-controls">
        ${card.is_rb_sec ? button('R/B SEÇ', () => pickVariants(document, stok)) : unitStepper(document, stok)}
      </div>
    </li>
  `;
}
