/*
 * Supplies the general list editor with what is special to picking a marketplace order: how a line
 * looks, which buttons it has, how lines are sorted and when the order may be completed. The parts
 * share one draft and one sort flag, which the draft's events switch. Refreshing, the order's
 * actions and the cancel of a line are handed to the order actions together with that draft.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatNumeric } from '../../base/numbers';
import { exact } from '../../base/rounding';
import { acikMiktar } from '../../document/lines';
import { PazaryeriDocument, type PazaryeriSatir } from '../../document/marketplace';
import { userNumber } from '../../domain/user';
import { fact, grandTotal } from '../../flow/editor/figures';
import type { Editor, EditorParts } from '../../flow/editor/listEditor';
import { lineRights, variantOf } from '../../flow/lines/documentLine';
import { fiyatDegistir, miktarDegistir, satirSil } from '../../flow/lines/lineDialogs';
import type { LineButton } from '../../flow/lines/lineList';
import { askConfirm } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { barButton } from '../../ui/navbar';
import { keepConnected } from './connection';
import { offersCancel, onIslemlerClicked, satirIptal, sipYenile } from './orderActions';
import { actionsButton, orderedItem, quantityOf, subtotalAndVat } from './pieces';
import { marketplaceSale } from './sale';

/**
 * What is still to be picked is shown for every line with a sip_id, even at 0. A line without one
 * was not ordered, so it has no such figure.
 */
function face(line: PazaryeriSatir): TemplateResult {
  const { miktar, fiyat, doviz_sembol, alt_miktar, iptal_miktar } = line;
  // Leaves out a figure that is 0 as well as one that is undefined.
  const figure = (label: string, value: number | undefined) =>
    value ? html`<span>${label} : ${quantityOf(line, value)}</span>` : nothing;
  return html`
    ${orderedItem(line)} ${variantOf(line)}
    <span class="figures">
      <b>${quantityOf(line, miktar)}</b>
      <span class="number">
        ${formatNumeric(miktar)} x ${formatNumeric(fiyat)} ${doviz_sembol} = <b>${formatNumeric(exact(fiyat * miktar))}</b>
      </span>
    </span>
    <span class="figures">
      ${line.sip_id ? html`<b>Kalan : ${quantityOf(line, acikMiktar(line))}</b>` : nothing}
      ${figure('Alt. Miktar', alt_miktar)} ${figure('İptal Miktar', iptal_miktar)}
    </span>
  `;
}

/** The list shows the last line on top: there stands what is still to be picked. */
const openLast = (a: PazaryeriSatir, b: PazaryeriSatir): number =>
  Number(acikMiktar(a) > 0) - Number(acikMiktar(b) > 0) ||
  Number(a.sip_satir_no ?? 0) - Number(b.sip_satir_no ?? 0);

/** The editor in which an order is picked. */
export function pickingEditor({ page, document: draft }: Editor): EditorParts {
  // The editor's document has a general type; this check narrows it for everything below and stops
  // at once on another kind.
  if (!(draft instanceof PazaryeriDocument)) throw new Error('No marketplace order is open');
  const open = { kind: marketplaceSale, draft };
  // After an interruption no live orders lie behind it.
  keepConnected(page);
  const reload = oneAtATime(() => sipYenile(draft));
  const actions = oneAtATime(() => onIslemlerClicked(open));
  // The first argument that a button's run receives is not needed here; the line comes second.
  const cancel = oneAtATime((_: unknown, line: PazaryeriSatir) => satirIptal(open, line));

  // The lines stand by category until the totals change, and again after a change of a barcode.
  let isSorted = draft.stok_listesi.some(({ miktar }) => miktar > 0);
  // Sets the flag only and asks for no redraw, unlike the subscription below.
  draft.onDipToplamChanged.subscribe(() => {
    isSorted = true;
  }, page.signal);
  draft.onSatirGenericHareket.subscribe(() => {
    isSorted = false;
    page.redraw();
  }, page.signal);

  // A line with a sip_id can only be cancelled, as the marketplace has to be told; one without it
  // is simply deleted. The two conditions exclude each other, so no line offers both.
  function buttons(line: PazaryeriSatir): LineButton[] {
    const { sip_id } = line;
    // Each pair holds a condition and its button. The array's order is the order on screen, and
    // the conditions are read anew at each call.
    const all: [boolean, LineButton][] = [
      [
        userNumber('yetki_sadece_barkodla_stok') === 0,
        { icon: 'calculator', text: 'Miktar', run: miktarDegistir },
      ],
      [lineRights(line, draft).price, { icon: 'tag', text: 'Fiyat', run: fiyatDegistir }],
      [
        Boolean(sip_id) && offersCancel(open.draft),
        { icon: 'ban', text: 'Satır İptal', run: cancel, color: 'red' },
      ],
      [!sip_id, { icon: 'trash-can', text: 'Sil', run: satirSil, color: 'red' }],
    ];
    return all.filter(([isOffered]) => isOffered).map(([, button]) => button);
  }

  // Most parts are functions, so they read the draft and the sort flag when called, not when the
  // editor opens. mayComplete asks the user only if the order has unfulfilled lines; otherwise it
  // is true without a question.
  return {
    needsNoField: true,
    titleButton: () => barButton('rotate', 'Siparişi Yenile', reload),
    facts: () => [
      fact('Sipariş NO', draft.evrak.sip_no, 'order-fact'),
      fact('Sipariş Beklenen Tutar', `${formatNumeric(draft.evrak.sip_tutar)} ₺`, 'order-fact'),
    ],
    // Sorts a copy, because sort works in place and would reorder the draft's own lines. With 2
    // left on A and 0 on B, openLast gives 1 for (A, B): A goes to the end of the array, which is
    // the top of the screen. Lines that are equal in this follow sip_satir_no.
    lines: () => (isSorted ? [...draft.stok_listesi].sort(openLast) : draft.stok_listesi),
    face,
    buttons,
    totals: () => subtotalAndVat(draft),
    figures: () => grandTotal(draft),
    action: () => actionsButton(actions),
    mayComplete: async () =>
      !draft.eksikSiparisSatirVarMi() ||
      askConfirm(
        'Siparişte karşılanmayan satırlar var. İşlemi tamamlamak istediğinize emin misiniz?',
      ),
  };
}
