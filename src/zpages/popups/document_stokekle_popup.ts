/*
 * Lists the stocks that have weight information and asks for a quantity and a unit of the one
 * picked. The add popup keeps both in local variables until add checks them and publishes the
 * choice on onStockSelectedEvent.
 */
import { html } from 'lit-html';
import { isNumeric } from '../../base/numbers';
import { onStockSelectedEvent } from '../../domain/events';
import { readQuantity } from '../../domain/quantity';
import { openAddPopup } from '../../entry/line/addPopup';
import { quantityField, unitButtons } from '../../entry/line/quantityFields';
import { stockPicker } from '../../entry/search/searchPage';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import type { StockListRow } from '../../store/stock/stockSearch';
import { UNITS } from '../../store/stock/units';
import { showAlert } from '../../ui/dialogs';
import { goBack, type Screen } from '../../ui/screen';

/** Units that have a weight of their own; the others can't be deducted from what was weighed. */
const weighedUnits = (stok: StockListRow) =>
  UNITS.map((n) => ({
    birim: stok[`birim${n}_adi`] ?? '',
    katsayi: Number(stok[`birim${n}_katsayi`]),
    agirlik: Number(stok[`birim${n}_agirlik`]),
  })).filter(({ birim, agirlik }) => birim !== '' && agirlik > 0);

/** Asks for a quantity and a unit of the stock; what was chosen goes to whoever opened the list. */
function eklePopup(stok: StockListRow): Promise<void> {
  // A unit of 0.5 stays in; one of 0 drops out, and so does one without a number, because NaN > 0
  // is false.
  const birimler = weighedUnits(stok);
  // Undefined if no unit has a weight; add then refuses.
  let secilen = birimler[0];
  // Kept as the text that was typed and read as a number only in add.
  let miktar = '1';
  return openAddPopup((popup) => ({
    stok,
    add() {
      const typed = readQuantity(miktar);
      if (!isNumeric(typed)) {
        void showAlert(ceviriGetir(words.quantityNotNumeric));
        return false;
      }
      // A missing unit gets the same message as a quantity of zero or less.
      if (Number(typed) <= 0 || !secilen) {
        void showAlert(ceviriGetir(words.quantityRequired));
        return false;
      }
      goBack();
      // The stock is copied, so a receiver can set its fields without changing the row of the
      // list. The unit is spread beside it, as in { miktar: 2, stok, birim, katsayi: 12, agirlik:
      // 0.5 }.
      const data = { miktar: Number(typed), stok: { ...stok }, ...secilen };
      onStockSelectedEvent.publish({ data });
      return true;
    },
    // A unit is found again by its name, so of two with the same name the first one counts.
    fields: () => html`
      <div class="line-fields">
        ${quantityField({
          miktar,
          write: (text) => {
            miktar = text;
            popup.redraw();
          },
        })}
        ${unitButtons(
          birimler.map(({ birim }) => birim),
          secilen?.birim,
          (adi) => {
            secilen = birimler.find(({ birim }) => birim === adi);
            popup.redraw();
          },
        )}
      </div>
    `,
  }));
}

/** Lets the user choose a stock with a weight for another screen. */
const screen: Screen = (page) => {
  const draw = stockPicker(page, {
    target: '1',
    filter: { agirlik_bilgisi_icerenler_gelsin: true },
    pick: eklePopup,
    empty: 'Stok Bulunamadı!',
  });
  return () => html`<div class="page">${draw()}</div>`;
};

export default screen;
