/*
 * Loads the stock groups in sorted order and draws them as rows of toggle buttons. Nothing is
 * remembered here: the caller holds the choice, receives a new one through `choose` and has to
 * draw the bars again with it.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { type StockGroup, stok_gruplari_getir } from '../../store/stock/stockGroups';
import type { CardSearch } from './cards';
import './groupBars.less';

type Chosen = Omit<CardSearch, 'text'>;

/** The main groups in the order of their codes. */
export async function initGroups(): Promise<StockGroup[]> {
  const groups = await stok_gruplari_getir();
  // Codes are compared as text, so '10' comes before '9'.
  return groups.sort(({ ana_grup_kodu: a }, { ana_grup_kodu: b }) => Number(a > b) - Number(a < b));
}

/** A bar of the main groups, and one of the chosen group's sub-groups. */
export function groupBars(
  groups: readonly StockGroup[],
  chosen: Chosen,
  choose: (group: Chosen) => void,
): TemplateResult {
  const button = (code: string, name: string, chosenCode: string, group: Chosen) => html`
    <button type="button" aria-pressed=${code === chosenCode} @click=${() => choose(group)}>
      ${code ? name : 'Hepsi'}
    </button>
  `;
  // Choosing a main group empties the sub-group, so a sub code never stays behind under another
  // main group.
  const main = groups.map(({ ana_grup_kodu, ana_grup_adi }) =>
    button(ana_grup_kodu, ana_grup_adi, chosen.ana_grup_kodu, { ana_grup_kodu, alt_grup_kodu: '' }),
  );
  const { ana_grup_kodu } = chosen;
  // An empty code finds no group, so the 'Hepsi' button opens no second bar. Sub-groups without a
  // name get no button.
  const sub = groups
    .find((group) => ana_grup_kodu && group.ana_grup_kodu === ana_grup_kodu)
    ?.alt_gruplar.filter(({ alt_grup_adi }) => alt_grup_adi)
    .map(({ alt_grup_kodu, alt_grup_adi }) =>
      button(alt_grup_kodu, alt_grup_adi, chosen.alt_grup_kodu, { ana_grup_kodu, alt_grup_kodu }),
    );
  return html`
    <div class="group-bar">${main}</div>
    ${sub ? html`<div class="group-bar sub-groups">${sub}</div>` : nothing}
  `;
}
