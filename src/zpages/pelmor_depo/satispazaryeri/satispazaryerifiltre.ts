/*
 * Edits the filters of the marketplace orders on a private copy. The fields and the platform sheet
 * change only `chosen`; applying copies it into the shared `pazaryeri_filters` and goes back.
 * Whichever way the page is left, its abort signal publishes one event that tells listeners
 * whether the filters were applied.
 */
import { html } from 'lit-html';
import {
  noFilters,
  type OrderFilters,
  onDremlakFilterAppliedEvent,
  PAZARYERI_ORDER_FILTER,
  PAZARYERI_PICKER_FILTER,
  pazaryeri_filters,
} from '../../../kinds/marketplace/filters';
import { PLATFORMS } from '../../../kinds/marketplace/pieces';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import { actionBar } from '../../../ui/actionBar';
import { formFields, numberField, pickField, selectField } from '../../../ui/fields';
import { oneAtATime } from '../../../ui/guard';
import { icon } from '../../../ui/icon';
import { barButton, navbar } from '../../../ui/navbar';
import { openPopup } from '../../../ui/popup';
import { goBack, type Screen } from '../../../ui/screen';
import './satispazaryerifiltre.less';

/**
 * Keyed by the filter's own field names, so `choice` can use one id for the options, the current
 * value and the write.
 */
const OPTIONS = {
  order_by: [
    { value: PAZARYERI_ORDER_FILTER.DATE_DESC, text: 'Tarih: Yeniden → Eskiye' },
    { value: PAZARYERI_ORDER_FILTER.DATE_ASC, text: 'Tarih: Eskiden → Yeniye' },
  ],
  picker_status: [
    { value: PAZARYERI_PICKER_FILTER.ALL, text: 'Hepsi' },
    { value: PAZARYERI_PICKER_FILTER.PICKING, text: 'Toplananlar' },
    { value: PAZARYERI_PICKER_FILTER.NOT_PICKING, text: 'Toplanmayanlar' },
  ],
};

/** A sheet whose ticks change `shown` at once. */
function tickPlatforms(shown: OrderFilters['platform']): Promise<unknown> {
  // The browser has already flipped the box when `change` fires, so flipping the flag keeps the
  // two equal without a redraw.
  const row = ([source, name]: [number, string]) => html`
    <label>
      <input
        type="checkbox"
        .checked=${shown[source]}
        @change=${() => {
          shown[source] = !shown[source];
        }}
      />
      ${name}
    </label>
  `;
  // Closing the sheet doesn't undo anything: the ticks are already in the object that was passed
  // in.
  return openPopup(
    (sheet) => () =>
      html`
      <fieldset><legend class="quiet">Platformlar</legend>${[...PLATFORMS].map(row)}</fieldset>
      <button type="button" class="button button-fill button-large" @click=${() => sheet.close()}>
        ${ceviriGetir(words.ok)}
      </button>
    `,
    { sheet: true, className: 'platforms' },
  );
}

/** Which of the waiting orders are shown. Nothing changes until it is applied. */
const screen: Screen = (page) => {
  // A deep copy is needed because `platform` is a nested object; with a shallow one, ticks would
  // reach the shared filters before they are applied.
  let chosen = structuredClone(pazaryeri_filters);
  let apply_clicked = false;
  // Listening for the abort covers the back key as well as the apply button. Leaving without
  // applying publishes empty data and false.
  page.signal.addEventListener('abort', () =>
    onDremlakFilterAppliedEvent.publish({ data: apply_clicked ? chosen : {}, apply_clicked }),
  );
  const clear = () => {
    // Swaps in a fresh set for this page only; the shared filters keep their values until apply is
    // pressed.
    chosen = noFilters();
    page.redraw();
  };
  const apply = () => {
    // Copies into the existing object, so other modules that import it see the new values.
    Object.assign(pazaryeri_filters, chosen);
    // Must be set before `goBack`, because the abort listener reads it when the page goes.
    apply_clicked = true;
    goBack();
  };

  const choice = (id: keyof typeof OPTIONS, label: string) =>
    selectField({
      id,
      label,
      options: OPTIONS[id],
      value: chosen[id],
      // The field hands over text, while the filter values are numbers.
      write: (value) => {
        chosen[id] = Number(value);
      },
    });
  // Joins the names of the ticked platforms: with the first and third of three ticked, those two
  // appear with a comma between. The sheet writes to `chosen.platform` without drawing this page,
  // so `page.redraw` is passed along to bring the text up to date.
  const platforms = () =>
    pickField({
      id: 'platform',
      label: 'Platformlar',
      value: [...PLATFORMS]
        .flatMap(([source, name]) => (chosen.platform[source] ? name : []))
        .join(', '),
      open: oneAtATime(() => tickPlatforms(chosen.platform), page.redraw),
    });

  return () => html`
    ${navbar({ title: 'Pazaryeri Filtre', right: barButton('eraser', 'Temizle', clear) })}
    ${actionBar(html`
      <button type="button" class="button button-fill button-large" @click=${apply}>${icon('check')}<span>UYGULA</span></button>
    `)}
    <div class="page-content">
      ${formFields(
        numberField({
          id: 'order_number',
          label: 'Sipariş No (ile Başlayan)',
          placeholder: 'Sipariş No',
          maxLength: 10,
          value: chosen.order_number,
          write: (value) => {
            chosen.order_number = value.trim();
          },
        }),
        choice('order_by', 'Sıralama'),
        choice('picker_status', 'Toplanma Durumu'),
        platforms(),
      )}
    </div>
  `;
};

export default screen;
