/*
 * Asks for a main group and a subgroup with two selects that it renders itself into the opened
 * dialog. The handlers change two local variables, and picking a main group draws both selects
 * again. The variables are returned only when the user confirms.
 */
import { html, render } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { ask, cancelOrOk } from '../common/dialogs';
import { ceviriGetir } from '../languages';
import type { StockGroup } from '../store/stockGroups';

/** Empty codes stand for every group. */
export interface ChosenGroup {
  ana_grup_kodu: string;
  alt_grup_kodu: string;
}

/** Asks for a stock group and a group within it; nothing when the user cancels. */
export async function askStockGroup(
  gruplar: readonly StockGroup[],
  current: ChosenGroup,
): Promise<ChosenGroup | undefined> {
  let { ana_grup_kodu, alt_grup_kodu } = current;
  // The user's own pick changes the page without lit knowing. `live` compares with what the page
  // really holds, so a redraw sets the right option even if the last rendered value was the same.
  const option = (code: string, name: string, chosen: string) => html`
    <option value=${code} .selected=${live(code === chosen)}>${code ? `${code}|${name}` : name}</option>
  `;
  const chosenOf = (event: Event) => (event.target as HTMLSelectElement).value;

  const draw = (content: HTMLElement): void => {
    // An unknown main group leaves the second select without options.
    const { alt_gruplar = [] } = gruplar.find((grup) => grup.ana_grup_kodu === ana_grup_kodu) ?? {};
    const pickMain = (event: Event) => {
      ana_grup_kodu = chosenOf(event);
      // The old subgroup belongs to the previous main group, so it is cleared before drawing.
      alt_grup_kodu = '';
      draw(content);
    };
    const pickSub = (event: Event) => {
      alt_grup_kodu = chosenOf(event);
    };
    render(
      html`
        <select aria-label="Ana Grup" @change=${pickMain}>
          ${gruplar.map((grup) => option(grup.ana_grup_kodu, grup.ana_grup_adi, ana_grup_kodu))}
        </select>
        <select aria-label="Alt Grup" @change=${pickSub}>
          ${alt_gruplar.map((grup) => option(grup.alt_grup_kodu, grup.alt_grup_adi, alt_grup_kodu))}
        </select>
      `,
      content,
    );
  };

  const confirmed = await ask({
    title: ceviriGetir('pickGroup'),
    text: '',
    content: '<div class="dialog-selects"></div>',
    // The content is given as a string, so its element can be found and drawn into only once the
    // dialog is open.
    opened: (dialog) => {
      const content = dialog.querySelector<HTMLElement>('.dialog-selects');
      if (content) draw(content);
    },
    buttons: cancelOrOk(),
  });
  return confirmed ? { ana_grup_kodu, alt_grup_kodu } : undefined;
}
