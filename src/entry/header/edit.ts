import { html } from 'lit-html';
import { formatYYYYMMDD, timeOfDay } from '../../base/dates';
import type { Header } from '../../domain/evrak';
import { type UserKey, userNumber } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { emptyPicker, words } from '../../languages/words';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { fieldKinds } from './fields';
import { emptyForm, headerFault, headerRecord, MIDNIGHT, NO_DATE, notesRecord } from './form';
import { texts } from './texts';
import type { HeaderChanges, HeaderCheck, HeaderField, HeaderForm, HeaderLayout } from './types';
import { drawField, showFault } from './view';

/** What a kind's header popup is opened with. */
export interface HeaderEdit {
  evrak_baslik: Text;
  /** The stored header; it is not changed. */
  evrak: Header & Partial<Record<(typeof WAREHOUSES)[number][1], string>>;
  /**
   * In the order of the screen. Series, number and date are locked by the user's rights; customer,
   * address and warehouse are only shown, so there is nothing to check about them.
   */
  fields: readonly HeaderField[];
  labels?: HeaderLayout['labels'];
  checks: readonly HeaderCheck[];
  /** The warehouses that can be changed after all, and what their pickers offer. */
  changeable?: Pick<HeaderLayout, 'fields' | 'pickers'>;
  /** Dates are stored with the time of saving, not with midnight. */
  saatli?: boolean;
  /** Stored for an empty document-number date; 1900-01-01 if not given. */
  bos_belge_tarihi?: string;
  /** What is written into the header, where that is not the usual. */
  changes?(usual: HeaderChanges, form: HeaderForm, stored: Header): Header;
  /** Stores the changes, or says why not and answers with false: then the popup stays. */
  kaydet(changes: Header): Promise<boolean>;
}

const LOCKS: readonly (readonly [HeaderField, UserKey])[] = [
  ['seri_no', 'yetki_seri_degisebilir'],
  ['sira_no', 'yetki_sira_degisebilir'],
  ['evrak_tarihi', 'yetki_tarih_degistirebilir'],
];
/** Each field, and where the header has the name to its code. */
const WAREHOUSES = [
  ['depoid', 'depoadi'],
  ['depoid_kaynak', 'depoadi_kaynak'],
  ['depoid_hedef', 'depoadi_hedef'],
] as const;
const DATES = ['evrak_tarihi', 'belge_tarihi'] as const;

/** A stored header as a form. What it holds stays in it, whatever the lists offer today. */
export async function storedHeader({
  evrak,
  fields,
  labels = {},
  changeable = { fields: [] },
}: HeaderEdit): Promise<HeaderForm> {
  const form = emptyForm({
    fields,
    labels,
    limits: { aciklama: 50 },
    tooLong: 'Krakterden Uzun Olamaz.',
  });
  const { values, options, locked } = form;
  const stored: Partial<Record<HeaderField, unknown>> = evrak;
  for (const field of fields) values[field] = String(stored[field] ?? '');
  for (const field of DATES) values[field] = values[field].split(' ', 1)[0] ?? '';
  values.carisecim = evrak.cari_kodu ?? '';
  values.cariadressecim = String(evrak.cari_adres ?? '');

  for (const field of fields.filter((it) => fieldKinds[it].input === 'select')) {
    const { options: offered = [], locked: isLocked } =
      (await fieldKinds[field].preset?.(form.layout)) ?? {};
    const value = values[field];
    options[field] = offered.some((it) => it.value === value)
      ? offered
      : [...offered, { value, text: value || emptyPicker() }];
    if (isLocked) locked.add(field);
  }
  for (const [field, name] of WAREHOUSES) {
    if (!fields.includes(field)) continue;
    options[field] = [{ value: values[field], text: evrak[name] ?? values[field] }];
    locked.add(field);
  }
  for (const field of changeable.fields) {
    const { options: all = [] } = (await fieldKinds[field].preset?.(changeable)) ?? {};
    // Goods don't pass through the warehouse that they come from.
    const source = field === 'depoid_nakliye' ? String(stored.depoid_kaynak) : undefined;
    const offered = all.filter(({ value }) => value !== source);
    // One that the user may no longer use has to be chosen anew.
    if (!offered.some(({ value }) => value === values[field])) values[field] = '';
    options[field] = values[field] ? offered : [{ value: '', text: emptyPicker() }, ...offered];
    locked.delete(field);
  }

  form.presets = { ...values };
  for (const field of ['carisecim', 'cariadressecim'] as const) locked.add(field);
  for (const [field, right] of LOCKS) if (userNumber(right) !== 1) locked.add(field);
  return form;
}

/** What saving the form changes in the stored header. */
export function headerChanges(
  form: HeaderForm,
  { saatli = false, bos_belge_tarihi = NO_DATE, evrak }: Partial<HeaderEdit> = {},
): HeaderChanges {
  const { aciklama, sorumluluk_merkezi } = notesRecord(form);
  const now = new Date();
  const time = saatli ? timeOfDay(now) : MIDNIGHT;
  /** A day that stays keeps its time, unless it is today. */
  const timed = (day: string, stored = '') =>
    saatli && stored.startsWith(`${day} `) && day !== formatYYYYMMDD(now) ? stored : day + time;
  return {
    ...headerRecord(form),
    // Unlike a start page, the popup keeps the blanks around it.
    belge_no: form.values.belge_no.toUpperCase(),
    aciklama,
    sorumluluk_merkezi,
    evrak_tarihi: timed(form.values.evrak_tarihi, evrak?.evrak_tarihi),
    belge_tarihi: timed(form.values.belge_tarihi || bos_belge_tarihi, evrak?.belge_tarihi),
  };
}

/** Some documents begin without a document number even where it is required: they stay editable. */
export function editFault(form: HeaderForm, { evrak, fields, checks }: HeaderEdit) {
  const list = [...checks];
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
    { className: 'ust-bilgi-duzenle-popup' },
  );
  return stored;
}
