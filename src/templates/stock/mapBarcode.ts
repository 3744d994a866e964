/*
 * Ties a barcode to one unit of a stock card. The card's unit names are loaded first and offered
 * in a popup, whose fields write into one shared form object. On adding, that object becomes the
 * new barcode, which is either stored or refused with an alert. The final message appears only
 * when the popup reports that something was added.
 */
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { whileHeld } from '../../store/cards/following';
import { type AddedUnit, addBarcode, type NewBarcode } from '../../store/stock/barcodes';
import { stockCardOf } from '../../store/stock/cardRecord';
import { unitNamesOf } from '../../store/stock/units';
import { showAlert } from '../../ui/dialogs';
import { formFields, selectField, textField } from '../../ui/fields';
import { addingPopup } from './addingPopup';
import { refusals, texts } from './texts';

/** By their stored number. */
const BARCODE_TYPES = ['EAN 13', 'EAN 8', 'ASCII', 'UPC-A', 'UPC-E', 'CODE-39'];

export interface CardUnits {
  stok_kodu: string;
  stok_adi: string;
  /** Their names by slot; an empty slot has an empty name. */
  units: string[];
  /** Those of them that the stored card does not have yet. */
  added: AddedUnit[];
}

/**
 * Undefined when there is no such card. `added` starts empty because the units read here are all
 * on the stored card.
 */
export async function cardUnits(stok_kodu: string): Promise<CardUnits | undefined> {
  const card = await stockCardOf(stok_kodu);
  if (!card) return undefined;
  return { stok_kodu, stok_adi: card.stok_adi ?? '', units: unitNamesOf(card), added: [] };
}

/**
 * Empty slots are left out, and no stock gives an empty list. The name is also the value, so a
 * barcode refers to its unit by name, not by slot.
 */
export const unitOptions = (stock: CardUnits | undefined) =>
  stock?.units.filter(Boolean).map((value) => ({ value, text: value })) ?? [];

/** True when the barcode is stored; else it has said why not. */
export async function barkod_stok_ekle(
  barcode: NewBarcode,
  units?: readonly AddedUnit[],
): Promise<boolean> {
  // No refusal means the barcode was stored. A refusal is a key of `refusals`, and the alert is
  // awaited before false is returned.
  const refusal = await addBarcode(barcode, units);
  if (refusal) await showAlert(ceviriGetir(refusals[refusal]));
  return !refusal;
}

/** Asks which unit of a stock a barcode stands for, and stores it. */
export async function mapBarcode(stok_kodu: string, barkod: string): Promise<void> {
  const stock = await cardUnits(stok_kodu);
  const units = unitOptions(stock);
  // A missing card and a card without any named unit end the same way. Past this line the first
  // option exists and can be preselected.
  if (!stock || !units[0]) return showAlert('Stok birimleri getirirken bir hata oluştu!');
  // The values are text because the fields work with text; '0' is the first of BARCODE_TYPES and
  // is made a number on adding.
  const form = {
    bar_barkod: barkod,
    bar_tipi: '0',
    bar_birim_pntr: units[0].value,
    bar_stok_kodu: stok_kodu,
  };
  const field = (id: keyof typeof form, label: string) => ({
    id,
    label,
    value: form[id],
    write: (value: string) => {
      form[id] = value;
    },
  });

  const adding = () =>
    addingPopup({
      title: ceviriGetir(texts.mapBarcode),
      subtitle: stock.stok_adi,
      // A function, so that each call reads the current values from the form.
      content: () =>
        formFields(
          textField(field('bar_barkod', ceviriGetir(words.barcode))),
          selectField({
            ...field('bar_tipi', ceviriGetir(texts.type)),
            options: BARCODE_TYPES.map((text, value) => ({ value, text })),
          }),
          selectField({ ...field('bar_birim_pntr', ceviriGetir(words.unit)), options: units }),
          textField({ ...field('bar_stok_kodu', ceviriGetir(texts.stock)), locked: true }),
        ),
      async add() {
        const typed = form.bar_barkod.trim();
        // The alert's promise is turned into false, so an empty barcode counts as not added.
        if (!typed) return showAlert(ceviriGetir(texts.barcodeNumberRequired)).then(() => false);
        const tip = Number(form.bar_tipi);
        const { bar_stok_kodu, bar_birim_pntr: birim_adi } = form;
        return barkod_stok_ekle({ barkod: typed, stok_kodu: bar_stok_kodu, birim_adi, tip });
      },
    });
  const isAdded = await whileHeld(form, adding);
  if (isAdded) await showAlert(ceviriGetir(texts.barcodeMapped));
}
