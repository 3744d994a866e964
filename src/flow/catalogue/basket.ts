/*
 * Draws the lines of the open document as cards, with the totals and the button that completes the
 * document below them. The screen keeps no copy of the lines: a card's stepper and menu change the
 * document itself. The document's events lead back here, as changed totals redraw the screen and
 * the deletion of the last line leaves it. The menu's actions share the `LineDialog` signature, so
 * that one function can offer them, run the chosen one and catch its errors.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { formatNumeric, toField } from '../../base/numbers';
import { exact } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import { isDeposit } from '../../document/lines';
import { glb_document } from '../../document/open';
import type { StokItem } from '../../document/types';
import { hasPriceAnalysis, showPriceAnalysis } from '../../entry/line/priceAnalysis';
import { ceviriGetir } from '../../languages';
import { stockPicture } from '../../templates/stock/picture';
import { type Choice, choose } from '../../ui/choose';
import { askConfirm, dbErrorHandler } from '../../ui/dialogs';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { goBack, type Screen } from '../../ui/screen';
import { stepper } from '../../ui/stepper';
import { openDocument } from '../editor';
import { discountFigure, grandTotal, totals } from '../editor/figures';
import { lineRights, stockItemLabel } from '../lines/documentLine';
import { documentCustomer } from '../lines/edocBadge';
import { fiyatDegistir, iskontoDegistir, type LineDialog } from '../lines/lineDialogs';
import { stockFigures } from './cardView';
import { completeWhenIdle } from './completion';
import { inTurn, sepetMiktarDegistir, takeScans } from './quantities';
import { texts } from './texts';
import '../editor/listEditor.less';
import './basket.less';

const sil: LineDialog = async (document, line) => {
  if (await askConfirm('Seçili stoku silmek istediğinize emin misiniz?')) document.satirSil(line);
};

const fiyatAnalizi: LineDialog = async (document, line) => {
  const taken = await showPriceAnalysis(document, line.stok_kodu, lineRights(line, document).price);
  if (!taken) return;
  const { sembol, doviz_cinsi, doviz_kuru } = taken.doviz;
  // The line gets its new currency before the price is set, so that `satirFiyatDegistir` already
  // finds it there. The factor counts by its size: a base price of 2.5 and a factor of -6 give 15
  // for the unit.
  Object.assign(line, { doviz_sembol: sembol, doviz_cinsi, doviz_kuru });
  // The analysis has the price of a base unit.
  document.satirFiyatDegistir(line, exact(Number(taken.fiyat) * Math.abs(line.birim_katsayi)));
};

/**
 * Deleting hangs on the right to change the quantity, and a deposit line gets no price analysis.
 * The result may be empty; `basketCard` then hides the menu button.
 */
function actionsOf(document: BaseDocument, line: StokItem): Choice<LineDialog>[] {
  const may = lineRights(line, document);
  const actions: [boolean, Choice<LineDialog>][] = [
    [
      hasPriceAnalysis(document) && !isDeposit(line),
      { icon: 'chart-line', text: 'Fiyat Analizi', answer: fiyatAnalizi },
    ],
    [may.price, { icon: 'tag', text: 'Fiyat Değiştir', answer: fiyatDegistir }],
    [may.discount, { icon: 'percent', text: 'İskonto Uygula', answer: iskontoDegistir }],
    [may.quantity, { icon: 'trash-can', text: 'Sil', color: 'red', answer: sil }],
  ];
  return actions.filter(([isOffered]) => isOffered).map(([, action]) => action);
}

/**
 * Works the actions out at the tap, from the rights the line has then, not from those it had when
 * its card was drawn.
 */
async function showCardActions(document: BaseDocument, line: StokItem): Promise<void> {
  const title = html`<b>${line.stok_adi}</b> ile yapmak istediğiniz işlemi seçiniz`;
  const run = await choose(actionsOf(document, line), title);
  // Without a choice, `?.` skips the rest of the chain, `.catch` included.
  await run?.(document, line).catch(dbErrorHandler);
}

function basketCard(document: BaseDocument, line: StokItem): TemplateResult {
  const { stok_adi, birimadi, miktar } = line;
  const fact = (label: string, value: unknown) =>
    value ? html`<span>${label}: ${value}</span>` : nothing;
  const price = `${formatNumeric(line.fiyat)} ${line.doviz_sembol}`;
  const rates = [line.iskonto_oran1, line.iskonto_oran2, line.iskonto_oran3].filter((it) => it > 0);
  // The stepper gets the quantity without its sign, so a line of -3 is stepped as 3. A user who
  // may not change it gets plain text instead.
  const quantity = lineRights(line, document).quantity
    ? stepper({
        name: stok_adi,
        unit: birimadi,
        value: Math.abs(miktar),
        change: (step) => inTurn(() => sepetMiktarDegistir(document, line, step)),
      })
    : html`<b>${toField(miktar)} ${birimadi}</b>`;
  return html`
    <li class="basket-card">
      <div class="basket-picture">
        ${stockPicture(line)}
        <div class="rates">${rates.map((rate) => html`<span class="mark red">-${toField(rate)}%</span>`)}</div>
      </div>
      <div class="basket-line">
        <strong>${stockItemLabel(line, document)}${stok_adi}</strong>
        <p class="card-facts">
          ${fact('Birim', birimadi)} ${fact('B. Fiyat', price)}
          ${stockFigures(document, line)}
          ${fact('Sip. Miktar', line.sip_id && toField(line.sip_miktar ?? 0))}
          ${fact('Beden', line.beden_label)} ${fact('Renk', line.renk_label)}
        </p>
        ${quantity}
      </div>
      <button
        type="button"
        class="card-menu"
        ?hidden=${actionsOf(document, line).length === 0}
        aria-label=${ceviriGetir(texts.actions)}
        @click=${() => showCardActions(document, line)}
      >
        ${icon('ellipsis-vertical')}
      </button>
    </li>
  `;
}

/** What was taken from the catalogue, to be corrected and completed. */
export const basket: Screen = (page) => {
  const document = glb_document;
  const open = openDocument;
  if (!document || !open) return () => navbar({ title: '' });

  // This part runs once for the page, and the function returned below at each redraw.
  // Subscriptions belong here, as they would pile up there.
  takeScans(document, page);
  // Without a `next` step, the button shows a check mark and the catalogue's own completion text.
  const { next, catalogue } = open.kind.editor;
  const onTamamlaClicked = completeWhenIdle(open, next?.run);
  document.onDipToplamChanged.subscribe(page.redraw, page.signal);
  // An empty basket is not left standing, just as the basket bar opens this screen only when there
  // are lines.
  document.onSatirSil.subscribe(({ stok_listesi }) => {
    if (stok_listesi.length === 0) goBack();
  }, page.signal);

  // A line is changed in place and remains the same object. It can therefore be the key that keeps
  // a card's elements with it when others are deleted, but `guard` has to compare its values to
  // notice a change. A change inside a nested object would not redraw the card.
  return () => html`
    ${navbar({ title: 'Sepet', subtitle: documentCustomer(document) })}
    <div class="page-content editor">
      <div class="editor-lines">
        <ul class="basket">
          ${repeat(
            document.stok_listesi,
            (line) => line,
            (line) => guard(Object.values(line), () => basketCard(document, line)),
          )}
        </ul>
      </div>
      <div class="editor-foot">
        ${totals(document)}
        <div class="grand">${discountFigure(document)}${grandTotal(document)}</div>
        <div class="editor-actions">
          <button type="button" class="button button-outline red" @click=${goBack}>Vazgeç</button>
          <button type="button" class="button button-fill button-large color-green" @click=${onTamamlaClicked}>
            ${icon(next?.icon ?? 'check')}${next ? ceviriGetir(next.text) : catalogue?.completion}
          </button>
        </div>
      </div>
    </div>
  `;
};
