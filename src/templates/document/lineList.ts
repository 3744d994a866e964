import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { createRef, ref } from 'lit-html/directives/ref.js';
import { repeat } from 'lit-html/directives/repeat.js';
import type { BaseDocument } from '../../document/document';
import type { StokItem } from '../../document/types';
import { dbErrorHandler } from '../../ui/dialogs';
import { icon } from '../../ui/icon';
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
  redraw(): void;
}

export interface LineList {
  draw(): TemplateResult;
  /** The document has changed: draws, and brings the line that was counted up or down into view. */
  follow(): void;
}

/** Fades an overlay on the row: that needs no repainting, so the next scan finds the terminal idle. */
const flash = (row: Element) =>
  row.animate({ opacity: [0.7, 0] }, { duration: 600, pseudoElement: '::after' });

/** The lines of a document, the newest on top. */
export function lineList({ document, face, buttons, redraw }: LineListParts): LineList {
  const list = createRef<HTMLElement>();
  const count = () => new Map(document.stok_listesi.map((line) => [line, line.miktar]));
  let counted = count();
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
      const newest = document.stok_listesi.at(-1);
      return html`
        <ol class="lines" ${ref(list)}>
          ${repeat(
            [...document.stok_listesi].reverse(),
            (line) => line,
            // Usually only one line changes, so the others are skipped.
            (line) =>
              guard([line === newest, line === opened, ...Object.values(line)], () =>
                row(line, line === newest),
              ),
          )}
        </ol>
      `;
    },
    follow: () => {
      const lines = document.stok_listesi;
      const changed = lines.findLastIndex((line) => counted.get(line) !== line.miktar);
      counted = count();
      redraw();
      const shown = list.value?.children[lines.length - 1 - changed];
      if (changed < 0 || !shown) return;
      shown.scrollIntoView({ block: 'nearest' });
      flash(shown);
    },
  };
}

/** How a row stands out: by what is open of its order, otherwise the newest. */
function getDocBodyBg({ options }: BaseDocument, line: StokItem, isNewest: boolean): string {
  if (!options.is_siparis) return isNewest ? 'met' : '';
  const { miktar, sip_miktar, sip_id } = line;
  if (!Number(sip_miktar) || !Number(sip_id)) return 'beside';
  if (Number(sip_miktar) === miktar) return 'met';
  return Number(sip_miktar) > miktar || miktar === 0 ? 'short' : 'beside';
}
