import { html } from 'lit-html';
import { formatYYYYMMDD, timeOfDay } from '../../base/dates';
import { type Header, NO_DATE } from '../../domain/evrak';
import { userNumber, userText } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { emptyPicker, words } from '../../languages/words';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { fieldKinds } from './fields';
import {
  chosenText,
  emptyForm,
  entered,
  headerFault,
  MIDNIGHT,
  notesRecord,
  numberRecord,
} from './form';
import { texts } from './texts';
import type {
  HeaderChanges,
  HeaderCheck,
  HeaderField,
  HeaderForm,
  HeaderLayout,
  StoredHeader,
} from './types';
import { drawField, showFault } from './view';

/** What a kind's header popup is opened with. */
export interface HeaderEdit {
  evrak_baslik: Text;
  /** The stored header; it is not changed. */
  evrak: StoredHeader;
  /**
   * In the order of the screen. Series, number and date are locked by the user's rights; customer,
   * address and warehouse are only shown, so there is nothing to check about them.
   */
  fields: readonly HeaderField[];
  labels?: HeaderLayout['labels'];
  checks: readonly HeaderCheck[];
  /** The warehouses that can be changed after all, and what their pickers offer. */
  changeable?: Pick<HeaderLayout, 'fields' | 'pickers'>;
  /** The server has refused the document, perhaps for its number, its date or a closed warehouse: all can be changed. */
  corrects?: boolean;
  /** Further fields of such a document. */
  correctable?: readonly HeaderField[];
  /** Dates are stored with the time of saving, not with midnight. */
  saatli?: boolean;
  /** Stored for an empty document-number date; 1900-01-01 if not given. */
  bos_belge_tarihi?: string;
  /** What is written into the header, where that is not the usual. */
  changes?(usual: HeaderChanges, form: HeaderForm, stored: Header): Header;
  /** Stores the changes, or says why not and answers with false: then the popup stays. */
  kaydet(changes: Header): Promise<boolean>;
}

const warehousesIn = (fields: readonly HeaderField[]) =>
  fields.flatMap((field) => {
    const { warehouse } = fieldKinds[field];
    return warehouse ? [{ field, ...warehouse }] : [];
  });

/** The warehouses that can be exchanged because the server has refused the document. */
const exchanged = ({ fields = [], changeable, corrects }: Partial<HeaderEdit>) =>
  corrects ? warehousesIn(fields).filter(({ field }) => !changeable?.fields.includes(field)) : [];

/** A stored header as a form. What it holds stays in it, whatever the lists offer today. */
export async function storedHeader(edit: HeaderEdit): Promise<HeaderForm> {
  const { evrak, fields, labels = {}, changeable, corrects } = edit;
  const form = emptyForm({
    fields,
    labels,
    limits: { aciklama: 50 },
    tooLong: 'Krakterden Uzun Olamaz.',
  });
  const { values, options, locked } = form;
  for (const field of fields) {
    const { input, stored } = fieldKinds[field];
    const value = String((stored ? stored(evrak) : evrak[field]) ?? '');
    values[field] = input === 'date' ? (value.split(' ', 1)[0] ?? '') : value;
  }

  for (const field of fields.filter((it) => fieldKinds[it].input === 'select')) {
    const { options: offered = [], locked: isLocked } =
      (await fieldKinds[field].preset?.(form.layout)) ?? {};
    const value = values[field];
    options[field] = offered.some((it) => it.value === value)
      ? offered
      : [...offered, { value, text: value || emptyPicker() }];
    if (isLocked) locked.add(field);
  }
  for (const { field, name } of warehousesIn(fields)) {
    options[field] = [{ value: values[field], text: evrak[name] ?? values[field] }];
    locked.add(field);
  }
  const choices = [
    ...(changeable?.fields.map((field) => [field, changeable] as const) ?? []),
    ...exchanged(edit).map(({ field }) => [field, { fields }] as const),
  ];
  for (const [field, layout] of choices) {
    const { preset, otherEnd } = fieldKinds[field];
    const { options: all = [] } = (await preset?.(layout)) ?? {};
    const offered = all.filter(({ value }) => value !== String(otherEnd?.(evrak, fields)));
    // One that the user may no longer use has to be chosen anew.
    if (!offered.some(({ value }) => value === values[field])) values[field] = '';
    options[field] = values[field] ? offered : [{ value: '', text: emptyPicker() }, ...offered];
    locked.delete(field);
  }

  form.presets = { ...values };
  for (const field of fields) {
    const { stored, right } = fieldKinds[field];
    if (stored || (right && userNumber(right) !== 1 && !corrects)) locked.add(field);
  }
  return form;
}

/** What saving the form changes in the stored header. */
export function headerChanges(form: HeaderForm, edit: Partial<HeaderEdit> = {}): HeaderChanges {
  const { saatli = false, bos_belge_tarihi = NO_DATE, evrak } = edit;
  const { aciklama, sorumluluk_merkezi } = notesRecord(form);
  const now = new Date();
  const time = saatli ? timeOfDay(now) : MIDNIGHT;
  /** A day that stays keeps its time, unless it is today. */
  const timed = (day: string, stored = '') =>
    saatli && stored.startsWith(`${day} `) && day !== formatYYYYMMDD(now) ? stored : day + time;
  const warehouses = exchanged(edit).map(({ field, name, storedAlsoAs = field }) => ({
    [field]: form.values[field],
    [storedAlsoAs]: form.values[field],
    [name]: chosenText(form, field),
  }));
  const changed = form.layout.fields.filter((it) => form.values[it] !== form.presets[it]);
  return {
    ...entered(form, changed),
    ...numberRecord(form),
    temsilci_kodu: userText('plasiyer_kodu'),
    ...Object.assign({}, ...warehouses),
    // Unlike a start page, the popup keeps the blanks around it.
    belge_no: form.values.belge_no.toUpperCase(),
    aciklama,
    sorumluluk_merkezi,
    evrak_tarihi: timed(form.values.evrak_tarihi, evrak?.evrak_tarihi),
    belge_tarihi: timed(form.values.belge_tarihi || bos_belge_tarihi, evrak?.belge_tarihi),
  };
}

/** Some documents begin without a document number even where it is required: they stay editable. */
export function editFault(form: HeaderForm, edit: HeaderEdit) {
  const { evrak, fields, checks } = edit;
  const warehouses = exchanged(edit);
  const list = [...checks, ...warehouses.map(({ check }) => check)];
  if (warehouses.length > 1) list.push('farkli_depo');
  if (fields.includes('belge_no')) {
    if (evrak.belge_no) list.push('belge_no');
    if (form.values.belge_no !== form.presets.belge_no) list.push('belge_no_uzunluk');
  }
  return headerFault(form, list);
}

/** Ends when the popup has closed and nothing is being stored any more, true after a change was. */
export async function evrakustbilgi_popup(edit: HeaderEdit): Promise<boolean> {
  const form = await storedHeader(edit);
  let stored = Promise.resolve(false);
  await openPopup(
    (popup) => {
      const save = oneAtATime(async () => {
        const fault = editFault(form, edit);
        if (fault) {
          await showAlert(fault);
          return showFault(form, popup);
        }
        const usual = headerChanges(form, edit);
        stored = edit.kaydet(edit.changes?.(usual, form, edit.evrak) ?? usual);
        if (await stored) popup.close();
      });
      return () => html`
        <div class="page">
          ${navbar({ title: ceviriGetir(edit.evrak_baslik) })}
          ${actionBar(html`
            <button type="button" class="button button-large color-red" @click=${() => popup.close()}>
              ${ceviriGetir(words.cancel)}
            </button>
            <button type="button" id="kaydet-btn" class="button button-fill button-large color-green" @click=${save}>
              ${ceviriGetir(texts.changeHeader)}
            </button>
          `)}
          <div class="page-content">
            <div class="form-fields">
              ${form.layout.fields.map((field) => drawField(form, field, popup.redraw))}
            </div>
          </div>
        </div>
      `;
    },
    { className: 'ust-bilgi-duzenle-popup', asksOnLeave: true },
  );
  return stored;
}
