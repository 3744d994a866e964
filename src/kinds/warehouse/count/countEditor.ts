/*
 * Builds the parts that the line editor shows for counts and consumption: the face of a line, the
 * filter button, the notice above a filtered list and the line count. The filter text is kept per
 * document, while the lines it matches are worked out anew in each editor. A changed text goes
 * through apply, which matches and redraws; a change event of the document only matches again.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatNumeric } from '../../../base/numbers';
import type { BaseDocument } from '../../../document/document';
import type { StokItem } from '../../../document/types';
import { fact, figure } from '../../../flow/editor/figures';
import type { Editor, EditorParts } from '../../../flow/editor/listEditor';
import { documentButtons, variantOf } from '../../../flow/lines/documentLine';
import { aciklamaDegistir, iskontoDegistir } from '../../../flow/lines/lineDialogs';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import { oneAtATime } from '../../../ui/guard';
import { icon } from '../../../ui/icon';
import { openFilterSheet } from './filterSheet';
import { stockFilter } from './stockFilter';
import './countEditor.less';

/**
 * Compared by identity with the `run` of a button, so these must be the very functions that
 * documentButtons hands out. A wrapped one would no longer be held back.
 */
const WITHHELD = [iskontoDegistir, aciklamaDegistir];

/** A filter outlives the page, which is opened anew after a stock search. */
const filters = new WeakMap<BaseDocument, { text: string }>();

const countedLine = (line: StokItem, { options }: BaseDocument): TemplateResult => html`
  <strong>${line.stok_adi}</strong>
  ${line.barkod ? html`<span class="quiet">${line.barkod}</span>` : nothing}
  ${variantOf(line)}
  <span class="figures">
    <b>${formatNumeric(line.miktar)} ${line.birimadi}</b>
    ${options.depodaki_miktar_gosterilsin ? html`<span>Depodaki Miktar: ${line.depodaki_miktar}</span>` : nothing}
    ${
      options.fiyat_gosterilsin
        ? html`<span>${ceviriGetir(words.price)}: ${formatNumeric(line.fiyat)} ${line.doviz_sembol}</span>`
        : nothing
    }
  </span>
`;

/** The editor of counts and consumption: quantities, a filter, and no totals. */
export function countEditor({ page, document }: Editor): EditorParts {
  // One object is kept and changed in place, so the sheet, the match and a later editor of the
  // same document all read the same text.
  const filter = filters.get(document) ?? { text: '' };
  filters.set(document, filter);
  // Undefined means that no filter is set and the whole list shows. An empty array is a filter
  // that found nothing, and still brings up the notice.
  let matching: readonly StokItem[] | undefined;
  const lines = () => matching ?? document.stok_listesi;
  // Searches the full list and not the last result, so a wider text finds dropped lines again. A
  // text of spaces counts as a filter, but finds every line because doFilter trims it.
  const match = () => {
    if (!filter.text) stockFilter.clearFilter();
    matching = filter.text
      ? stockFilter.doFilter(document.stok_listesi, filter.text).filtered_stok_listesi
      : undefined;
  };
  const apply = () => {
    match();
    page.redraw();
  };
  const clear = () => {
    filter.text = '';
    apply();
  };
  const openSheet = oneAtATime(() => openFilterSheet(filter, apply));
  // Needed before the parts are first drawn: a text kept from an earlier page then filters at
  // once.
  match();
  // The matched lines are an array of their own and do not follow the document, so they are
  // collected again when it reports a change.
  document.onDipToplamChanged.subscribe(match, page.signal);

  return {
    facts: () => fact('Depo', document.evrak.depoadi),
    tools: () => html`
      <button
        type="button"
        class=${`button filter-button ${matching ? 'button-fill' : 'button-outline'}`}
        aria-label="Filtre Uygula"
        @click=${openSheet}
      >
        ${icon('filter')}
      </button>
    `,
    notice: () =>
      matching &&
      html`
        <div class="filter-info">
          <span>Filtreleme Sonucunda ${matching.length}\\${document.stok_listesi.length} Stok Listeleniyor</span>
          <button type="button" class="button button-outline red" @click=${clear}>Filtre Temizle</button>
        </div>
      `,
    lines,
    face: countedLine,
    buttons: (line) => documentButtons(line, document).filter(({ run }) => !WITHHELD.includes(run)),
    // Counts the lines on show: with 3 of 10 matching, it says 3.
    figures: () =>
      html`<dl class="sum">${figure('Satır Sayısı', formatNumeric(lines().length))}</dl>`,
  };
}
