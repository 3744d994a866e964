/*
 * Draws the labelled values around a document's lines as lit-html templates. A sum goes from
 * roundedSums through sumText, which makes it text, to figure, which puts the label beside it. The
 * sums are worked out again at each call, so a redraw shows the document as it then stands. totals
 * takes another writer and discountFigure another content, for callers that show something else
 * there.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatNumeric } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { roundedSums } from '../../document/totals';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { araToplamIskontoDegistir } from '../lines/lineDialogs';
import { texts } from './texts';

/** Something about the document, above its lines. */
export const fact = (label: Text, value: string | undefined, look = ''): TemplateResult =>
  html`<div class=${look}><span class="quiet">${ceviriGetir(label)}</span> ${value}</div>`;

/**
 * Gives a bare dt and dd pair, so the caller has to put it inside a dl, as grandTotal, totals and
 * discountFigure do.
 */
export const figure = (label: Text, value: string): TemplateResult => html`
  <div>
    <dt>${ceviriGetir(label)}</dt>
    <dd class="number">${value}</dd>
  </div>
`;

/**
 * Taken from what roundedSums returns, so a sum that is renamed there fails to compile here.
 */
type Total = keyof ReturnType<typeof roundedSums>;

export const sumText = ({ dip_toplam, evrak }: BaseDocument, total: Total): string =>
  `${formatNumeric(roundedSums(dip_toplam)[total])} ${evrak.doviz_sembol}`;

export const amount = (document: BaseDocument, label: Text, total: Total): TemplateResult =>
  figure(label, sumText(document, total));

/**
 * The class depends on the size without the sign: 99,999.99 gets 'sum', while 100,000 and -100,000
 * both get 'sum long'.
 */
export const grandTotal = (document: BaseDocument): TemplateResult => html`
  <dl class=${Math.abs(document.total) < 100_000 ? 'sum' : 'sum long'}>
    ${amount(document, texts.sum, 'yekun')}
  </dl>
`;

/** What the grand total is made of, but for the discount. Few goods have VAT withheld. */
export const totals = (document: BaseDocument, write = sumText): TemplateResult => html`
  <dl class="totals">
    ${figure(texts.subtotal, write(document, 'ara_toplam'))}
    ${figure(texts.vat, write(document, 'kdv'))}
    ${document.dip_toplam.tevkifat ? figure(texts.withheld, write(document, 'tevkifat')) : nothing}
  </dl>
`;

/** The discount, with the button that gives it on the subtotal. */
export const discountFigure = (
  document: BaseDocument,
  shown = amount(document, words.discount, 'iskonto'),
): TemplateResult => html`
  <div class="discount">
    ${
      document.options.alt_iskonto_uygulanabilsin
        ? html`<button type="button" class="button button-outline" @click=${() => araToplamIskontoDegistir(document)}>
            ${ceviriGetir(texts.giveSubtotalDiscount)}
          </button>`
        : nothing
    }
    <dl>${shown}</dl>
  </div>
`;
