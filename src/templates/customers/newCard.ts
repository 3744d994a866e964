/*
 * Draws the page for a new customer card and saves what is typed there. Opening the page makes an
 * empty form and keeps it, with its page, in a module variable; the fields, the saving bar and the
 * tax number lookup all work on that one object. A lookup started by a script therefore needs a
 * page that was opened before and is not yet aborted.
 */
import { html } from 'lit-html';
import { formFields } from '../../ui/fields';
import { heading } from '../../ui/formPage';
import { navigate, type Page, type Screen } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import {
  CARD_PAGES,
  db_cari_ekle,
  emptyCardForm,
  lookUpTaxNumber,
  type NewCardForm,
} from './cardForm';
import { fieldsOf, savingBar, showFault } from './form';
import { codeIsTaxNumber, needsContact } from './rules';
import { texts } from './texts';

let open: { page: Page; form: NewCardForm } | undefined;

export const newCardScreen: Screen = (page) => {
  const form = emptyCardForm();
  open = { page, form };
  const bar = savingBar(page, {
    title: texts.newCustomer,
    save: () => db_cari_ekle(form),
    saved: texts.customerAdded,
    leave: () => navigate(`${CARD_PAGES}cari_duzenle/`, { replace: true }),
    asksOnLeave: true,
  });
  const names = [
    ...(codeIsTaxNumber() ? [] : (['cari_kodu'] as const)),
    ...(['cari_adi', 'vergi_dairesi', 'vergi_numarasi', 'eposta'] as const),
    ...(needsContact() ? (['adres', 'tel'] as const) : []),
  ];
  // Read again at each drawing, so the redraw after a lookup is what locks the fields.
  const isLocked = (name: string) => form.isLookedUp && name !== 'eposta' && name !== 'tel';
  return () => html`
    ${bar()}
    <div class="page-content">
      ${heading(texts.customerData)} ${formFields(fieldsOf(form, names, isLocked))}
    </div>
  `;
};

/** Looks up the tax number typed on the new-customer page. The page has no control for it: scripts call it. */
export async function vknSorgula(): Promise<void> {
  // The variable outlives the page, so the signal has to tell whether its form is still in use.
  if (!open || open.page.signal.aborted) return;
  const { page, form } = open;
  const fault = await covered(() => lookUpTaxNumber(form), 'Cari Bilgileri Aranıyor...').catch(
    console.error,
  );
  page.redraw();
  if (fault) await showFault(page, fault);
}
