/*
 * Shows the lines of a document as a popup basket, where quantities can be stepped and lines
 * deleted. Changes go straight into the document, whose totals event then redraws the popup or
 * closes it once the basket is empty. The promise resolves to true by the main button alone, so a
 * caller can tell going on from closing.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { dovizSembolGetir, fixed } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { roundedSums } from '../../document/totals';
import type { StokItem } from '../../document/types';
import { givenQuantity } from '../../domain/quantity';
import { stockFigures } from '../../flow/catalogue/cardView';
import { inTurn, sepetMiktarDegistir } from '../../flow/catalogue/quantities';
import { figure, totals } from '../../flow/editor/figures';
import { lineRights, stockItemLabel } from '../../flow/lines/documentLine';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { stockPicture } from '../../templates/stock/picture';
import { askConfirm } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { type Step, stepper } from '../../ui/stepper';
import { withinStock } from './cardModes';
import { mainButton } from './pieces';
import '../../flow/catalogue/basket.less';

/** A stepper never empties a line: that takes its own button. Without decimals 0.1 would become 0. */
export const leastOf = (now: number): number => givenQuantity(0.1, now) || 1;

/**
 * Wrapped once for the module, so the cards share one guard instead of getting a new one at each
 * redraw.
 */
const sepet_stok_sil = oneAtATime(async (document: BaseDocument, line: StokItem) => {
  if (await askConfirm('Stoku silmek istediğinize emin misiniz?')) document.satirSil(line);
});

function basketCard(document: BaseDocument, line: StokItem): TemplateResult {
  const { stok_adi, birimadi, miktar } = line;
  const sepet_stok_miktar_duzenle = (step: Step) => {
    // The lower bound is applied inside the step, before the stock limit sees the result. Without
    // decimals, a line of 1 stepped down by 1 would reach 0, but `leastOf(1)` is 1, so it stays at
    // 1.
    const allowed = withinStock(document, line.depodaki_miktar, (now) =>
      Math.max(step(now), leastOf(now)),
    );
    // The step is handed on as a function, not as a finished number, so quick taps need not count
    // from the quantity that was drawn.
    return inTurn(() => sepetMiktarDegistir(document, line, allowed));
  };
  // One right governs both controls: without it the quantity is plain text and the delete button
  // is missing.
  const mayChange = lineRights(line, document).quantity;
  return html`
    <li class="basket-card">
      <div class="basket-picture">${stockPicture(line)}</div>
      <div class="basket-line">
        <strong>${stockItemLabel(line, document)}${stok_adi}</strong>
        <p class="card-facts">
          <span>Birim: ${line.birim_katsayi} ${birimadi}</span>
          <span>Fiyat: ${line.fiyat} ${dovizSembolGetir(line.doviz_sembol)}</span>
          ${stockFigures(document, line)}
        </p>
        ${
          mayChange
            ? stepper({
                name: stok_adi,
                unit: birimadi,
                value: miktar,
                change: sepet_stok_miktar_duzenle,
              })
            : html`<b>${miktar} ${birimadi}</b>`
        }
      </div>
      ${
        mayChange
          ? html`<button type="button" class="card-menu" aria-label="Sil" @click=${() => sepet_stok_sil(document, line)}>${icon('trash-can')}</button>`
          : nothing
      }
    </li>
  `;
}

/**
 * The names of the totals come from `roundedSums` itself, so asking for one that it does not
 * return fails to compile.
 */
const fixedTotal = (
  { dip_toplam, evrak }: BaseDocument,
  total: keyof ReturnType<typeof roundedSums>,
): string => `${fixed(roundedSums(dip_toplam)[total], 2)} ${evrak.doviz_sembol}`;

/** Shows the basket. True: the user wants to go on, by the button with the text `leadsOn`. */
export const showBasket = (document: BaseDocument, leadsOn: string): Promise<true | undefined> =>
  openPopup<true>((popup) => {
    // Closing without a value counts as not going on, so deleting the last line does not lead to
    // completion. The signal ties the subscription to the popup.
    document.onDipToplamChanged.subscribe(
      ({ stok_listesi }) => (stok_listesi.length > 0 ? popup.redraw() : popup.close()),
      popup.signal,
    );
    // Lines are keyed by their own object, so after a deletion the remaining cards keep their
    // elements. The cancel button merely closes the popup: quantities changed here stay changed.
    return () => html`
      <div class="page">
        ${navbar({ title: 'Sepet' })}
        <div class="page-content editor">
          <div class="editor-lines">
            <ul class="basket">
              ${repeat(
                document.stok_listesi,
                (line) => line,
                (line) => basketCard(document, line),
              )}
            </ul>
          </div>
          <div class="editor-foot">
            ${totals(document, fixedTotal)}
            <div class="grand"><dl class="sum">${figure('Yekün', fixedTotal(document, 'yekun'))}</dl></div>
            <div class="editor-actions">
              <button type="button" class="button button-outline red" @click=${() => popup.close()}>
                ${ceviriGetir(words.cancel)}
              </button>
              ${mainButton(leadsOn, () => popup.close(true))}
            </div>
          </div>
        </div>
      </div>
    `;
  });
