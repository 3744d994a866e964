/*
 * Lets the user narrow stocks to a main group and a subgroup in a dialog with two dependent
 * selects. The choice lives in local variables that the select handlers change and that each draw
 * reads again. Confirming returns their last values, while cancelling leaves the caller's object
 * as it was.
 */
import { html } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { type StockGroup, stok_gruplari_getir } from '../../store/stock/stockGroups';
import { ask, cancelOrOk } from '../../ui/dialogs';
import { optionsOf } from '../../ui/select';
import { texts } from './texts';

/** Empty codes stand for every group. */
export interface ChosenGroup {
  ana_grup_kodu: string;
  alt_grup_kodu: string;
}

export const ALL_GROUPS: ChosenGroup = { ana_grup_kodu: '', alt_grup_kodu: '' };

/**
 * Code '01' with name 'A' reads '01|A'; an empty code shows the name alone.
 */
export const groupOption = (value: string, name: string) => ({
  value,
  text: value ? `${value}|${name}` : name,
});

/** Asks for a stock group and a group within it; undefined when the user cancels. */
export async function askStockGroup(
  gruplar: readonly StockGroup[],
  current: ChosenGroup,
): Promise<ChosenGroup | undefined> {
  let { ana_grup_kodu, alt_grup_kodu } = current;
  const select = (
    label: string,
    codes: readonly (readonly [code: string, name: string])[],
    chosen: string,
    pick: (code: string) => void,
  ) => html`
    <label>
      ${label}
      <select @change=${(event: Event) => pick((event.target as HTMLSelectElement).value)}>
        ${optionsOf(
          codes.map(([value, name]) => groupOption(value, name)),
          chosen,
        )}
      </select>
    </label>
  `;

  const draw = (redraw: () => void) => {
    // Looked up on each draw, so the second select follows the first. A main group that isn't in
    // the list gives no subgroups.
    const { alt_gruplar = [] } = gruplar.find((grup) => grup.ana_grup_kodu === ana_grup_kodu) ?? {};
    const fields = [
      select(
        'Ana Grup',
        gruplar.map((grup) => [grup.ana_grup_kodu, grup.ana_grup_adi]),
        ana_grup_kodu,
        (code) => {
          ana_grup_kodu = code;
          // A subgroup belongs to its main group, so the old one must go before the redraw.
          alt_grup_kodu = '';
          redraw();
        },
      ),
      select(
        'Alt Grup',
        alt_gruplar.map((grup) => [grup.alt_grup_kodu, grup.alt_grup_adi]),
        alt_grup_kodu,
        (code) => {
          // Nothing else in the dialog depends on the subgroup, so no redraw is needed.
          alt_grup_kodu = code;
        },
      ),
    ];
    return html`<div class="dialog-values">${fields}</div>`;
  };

  const confirmed = await ask({
    title: ceviriGetir(texts.pickGroup),
    text: '',
    content: draw,
    buttons: cancelOrOk(),
  });
  return confirmed ? { ana_grup_kodu, alt_grup_kodu } : undefined;
}

/** The same question, where cancelling removes the filter. */
export const stokgrupsecimlistesi_satis = async (current: ChosenGroup): Promise<ChosenGroup> =>
  (await askStockGroup(await stok_gruplari_getir(), current)) ?? ALL_GROUPS;
