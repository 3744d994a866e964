import { type Content, type Html, html } from './html';

/** What the sections of the demo's page are made of. */

export const note = (content: Content) => html`<p class="note">${content}</p>`;

export const warning = (text: string) => html`<span class="warning">${text}</span>`;

const MONEY = new Intl.NumberFormat('tr', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
export const money = (amount: number) =>
  html`<span class="amount">${MONEY.format(amount)} TL</span>`;

/** A column for each heading; `empty` stands in place of a table without rows. */
export function table<Row>(
  rows: readonly Row[],
  columns: Record<string, (row: Row) => Content>,
  empty = 'Nothing yet.',
): Html {
  if (rows.length === 0) return note(empty);
  const cells = (row: Row) => Object.values(columns).map((cell) => html`<td>${cell(row)}</td>`);
  return html`<div class="scroll"><table>
    <thead><tr>${Object.keys(columns).map((heading) => html`<th>${heading}</th>`)}</tr></thead>
    <tbody>${rows.map((row) => html`<tr>${cells(row)}</tr>`)}</tbody>
  </table></div>`;
}

/** What a stand-in was sent, folded away under a line. */
export const sent = (summary: Content, contents: unknown) =>
  html`<details><summary>${summary}</summary><pre>${JSON.stringify(contents, null, 2)}</pre></details>`;

/** Runs an action with the `given` values, and with those that the user types into the `asked` fields. */
export function button(
  label: string,
  action: string,
  { given = {}, asked = {} }: Partial<Record<'given' | 'asked', Record<string, string>>> = {},
): Html {
  return html`<form method="post" action="/_demo/${action}">
    ${Object.entries(given).map(([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`)}
    ${Object.entries(asked).map(([name, text]) => html`<label>${text} <input name="${name}" required></label>`)}
    <button>${label}</button>
  </form>`;
}

/** Cards with a barcode each, to scan from the screen or to type. */
export const barcodes = (cards: readonly { title: string; code: string; about: string }[]) =>
  html`<div class="barcodes">${cards.map(
    ({ title, code, about }) => html`<figure>
      <h3>${title}</h3>
      <img src="/_demo/barcode?text=${encodeURIComponent(code)}" alt="Barcode ${code}">
      <figcaption><code>${code}</code>${about}</figcaption>
    </figure>`,
  )}</div>`;
