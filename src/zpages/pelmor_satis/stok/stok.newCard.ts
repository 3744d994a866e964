/*
 * Builds the page on which a new stock card is typed, and leaves the choice of fields, the storing
 * and the follow-up to its caller. The choices load in the background; until they arrive the bar
 * is drawn without fields. From then on one form object is shared by the fields and the save.
 */
import { html, nothing } from 'lit-html';
import { ceviriGetir, type Text } from '../../../languages';
import { cardChoices, cardFields, newCardForm } from '../../../templates/stock/cardFields';
import type { CardForm } from '../../../templates/stock/cardRecords';
import { texts } from '../../../templates/stock/texts';
import { dbErrorHandler, showAlert } from '../../../ui/dialogs';
import { formFields } from '../../../ui/fields';
import { formBar, heading } from '../../../ui/formPage';
import type { Draw, Page } from '../../../ui/screen';

interface NewCardPage {
  fields(fields: ReturnType<typeof cardFields>): unknown[];
  /** Answers with what is wrong; else the card is stored. */
  save(form: CardForm): Promise<Text | undefined>;
  saved(form: CardForm): Promise<void>;
  asksOnLeave?: boolean;
}

/** What the full and the quick form have in common. */
export function newCardPage(page: Page, { fields, save, saved, asksOnLeave }: NewCardPage): Draw {
  let shown: { form: CardForm; parts: ReturnType<typeof cardFields> } | undefined;
  cardChoices().then((choices) => {
    const form = newCardForm(choices);
    shown = { form, parts: cardFields(form, choices, page.redraw) };
    page.redraw();
  }, dbErrorHandler);

  const bar = formBar(page, {
    title: texts.newCard,
    asksOnLeave,
    async save() {
      // The bar is there before the choices have loaded, when there is no form to store yet.
      if (!shown) return;
      const fault = await save(shown.form);
      // A fault is shown and the typed form stays as it is; saved runs only after a save without
      // one.
      await (fault ? showAlert(ceviriGetir(fault)) : saved(shown.form));
    },
  });
  return () => html`
    ${bar()}
    <div class="page-content stock-form">
      ${heading(texts.cardData)} ${shown ? formFields(fields(shown.parts)) : nothing}
    </div>
  `;
}
