import { html, nothing, type TemplateResult } from 'lit-html';
import { ceviriGetir, type Text } from '../languages';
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

/** Rows under the titles of their columns. A table too wide for the screen scrolls sideways. */
export const table = <Row>(
  rows: readonly Row[],
  { columns, first, tapped }: TableParts<Row>,
): TemplateResult => html`
  <div class="table" tabindex="0">
    <table>
      <thead>
        <tr>${columns.map((it) => html`<th class=${look(it)}>${ceviriGetir(it.title)}</th>`)}</tr>
      </thead>
      <tbody>
        ${first ?? nothing}
        ${rows.map(
          (row) => html`<tr @click=${() => tapped?.(row)}>
            ${columns.map((it) => html`<td class=${look(it)}>${it.cell(row)}</td>`)}
          </tr>`,
        )}
      </tbody>
    </table>
  </div>
`;
