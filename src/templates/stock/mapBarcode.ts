import { html } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { addBarcode, type NewBarcode } from '../../store/stock/barcodes';
import { SLOTS, stockCardOf } from '../../store/stock/cards';
import { actionBar } from '../../ui/actionBar';
import { dbErrorHandler, showAlert } from '../../ui/dialogs';
import { formFields, selectField, textField } from '../../ui/fields';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { refusals, texts } from './texts';

/** By their stored number. */
const BARCODE_TYPES = ['EAN 13', 'EAN 8', 'ASCII', 'UPC-A', 'UPC-E', 'CODE-39'];

/** A card's name and the names of its units; undefined when there is no such card. */
export async function cardUnits(stok_kodu: string) {
  const card = await stockCardOf(stok_kodu);
  if (!card) return undefined;
  const units = SLOTS.map((n) => card[`birim${n}_adi`] ?? '').filter(Boolean);
  return { stok_kodu, stok_adi: card.stok_adi ?? '', units };
}

/** True when the barcode is stored; else it has said why not. */
export async function barkod_stok_ekle(barcode: NewBarcode): Promise<boolean> {
  const refusal = await addBarcode(barcode);
  if (refusal) await showAlert(ceviriGetir(refusals[refusal]));
  return !refusal;
}

/** Asks which unit of a stock a barcode stands for, and stores it. */
export async function mapBarcode(stok_kodu: string, barkod: string): Promise<void> {
  const { units = [], stok_adi = '' } = (await cardUnits(stok_kodu)) ?? {};
  if (!units[0]) return showAlert('Stok birimleri getirirken bir hata oluştu!');
  const form = {
    bar_barkod: barkod,
    bar_tipi: '0',
    bar_birim_pntr: units[0],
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

  const isAdded = await openPopup<true>((popup) => {
    const add = oneAtATime(async () => {
      const typed = form.bar_barkod.trim();
      if (!typed) return showAlert(ceviriGetir(texts.barcodeNumberRequired));
      const tip = Number(form.bar_tipi);
      const barcode = { barkod: typed, stok_kodu, birim_adi: form.bar_birim_pntr, tip };
      if (await barkod_stok_ekle(barcode).catch(dbErrorHandler)) popup.close(true);
    });
    return () => html`
      <div class="page">
        ${navbar({ title: ceviriGetir(texts.mapBarcode), subtitle: stok_adi })}
        ${actionBar(html`
          <button type="button" class="button button-large" @click=${() => popup.close()}>
            ${ceviriGetir(words.cancel)}
          </button>
          <button type="button" class="button button-fill button-large" @click=${add}>
            ${ceviriGetir(texts.add)}
          </button>
        `)}
        <div class="page-content">
          ${formFields(
            textField(field('bar_barkod', ceviriGetir(texts.barcode))),
            selectField({
              ...field('bar_tipi', ceviriGetir(texts.type)),
              options: BARCODE_TYPES.map((text, value) => ({ value, text })),
            }),
            selectField({
              ...field('bar_birim_pntr', ceviriGetir(texts.unit)),
              options: units.map((value) => ({ value, text: value })),
            }),
            textField({ ...field('bar_stok_kodu', ceviriGetir(texts.stock)), locked: true }),
          )}
        </div>
      </div>
    `;
  });
  if (isAdded) await showAlert(ceviriGetir(texts.barcodeMapped));
}
