import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import {
  noFilters,
  PAZARYERI_ORDER_FILTER,
  PAZARYERI_PICKER_FILTER,
  pazaryeri_filters,
} from '../../../kinds/marketplace/filters';
import { PLATFORMS, titleButton } from '../../../kinds/marketplace/pieces';
import { actionBar } from '../../../ui/actionBar';
import { formFields, numberField, selectField } from '../../../ui/fields';
import { icon } from '../../../ui/icon';
import { navbar } from '../../../ui/navbar';
import { goBack, type Screen } from '../../../ui/screen';
import './satispazaryerifiltre.less';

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

/** Which of the waiting orders are shown. Nothing changes until it is applied. */
const screen: Screen = (page) => {
  let chosen = structuredClone(pazaryeri_filters);
  const clear = () => {
    chosen = noFilters();
    page.redraw();
  };
  const apply = () => {
    Object.assign(pazaryeri_filters, chosen);
    goBack();
  };

  const choice = (id: keyof typeof OPTIONS, label: string) =>
    selectField({
      id,
      label,
      options: OPTIONS[id],
      value: chosen[id],
      write: (value) => {
        chosen[id] = Number(value);
      },
    });
  const platform = ([source, name]: [number, string]) => html`
    <label>
      <input
        type="checkbox"
        .checked=${live(chosen.platform[source])}
        @change=${() => {
          chosen.platform[source] = !chosen.platform[source];
        }}
      />
      ${name}
    </label>
  `;

  return () => html`
    ${navbar({ title: 'Pazaryeri Filtre', right: titleButton('eraser', 'Temizle', clear) })}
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
      )}
      <fieldset class="platforms"><legend class="quiet">Platformlar</legend>${[...PLATFORMS].map(platform)}</fieldset>
    </div>
  `;
};

export default screen;
