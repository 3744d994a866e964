import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { ref } from 'lit-html/directives/ref.js';
import { repeat } from 'lit-html/directives/repeat.js';
import type { BaseDocument } from '../../document/document';
import { isOrdered } from '../../document/lines';
import type { StokItem } from '../../document/types';
import { dbErrorHandler } from '../../ui/dialogs';
import { icon } from '../../ui/icon';
import { rowWindow } from '../../ui/rowWindow';
import type { LineDialog } from './lineDialogs';
import './lineList.less';

export interface LineButton {
  icon: string;
  text: string;
  run: LineDialog;
  color?: 'red';
}

export interface LineListParts {
  document: BaseDocument;
  /** Draws the content of a row. */
  face(line: StokItem, document: BaseDocument): TemplateResult;
  /** What a tap on the row offers. */
  buttons(line: StokItem): readonly LineButton[];
  /** The lines to show, where that is not all of them. */
  lines?(): readonly StokItem[];
  redraw(): void;
}

export interface LineList {
  draw(): TemplateResult;
  /** The document has changed: draws, and brings the changed line into view. */
  follow(changed: StokItem | undefined): void;
}

/** Fades an overlay on the row: that needs no repainting, so the next scan finds the terminal idle. */
const flash = (row: Element) =>
  row.animate({ opacity: [0.7, 0] }, { duration: 600, pseudoElement: '::after' });

/** Rows that are drawn at first, and that are added when the user scrolls to either end of them. */
const ROWS = 40;
/** Rows that are drawn around a line that is jumped to: few, as the next scan may jump again. */
const AROUND = 16;

/** The lines of a document, the newest on top. Only those near the view are drawn. */
export function lineList(parts: LineListParts): LineList {
  const { document, face, buttons, lines = () => document.stok_listesi, redraw } = parts;
  // Row 0 is the newest line.
  const drawn = rowWindow(ROWS, redraw);
  const { list } = drawn;
  let opened: StokItem | undefined;

  const button = (line: StokItem, { icon: sign, text, run, color }: LineButton) => html`
    <button type="button" class=${`button button-outline stacked ${color ?? ''}`} @click=${() => run(document, line).catch(dbErrorHandler)}>
      ${icon(sign)}${text}
    </button>
  `;
  const row = (line: StokItem, isNewest: boolean) => html`
    <li class=${`line ${getDocBodyBg(document, line, isNewest)}`}>
      <button
        type="button"
        class="line-face"
        aria-expanded=${line === opened}
        @click=${() => {
          opened = line === opened ? undefined : line;
          redraw();
          list.value?.querySelector('.line-buttons')?.scrollIntoView({ block: 'nearest' });
        }}
      >
        ${face(line, document)}
      </button>
      ${
        line === opened
          ? html`<div class="line-buttons">${buttons(line).map((it) => button(line, it))}</div>`
          : nothing
      }
    </li>
  `;

  return {
    draw: () => {
      const all = lines();
      const newest = all.at(-1);
      return drawn.draw(
        all.length,
        (first, end) => html`
        <ol class="lines" ${ref(list)}>
          ${repeat(
            all.slice(Math.max(0, all.length - end), all.length - first).reverse(),
            (line) => line,
            (line) =>
              guard([line === newest, line === opened, ...Object.values(line)], () =>
                row(line, line === newest),
              ),
          )}
        </ol>
      `,
      );
    },
    follow: (changed) => {
      const all = lines();
      const index = changed ? all.lastIndexOf(changed) : -1;
      if (index < 0) return redraw();
      const place = all.length - 1 - index;
      const { first, end } = drawn;
      // Rows that were scrolled through are dropped, unless one of them is being corrected.
      if (place < first || place >= end || (end - first > ROWS && changed !== opened)) {
        const from = Math.max(0, place - AROUND / 2);
        drawn.jump(from, from + AROUND);
      } else redraw();
      const shown = list.value?.children[place - drawn.first];
      shown?.scrollIntoView({ block: 'nearest' });
      if (shown) flash(shown);
    },
  };
}

/** How a row stands out: by what is open of its order, otherwise the newest. */
export function getDocBodyBg({ options }: BaseDocument, line: StokItem, isNewest: boolean): string {
  if (!options.is_siparis) return isNewest ? 'met' : '';
  const { miktar, sip_miktar, asil_sip_miktar = 0 } = line;
  if (!Number(sip_miktar) || !isOrdered(line)) return 'beside';
  if (Number(sip_miktar) === miktar) return asil_sip_miktar > miktar ? 'shipped-short' : 'met';
  return Number(sip_miktar) > miktar || miktar === 0 ? 'short' : 'beside';
}
