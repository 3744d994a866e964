import { html, nothing } from 'lit-html';
import { toField } from '../../base/numbers';
import { roundTo } from '../../base/rounding';
import { onTartimAlindiEvent, type Weighing } from '../../domain/events';
import { readQuantity } from '../../domain/quantity';
import { userNumber } from '../../domain/user';
import { hasScaleSettings } from '../../services/scale/settings';
import { printWeighedLabel } from '../../templates/labels/labelFlow';
import { checkBluetooth } from '../../templates/printers/sending';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { askRoutePopup } from '../../ui/routePopup';
import './weighingTools.less';

/** The units that are weighed, and how many of each make a kilogram. */
const PER_KILOGRAM = new Map([
  ['KİLOGRAM', 1],
  ['Kilogram', 1],
  ['GRAM', 1000],
  ['Gram', 1000],
]);

/** Kilograms in the unit that a barcode counts. */
export const weightIn = (birim: string | null | undefined, kg: number): number =>
  kg * (PER_KILOGRAM.get(birim ?? '') ?? 1);

interface Weighed {
  readonly birim: string;
  readonly barkod: string;
  /** As it stands in its field. */
  miktar: string;
}

/** Weighs the stock with this barcode. Nothing when the popup ends without a weight. */
export async function teraziBilgiPopup(barkod = ''): Promise<Weighing | undefined> {
  if (!(await checkBluetooth())) return undefined;
  const path = `/zpages/popups/tartim_bilgisi/${encodeURIComponent(barkod)}`;
  return (await askRoutePopup(path, 'tartim_bilgisi', onTartimAlindiEvent))?.data ?? undefined;
}

const weigh = oneAtATime(async (form: Weighed) => {
  const weighing = await teraziBilgiPopup(form.barkod);
  if (!weighing) return;
  const miktar = weightIn(form.birim, weighing.dara);
  form.miktar = toField(roundTo(miktar, userNumber('ondalik_basamak_miktar')));
});

const printLabel = oneAtATime(async ({ barkod, miktar }: Weighed) => {
  await printWeighedLabel(barkod, Number(readQuantity(miktar)));
});

/** The scale and the label button, for a form whose unit is a weight. */
export function weighingTools(form: Weighed, mayWeigh: boolean, redraw: () => void): unknown {
  const mayPrint = userNumber('yetki_etiket_print_popup') === 1;
  if (!PER_KILOGRAM.has(form.birim) || !hasScaleSettings() || !(mayWeigh || mayPrint))
    return nothing;
  const button = (sign: string, text: string, act: () => unknown) =>
    html`<button type="button" class="button button-outline button-large" @click=${act}>
      ${icon(sign)}<span>${text}</span>
    </button>`;
  return html`<div class="weighing-tools">
    ${mayWeigh ? button('weight-scale', 'Terazi Bilgi', () => weigh(form).then(redraw)) : nothing}
    ${mayPrint ? button('print', 'Etiket', () => printLabel(form)) : nothing}
  </div>`;
}
