/*
 * Ties a new barcode to a unit of a stock. The stock comes from a scan, from the list page or from
 * a card; once it is set, its units fill the select and further scans land in the barcode field.
 * Saving checks both, stores the barcode and then either goes back to the card or clears the form
 * for the next product. `glb_barkod_tanit` carries the stock code and the typed barcode between
 * this page and the list.
 */
import { html, nothing } from 'lit-html';
import { collectBarcodes, hearBuiltInScanner, scanWithCamera } from '../../entry/scan/barcodes';
import { ceviriGetir } from '../../languages';
import { emptyPicker, words } from '../../languages/words';
import { followCards } from '../../store/cards/following';
import { stockCodeOf } from '../../store/stock/barcodes';
import { readBarcode } from '../../store/stock/stockSearch';
import { askNewUnit, NEW_UNIT, unitSelect } from '../../templates/stock/addUnit';
import { editedCard, glb_barkod_tanit } from '../../templates/stock/cardPages';
import {
  barkod_stok_ekle,
  type CardUnits,
  cardUnits,
  unitOptions,
} from '../../templates/stock/mapBarcode';
import { texts } from '../../templates/stock/texts';
import { createWarningVibration, dbErrorHandler, showAlert } from '../../ui/dialogs';
import { formFields, pickField, selectField, textField } from '../../ui/fields';
import { formBar, formButton, heading } from '../../ui/formPage';
import { goBack, navigate, type Screen } from '../../ui/screen';

const BARCODE = 'birim_tanit_birim_barkod';

const barkod_tanit: Screen = (page) => {
  // With nothing handed over, the page starts without a stock and with an empty barcode.
  const handed = glb_barkod_tanit.take() ?? {};
  let stock: CardUnits | undefined;
  followCards(() => stock, page.signal);
  let birim_adi = '';
  let barkod = handed.barkod ?? '';

  const write = (text: string) => {
    barkod = text;
    page.redraw();
  };
  // Loads the stock with its units and preselects the first unit, or an empty one if there are
  // none. A unit chosen for an earlier stock is not carried over.
  const stoksec_barkod_tanit = async (stok_kodu: string) => {
    stock = await cardUnits(stok_kodu);
    birim_adi = unitOptions(stock)[0]?.value ?? '';
    page.redraw();
    // The next scan is the new barcode.
    page.el.querySelector<HTMLElement>(`#${BARCODE}`)?.focus();
  };
  // Searches by the `barkod` part that `readBarcode` gets out of the scan, not by the raw text. An
  // unknown barcode leaves the current stock as it is.
  const findStock = async (scanned: string) => {
    const stok_kodu = await stockCodeOf(readBarcode(scanned).barkod);
    if (stok_kodu !== undefined) return stoksec_barkod_tanit(stok_kodu);
    createWarningVibration();
    await showAlert(ceviriGetir(words.stockNotFound));
  };
  // An empty scan result is dropped before `take`. What `take` returns stays in the promise chain,
  // so a failing `findStock` also ends in `dbErrorHandler`.
  const withCamera = (take: (scanned: string) => unknown) =>
    formButton('camera', texts.useCamera, () =>
      scanWithCamera()
        .then((scanned) => scanned && take(scanned))
        .catch(dbErrorHandler),
    );

  const chooseUnit = async (value: string) => {
    if (!stock) return;
    // `NEW_UNIT` is a choice that opens a question, not a unit. If the question gives nothing
    // back, the earlier unit stays.
    birim_adi = value === NEW_UNIT ? ((await askNewUnit(stock)) ?? birim_adi) : value;
    page.redraw();
  };
  // `unitSelect` is shared beyond this page and keeps the function after the page is gone, so an
  // aborted page answers without touching its state.
  unitSelect.choose = (value) => (page.signal.aborted ? Promise.resolve() : chooseUnit(value));

  const { stok_kodu, fromCard } = handed;
  if (stok_kodu) page.onShow(() => stoksec_barkod_tanit(stok_kodu).catch(dbErrorHandler));
  // Decides by the current state what a scan means. On an empty page the first scan finds the
  // product and the second one becomes its new barcode; opened from a card, even the first scan is
  // the new barcode.
  const take = (scanned: string) => {
    // The unit was picked last: the new barcode finds its field all the same, and never follows another.
    if (stock || fromCard) return write(scanned);
    // With the focus in the barcode field, the product's own barcode has landed there.
    write('');
    findStock(scanned).catch(dbErrorHandler);
  };
  collectBarcodes(page.signal, take);
  hearBuiltInScanner(page.signal, take);

  const bar = formBar(page, {
    title: texts.defineBarcode,
    // One scan repeats it.
    asksOnLeave: false,
    async save() {
      if (!stock) return showAlert(ceviriGetir(texts.stockRequired));
      if (!barkod.trim()) return showAlert(ceviriGetir(texts.barcodeRequired));
      const barcode = { barkod: barkod.trim(), stok_kodu: stock.stok_kodu, birim_adi, tip: 0 };
      // If the barcode was not stored, the form stays filled and can be corrected and saved again.
      if (!(await barkod_stok_ekle(barcode, stock.added))) return;
      if (fromCard) {
        editedCard.typed = undefined;
        return goBack();
      }
      // Without a stock the next scan counts as a product again, so several barcodes can be
      // defined in a row. `write` also redraws, which shows the emptied stock field.
      stock = undefined;
      write('');
      await showAlert(ceviriGetir(texts.barcodeDefined));
    },
  });

  const openList = () => {
    // The barcode typed so far travels along, so that a trip to the list does not lose it.
    glb_barkod_tanit.give({ stok_kodu: stock?.stok_kodu, barkod });
    navigate('/zpages/barkod_tanit/barkod_tanit_stok_listesi/');
  };
  return () => html`
    ${bar()}
    <div class="page-content">
      ${fromCard ? nothing : heading(texts.scanTheProduct)}
      ${formFields(
        pickField({
          id: 'birim_tanit_stokkodu',
          label: ceviriGetir(words.stockCode),
          value: stock && `${stock.stok_kodu} - ${stock.stok_adi}`,
          locked: fromCard,
          open: openList,
        }),
        fromCard ? nothing : withCamera(findStock),
        selectField({
          id: 'birim_tanit_birim',
          label: ceviriGetir(texts.pickUnit),
          value: stock ? birim_adi : '',
          options: stock ? unitOptions(stock) : [{ value: '', text: emptyPicker() }],
          write: chooseUnit,
        }),
        textField({
          id: BARCODE,
          label: ceviriGetir(texts.unitBarcode),
          placeholder: ceviriGetir(texts.unitBarcodeHint),
          value: barkod,
          write,
        }),
        withCamera(write),
      )}
    </div>
  `;
};

export default barkod_tanit;
