/*
 * Takes a scanned or chosen stock to a counted line, either at once or through a popup. The quick
 * way passes the scanned values straight to stokeklepopup_deposayim_ok. Otherwise prices,
 * warehouse stock and barcodes are loaded first, the fields write into one shared values object,
 * and the popup's add checks the quantity before it calls the same function.
 */
import { html, nothing } from 'lit-html';
import { fixed, isNumeric, short, toField } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { quantityDecimals, readQuantity } from '../../domain/quantity';
import { userNumber } from '../../domain/user';
import { openAddPopup, whenUncovered } from '../../entry/line/addPopup';
import { type EntryStock, okunanBirim } from '../../entry/line/lineEntry';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { type ListPriceRow, stok_liste_fiyatlari } from '../../store/stock/documentLookups';
import { stokBarkodlariGetir, stokDepodakiMiktarGetir } from '../../store/stock/stockFigures';
import { birimlerGetir } from '../../store/stock/units';
import { showAlert } from '../../ui/dialogs';
import { formFields, numberField, selectField, textField } from '../../ui/fields';
import { stokeklepopup_deposayim_ok } from './countedLines';
import { texts } from './texts';

/**
 * The flags are compared as text, so true and 'true' count alike, as do 0 and '0'. A null price
 * with sira_no 2, without VAT, for depo_kodu 0 begins '–; 2.' and ends 'KDV Hariç,G.Depo'.
 */
function priceText({ fiyat, sembol, sira_no, kdv_dahil, depo_kodu }: ListPriceRow): string {
  const amount =
    fiyat === null ? '–' : `${short(fiyat, userNumber('ondalik_basamak_fiyat'))} ${sembol}`;
  const vat = String(kdv_dahil) === 'true' ? 'KDV Dahil' : 'KDV Hariç';
  const shared = String(depo_kodu) === '0' ? ',G.Depo' : '';
  return `${amount}; ${sira_no}. ${ceviriGetir(words.price)}, ${vat}${shared}`;
}

export const inStockText = (miktar: number): string =>
  miktar === 0 ? '0' : fixed(miktar, userNumber('ondalik_basamak_miktar'));

/** Asks for quantity, unit and barcode of a counted stock; `isQuick` takes them as they were scanned. */
export async function stokeklepopup_deposayim(
  scanned: EntryStock,
  document: BaseDocument,
  isQuick = false,
): Promise<void> {
  // The name is filled in before the units are read, so the unit list and the fallback unit below
  // both see 'ADET' when the stock has none.
  const stok = { ...scanned, birim1_adi: scanned.birim1_adi || 'ADET' };
  // Only a missing quantity becomes 1. A 0 stays 0 and so can't take the quick way.
  const miktar = Number(stok.miktar ?? 1);
  const units = birimlerGetir(stok).map(({ adi }) => adi);
  const scannedUnit = okunanBirim(stok);
  const birim = scannedUnit.birim?.adi ?? stok.birim1_adi;
  // Quick mode still opens the popup when the quantity is not above 0 or the scanned unit is open.
  if (isQuick && miktar > 0 && !scannedUnit.isOpen) {
    // Without a scanned barcode this passes '', while the popup would suggest the stock's first
    // one. Lines merge by barcode, so the two can end up as separate lines.
    return stokeklepopup_deposayim_ok(document, stok, {
      miktar,
      birim,
      barkod: stok.bar_kodu ?? '',
    });
  }

  const [stok_kodu, depoid] = [stok.stok_kodu ?? '', document.evrak.depoid ?? ''];
  const [prices, depo, rows] = await Promise.all([
    stok_liste_fiyatlari(stok_kodu, depoid),
    stokDepodakiMiktarGetir(stok_kodu, depoid),
    stokBarkodlariGetir(stok_kodu),
  ]);
  const barcodes = rows.map(({ bar_kodu }) => bar_kodu ?? '');
  // With two decimals 2 becomes '2.00' and is used, while 1.234 becomes '1.23', no longer equals
  // the quantity and is kept as it was.
  const padded = fixed(miktar, userNumber('ondalik_basamak_fiyat'));
  // Holds the starting values and then whatever is typed or chosen; add reads it when it runs.
  const values = {
    // A weight keeps its grams, however few decimals prices have.
    miktar: toField(Number(padded) === miktar ? padded : miktar),
    birim,
    barkod: stok.bar_kodu ?? barcodes[0] ?? '',
  };
  const field = (id: keyof typeof values, label: string) => ({
    id: `sayim_${id}`,
    label,
    value: values[id],
    write: (value: string) => {
      values[id] = value;
    },
  });
  const select = (id: keyof typeof values, label: string, list: readonly string[]) =>
    selectField({ ...field(id, label), options: list.map((value) => ({ value, text: value })) });

  // False means that nothing was added. Both 0 and -3 are numeric and get the message that a
  // quantity is required; text that is no number gets the other message.
  const add = async () => {
    const typed = readQuantity(values.miktar, miktar);
    if (!isNumeric(typed) || Number(typed) <= 0) {
      await showAlert(
        ceviriGetir(isNumeric(typed) ? words.quantityRequired : words.quantityNotNumeric),
      );
      return false;
    }
    // The typed number must come after the spread, because values.miktar is text and the count
    // multiplies it by the unit's factor.
    await stokeklepopup_deposayim_ok(document, stok, { ...values, miktar: Number(typed) });
    return true;
  };
  const { fiyat_gosterilsin, depodaki_miktar_gosterilsin } = document.options;
  const notes = [
    ...(fiyat_gosterilsin
      ? prices.length > 0
        ? prices.map(priceText)
        : ['Fiyat Bulunamadı']
      : []),
    ...(depodaki_miktar_gosterilsin
      ? [`${ceviriGetir(texts.inStock)} : ${inStockText(depo.miktar)}`]
      : []),
  ];

  // Awaited after the loading, directly before opening, since the screen may change while the
  // figures are read.
  await whenUncovered();
  await openAddPopup((popup) => {
    // The optional call matters: the quantity field is missing when yetki_sadece_barkodla_stok is
    // not 0.
    popup.onShow(() =>
      popup.el.querySelector('#sayim_miktar')?.toggleAttribute('data-first', true),
    );
    return {
      stok,
      add,
      // A stock without stored barcodes gets a locked text field instead of a choice, so no
      // barcode can be typed in here.
      fields: () =>
        formFields(
          userNumber('yetki_sadece_barkodla_stok') === 0
            ? numberField({
                ...field('miktar', ceviriGetir(words.quantity)),
                decimals: quantityDecimals(miktar),
              })
            : nothing,
          select('birim', ceviriGetir(words.unit), units),
          barcodes.length > 0
            ? select('barkod', ceviriGetir(words.barcode), barcodes)
            : textField({
                ...field('barkod', ceviriGetir(words.barcode)),
                placeholder: 'BARKOD TANIMSIZ',
                locked: true,
              }),
          html`<div>${notes.map((note) => html`<div>${note}</div>`)}</div>`,
        ),
    };
  });
}
