/*
 * Edits a stored stock card and lists its barcodes. Each time the page is shown, load reads the
 * card, its barcodes and the choices again, while the user's changes live in editedCard, outside
 * the page. Saving hands over both the typed version and the one the user started from, and leaves
 * the page only if no fault comes back.
 */
import { html, nothing } from 'lit-html';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import { mayRecode } from '../../../store/cards/following';
import { barcodesOf, type CardBarcode, withdrawBarcode } from '../../../store/stock/barcodes';
import { cardChoices, cardFields } from '../../../templates/stock/cardFields';
import { editedCard, glb_barkod_tanit } from '../../../templates/stock/cardPages';
import { db_stok_bilgileri_getir, db_stok_duzenle } from '../../../templates/stock/cardRecords';
import { texts } from '../../../templates/stock/texts';
import { askConfirm, dbErrorHandler, showAlert } from '../../../ui/dialogs';
import { formFields } from '../../../ui/fields';
import { formBar, formButton, heading } from '../../../ui/formPage';
import { oneAtATime } from '../../../ui/guard';
import { goBack, navigate, type Screen } from '../../../ui/screen';
import './stok_duzenle.less';

const stok_duzenle: Screen = (page) => {
  const card = editedCard;
  let barcodes: CardBarcode[] = [];
  let fields: (() => unknown) | undefined;

  const load = async () => {
    const { stok_kodu } = card;
    // These reads don't depend on each other, so they run together.
    const [stored, hasOpenCode, choices] = await Promise.all([
      db_stok_bilgileri_getir(stok_kodu),
      mayRecode('items', stok_kodu),
      cardChoices(),
    ]);
    // No card is stored under this code, so there is nothing to edit.
    if (!stored) return navigate('/workgroup/', { root: true });
    barcodes = await barcodesOf(stok_kodu);
    // Only when nothing has been typed yet. Coming back from the barcode page loads again, and
    // changes that aren't saved must survive that.
    if (!card.typed) {
      card.shown = stored;
      // A copy, because the form works on typed; with one object for both, the save would find no
      // difference from shown.
      card.typed = { ...stored };
    }
    const { full } = cardFields(card.typed, choices, page.redraw);
    fields = () => full(stored, hasOpenCode);
    page.redraw();
  };
  page.onShow(() => load().catch(dbErrorHandler));

  const bar = formBar(page, {
    title: texts.editCard,
    async save() {
      if (!card.typed || !card.shown) return;
      const fault = await db_stok_duzenle(card.typed, card.shown);
      await showAlert(ceviriGetir(fault ?? texts.updated));
      // After a fault the page stays open with everything that was typed.
      if (!fault) goBack();
    },
  });

  const yenibarkod = () => {
    glb_barkod_tanit.give({ stok_kodu: card.stok_kodu, fromCard: true });
    navigate('/zpages/barkod_tanit/barkod_tanit/');
  };
  const withdraw = oneAtATime(async (barkod: string) => {
    if (!(await askConfirm(ceviriGetir(words.askDelete), barkod))) return;
    await withdrawBarcode(card.stok_kodu, barkod);
    // Reads the barcodes again so that the row disappears; load leaves the typed changes alone.
    await load();
  });
  // Only a refused barcode gets a button to remove it; the others are just listed.
  const barcodeRow = ({ bar_kodu, isRefused }: CardBarcode) =>
    isRefused
      ? html`<li>
          <span>${bar_kodu}<small class="bad">${ceviriGetir(texts.barcodeRefused)}</small></span>
          <button type="button" class="button button-outline red" @click=${() => withdraw(bar_kodu)}>
            ${ceviriGetir(words.remove)}
          </button>
        </li>`
      : html`<li>${bar_kodu}</li>`;

  return () => html`
    ${bar()}
    <div class="page-content stock-form">
      ${
        fields
          ? html`
              ${heading(texts.barcodeData)}
              <ul id="barkodlistesi" class="card-barcodes">${barcodes.map(barcodeRow)}</ul>
              ${formFields(formButton('plus', texts.newBarcode, yenibarkod))}
              ${heading(texts.cardData)} ${formFields(fields())}
            `
          : nothing
      }
    </div>
  `;
};

export default stok_duzenle;
