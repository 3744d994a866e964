import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { ref } from 'lit-html/directives/ref.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { ceviriGetir, type Text } from '../languages';
import type { RowWindow } from './rowWindow';
import './table.less';

export interface Column<Row> {
  title: Text;
  cell(row: Row): string | number | null | TemplateResult;
  isNumber?: true;
}

export interface TableParts<Row> {
  columns: readonly Column<Row>[];
  /** A row above the others, such as their total. */
  first?: TemplateResult | undefined;
  tapped?(row: Row): void;
}

const look = ({ isNumber }: { isNumber?: true }) => (isNumber ? 'number' : '');

const longest = (texts: readonly string[]): string =>
  texts.reduce((best, text) => (text.length > best.length ? text : best), '');

/** The longest text and word of each column: unseen, they keep its width whichever rows are drawn. */
function widest<Row>(rows: readonly Row[], columns: readonly Column<Row>[]): TemplateResult {
  const cells = columns.map((it) => {
    const contents = rows.map((row) => it.cell(row));
    const texts = contents.map((content) => (typeof content === 'object' ? '' : String(content)));
    const words = texts.flatMap((text) => text.split(' '));
    return html`<td class=${look(it)}>${longest(texts)}<br />${longest(words)}</td>`;
  });
  return html`<tbody class="widest"><tr>${cells}</tr></tbody>`;
}

/**
 * Rows under the titles of their columns: all of them, or those near the view. A table too wide for the screen
 * scrolls sideways.
 */
export function table<Row>(
  rows: readonly Row[],
  { columns, first: top, tapped }: TableParts<Row>,
  drawn?: RowWindow,
): TemplateResult {
  const draw = (first: number, end: number) => html`
    <div class="table" tabindex="0">
      <table>
        <thead>
          <tr>${columns.map((it) => html`<th class=${look(it)}>${ceviriGetir(it.title)}</th>`)}</tr>
        </thead>
        ${top ? html`<tbody>${top}</tbody>` : nothing}
        <tbody ${drawn ? ref(drawn.list) : nothing}>
          ${repeat(
            rows.slice(first, end),
            (row) => row,
            (row) => html`<tr @click=${() => tapped?.(row)}>
              ${columns.map((it) => html`<td class=${look(it)}>${it.cell(row)}</td>`)}
            </tr>`,
          )}
        </tbody>
        ${drawn ? guard([rows], () => widest(rows, columns)) : nothing}
      </table>
    </div>
  `;
  return drawn ? drawn.draw(rows.length, draw) : draw(0, rows.length);
}
