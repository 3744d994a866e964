/*
 * Turns a HeaderForm into the fields of a document header on the screen and brings what the user
 * does with them back into the form. The layout decides which fields there are and in what order,
 * and the kind of a field decides which input draws it. The form is the one shared state: typed
 * and selected values go through give, the pickers replace the customer in it, and the caller's
 * redraw shows the result. After a failed check the form names the faulty field, which is then
 * looked up by its id, so the page has to be drawn before it can be focused.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatTurkishDateString } from '../../base/dates';
import { ceviriGetir } from '../../languages';
import { allCustomers } from '../../languages/words';
import { showAlert } from '../../ui/dialogs';
import {
  dateField,
  formFields,
  numberField,
  pickField,
  selectField,
  textField,
} from '../../ui/fields';
import { icon } from '../../ui/icon';
import { openPopup, type Popup } from '../../ui/popup';
import { press } from '../../ui/screen';
import { onOneLine, secilen_cari_getir } from './customer';
import { evrakGirisBarkodOkut } from './entryBarcode';
import { fieldKinds } from './fields';
import { chooseCustomer, endOf, give, isRare, isScanned } from './form';
import { db_cari_adres_liste, db_cari_liste } from './pickers';
import { texts } from './texts';
import type { HeaderField, HeaderForm } from './types';
import './view.less';

/** A picker opens over the page, which stays as it is. */
const openPicker = (prepare: (popup: Popup<never>) => () => TemplateResult): Promise<unknown> =>
  openPopup((popup) => {
    // Prepared once for each popup, outside the function that is drawn again, so the list inside
    // keeps its search text and place between redraws.
    const draw = prepare(popup);
    return () => html`<div class="page">${draw()}</div>`;
  });

/**
 * Lets the user pick a customer. The row gives only the code, by which the full customer is read;
 * if none is found, the form stays as it was and the popup closes all the same.
 */
const cariSecim = (form: HeaderForm, redraw: () => void): Promise<unknown> =>
  openPicker((popup) =>
    db_cari_liste(popup, async ({ cari_kodu }) => {
      const cari = await secilen_cari_getir(cari_kodu ?? '');
      if (cari) chooseCustomer(form, cari);
      redraw();
      popup.close();
    }),
  );

/**
 * Lets the user pick an address of the customer already chosen; without a customer it only says
 * so.
 */
async function cariAdresSecim(form: HeaderForm, redraw: () => void): Promise<void> {
  const { cari } = form;
  if (!cari) return showAlert(ceviriGetir(texts.customerFirst));
  await openPicker((popup) =>
    db_cari_adres_liste(
      popup,
      cari.cari_kodu,
      (row) => {
        // The row is laid over the customer as it stood when the picker opened, so its terms stay
        // and only code, address id, number and text are replaced.
        form.cari = { ...cari, ...row, adres: onOneLine(row.adres) };
        redraw();
        popup.close();
      },
      popup.close,
    ),
  );
}

/**
 * Undefined without a customer, which is also how showFault recognises that the choice has yet to
 * be made.
 */
const customerText = ({ cari }: HeaderForm): string | undefined =>
  cari && `${cari.cari_kodu} ${cari.cari_adi}`;
/**
 * Goes by the address id, so a customer without an address gives undefined. Number 2 with the text
 * Merkez reads '( 2 )Merkez'.
 */
const addressText = ({ cari }: HeaderForm): string | undefined =>
  cari?.cari_adres_id ? `( ${cari.adres_no} )${cari.adres}` : undefined;

/** Draws the fields of a header. Those that are rarely changed come into view when asked for. */
export function headerFields(form: HeaderForm, redraw: () => void): TemplateResult {
  const { layout, values } = form;
  const shown = layout.fields.filter((field) => fieldKinds[field].isShown?.() ?? true);
  const rare = shown.filter((field) => isRare(layout, field));
  // Tells what the collapsed fields hold. The number is included only if it is collapsed too;
  // blank parts are dropped when they are joined.
  const summary = [
    `${values.seri_no} ${isRare(layout, 'sira_no') ? values.sira_no : ''}`,
    formatTurkishDateString(values.evrak_tarihi),
    values.belge_no,
  ];
  // Scrolls after the redraw, because only then are the opened fields on the page.
  const toggle = ({ currentTarget }: Event) => {
    form.opened = !form.opened;
    redraw();
    if (form.opened) (currentTarget as Element).scrollIntoView({ behavior: 'smooth' });
  };
  const draw = (field: HeaderField) => drawField(form, field, redraw);
  return formFields(
    shown.filter((field) => !rare.includes(field)).map(draw),
    rare.length > 0
      ? html`<button type="button" class="header-more" aria-expanded=${form.opened} @click=${toggle}>
          <span>${ceviriGetir(texts.moreFields)}</span>
          <span class="quiet">${summary.filter((text) => text.trim()).join(' · ')}</span>
          ${icon(form.opened ? 'chevron-up' : 'chevron-down')}
        </button>`
      : nothing,
    form.opened ? rare.map(draw) : nothing,
  );
}

/** Focuses the field that failed a check; it may have been collapsed. A missing choice is asked for at once. */
export function showFault(form: HeaderForm, host: Pick<Popup<unknown>, 'el' | 'redraw'>) {
  // Drawn first, since a field that was collapsed has no element to find until then.
  host.redraw();
  const { faulty } = form;
  const field = faulty && host.el.querySelector<HTMLElement>(`#${faulty}`);
  if (!field) return;
  field.focus();
  // The focus alone may leave it behind the bottom bar.
  field.scrollIntoView({ block: 'center' });
  const { input } = fieldKinds[faulty];
  const isMissing =
    (input === 'customer' && !customerText(form)) || (input === 'address' && !addressText(form));
  // Opens the picker as a tap would. A locked field is left alone, as the user can't choose there.
  if (isMissing && !form.locked.has(faulty)) press(field);
}

export function drawField(
  form: HeaderForm,
  field: HeaderField,
  redraw: () => void,
): TemplateResult {
  const { layout, values } = form;
  const { input, label, search } = fieldKinds[field];
  const locked = form.locked.has(field);
  const title = ceviriGetir(layout.labels?.[field] ?? label);
  const write = (value: string) => give(form, field, value);
  const common = { id: field, label: title, locked, value: values[field], write };
  // A locked field without a chosen text falls back on the stored value; an unlocked one stays
  // empty, so that it is seen to need a choice.
  const chosen = (text: string | undefined, open: () => Promise<unknown>) =>
    pickField({ ...common, value: locked ? (text ?? values[field]) : text, open });
  const placeholder = isScanned(layout, field) ? ceviriGetir(texts.scanNumber) : '';
  switch (input) {
    case 'scan':
      return html`
        <button type="button" class="header-scan button button-outline button-large" @click=${() => evrakGirisBarkodOkut(form, redraw)}>
          ${icon('barcode')}<span>${title}</span>
        </button>
      `;
    case 'customer':
      return chosen(
        customerText(form) ?? (layout.cari === 'all' ? allCustomers() : undefined),
        () => cariSecim(form, redraw),
      );
    case 'address':
      return chosen(addressText(form), () => cariAdresSecim(form, redraw));
    case 'select':
      return selectField({
        ...common,
        options: form.options[field] ?? [],
        search: search && { id: search[0], hint: ceviriGetir(search[1]) },
        // A selection draws the header again at once, while dates, numbers and text are only
        // written to the form.
        write: (value) => {
          write(value);
          redraw();
        },
      });
    case 'date':
      return dateField(common);
    case 'number':
      return numberField({ ...common, placeholder });
    default:
      return textField({ ...common, placeholder, maxLength: endOf(form, field), capitals: true });
  }
}
