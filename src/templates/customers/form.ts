/*
 * Supplies the fields and the saving bar that the forms for customer cards and addresses share. A
 * page names the fields it wants and passes the object that they read and write, so its typed
 * values are up to date at any moment without being collected first. When the check mark is
 * pressed, the bar runs the page's own `save` and either shows the fault it answers with or
 * confirms and leaves.
 */
import type { TemplateResult } from 'lit-html';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import type { Address } from '../../store/customers/addresses';
import type { Card } from '../../store/customers/cards';
import { showAlert } from '../../ui/dialogs';
import { noteField, numberField, phoneField, textField } from '../../ui/fields';
import { formBar } from '../../ui/formPage';
import type { Page } from '../../ui/screen';
import type { Fault } from './rules';
import { texts } from './texts';
import './form.less';

/* What the pages of a customer's card and addresses have in common. */

type FieldName = keyof Card | keyof Address;

interface FieldKind {
  draw: typeof textField;
  label: Text;
  placeholder?: Text;
  maxLength?: number;
}

/**
 * The `Record` type demands an entry for every member of a card or an address, so a new member
 * does not compile until its field is described here.
 */
const FIELDS: Readonly<Record<FieldName, FieldKind>> = {
  cari_kodu: { draw: textField, label: texts.code },
  cari_adi: { draw: textField, label: words.customerName },
  vergi_dairesi: {
    draw: textField,
    label: texts.taxOfficeShort,
    placeholder: texts.taxOffice,
    maxLength: 20,
  },
  vergi_numarasi: {
    draw: numberField,
    label: texts.taxNumberShort,
    placeholder: texts.taxNumber,
    maxLength: 11,
  },
  eposta: { draw: textField, label: 'E-Posta' },
  adres: { draw: noteField, label: texts.address },
  tel: { draw: phoneField, label: texts.phoneShort, placeholder: texts.phone, maxLength: 15 },
  fax: { draw: phoneField, label: 'Fax', maxLength: 15 },
  konumx: { draw: phoneField, label: texts.latitude },
  konumy: { draw: phoneField, label: texts.longitude },
};

/** The named fields, which write into `values`. */
export const fieldsOf = <Name extends FieldName>(
  values: Record<Name, string>,
  names: readonly Name[],
  isLocked: (name: Name) => boolean = () => false,
): TemplateResult[] =>
  names.map((id) => {
    // A missing placeholder becomes an empty text, while a missing `maxLength` is passed on as
    // `undefined`.
    const { draw, label, placeholder = '', maxLength } = FIELDS[id];
    return draw({
      id,
      label: ceviriGetir(label),
      placeholder: ceviriGetir(placeholder),
      maxLength,
      capitals: id !== 'eposta',
      locked: isLocked(id),
      value: values[id],
      // Writes straight into the caller's object. A page that needs the first values for
      // comparison has to pass a copy.
      write: (value) => {
        values[id] = value;
      },
    });
  });

export async function showFault({ el }: Pick<Page, 'el'>, { text, field }: Fault): Promise<void> {
  await showAlert(ceviriGetir(text));
  // The field is found by its name, which `fieldsOf` gave it as its id. The focus moves after the
  // alert is closed; a fault of the whole form names no field and leaves it where it was.
  if (field) el.querySelector<HTMLElement>(`#${field}`)?.focus();
}

interface Saving {
  title: Text;
  /** Answers with what is wrong; else it has stored the form. */
  save(): Promise<Fault | undefined>;
  /** Said once it is stored. */
  saved: Text;
  /**
   * Called only after the form was stored and the user has read the confirmation.
   */
  leave(): void;
  /** The back key offers to save. */
  asksOnLeave?: boolean;
}

/** Returns what draws the title bar of a form, whose check mark saves it. */
export const savingBar = (page: Page, { save, saved, leave, ...bar }: Saving) =>
  formBar(page, {
    ...bar,
    async save() {
      // This is the `save` taken from the parameters, not the method around it, so it does not
      // call itself.
      const fault = await save();
      // A fault ends the saving here: the page stays open with what was typed.
      if (fault) return showFault(page, fault);
      await showAlert(ceviriGetir(saved));
      leave();
    },
  });
