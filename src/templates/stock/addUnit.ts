import { html } from 'lit-html';
import { fromField } from '../../base/numbers';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { unitNames } from '../../store/stock/cards';
import { UNITS } from '../../store/stock/units';
import { showAlert } from '../../ui/dialogs';
import { formFields, numberField, selectField } from '../../ui/fields';
import { heading } from '../../ui/formPage';
import { addingPopup } from './addingPopup';
import type { CardUnits } from './mapBarcode';
import { texts } from './texts';

/** The value of the barcode definition's unit select that asks for a new unit. Only scripts choose it. */
export const NEW_UNIT = '-1';

/** The barcode definition puts here what follows a choice of its unit select. */
export const unitSelect: { choose?(value: string): Promise<void> } = {};

export const barkodTanitBirimSec = async (value = NEW_UNIT): Promise<void> =>
  unitSelect.choose?.(value);

/** Puts a unit into the first empty slot, if there is one; or answers with what is wrong. */
export function birim_tanit_popup_ok(
  stock: CardUnits,
  birim_adi: string,
  typedFactor: string,
): string | undefined {
  const katsayi = Number(fromField(typedFactor));
  if (!birim_adi || !(katsayi > 0)) return 'Alanlar boş geçilemez.';
  const earlier = stock.added.find((it) => it.birim_adi === birim_adi);
  if (earlier) {
    earlier.katsayi = katsayi;
    return undefined;
  }
  if (stock.units.includes(birim_adi)) return 'Birim daha önce stok kartına tanımlanmış';
  const slot = UNITS.find((n) => !stock.units[n - 1]);
  if (!slot) return undefined;
  stock.units[slot - 1] = birim_adi;
  stock.added.push({ slot, birim_adi, katsayi });
  return undefined;
}

/** Asks for one more unit of a stock, and answers with its name once the stock has it. */
export async function askNewUnit(stock: CardUnits): Promise<string | undefined> {
  const names = await unitNames();
  if (!names[0]) {
    await showAlert('Stok Birim tanımı bulunamadı!');
    return undefined;
  }
  let [birim_adi, factor] = [names[0], '0'];
  const isAdded = await addingPopup({
    title: 'Yeni Birim Ekle',
    content: () => html`
      ${heading(stock.stok_adi)}
      ${formFields(
        selectField({
          id: 'yeni_birim_adi',
          label: ceviriGetir(words.unit),
          value: birim_adi,
          options: names.map((value) => ({ value, text: value })),
          write: (value) => {
            birim_adi = value;
          },
        }),
        numberField({
          id: 'yeni_birim_katsayi',
          label: ceviriGetir(texts.factor),
          placeholder: 'Birim Katsayısı',
          decimals: true,
          value: factor,
          write: (value) => {
            factor = value;
          },
        }),
      )}
    `,
    async add() {
      const fault = birim_tanit_popup_ok(stock, birim_adi, factor);
      if (fault) await showAlert(fault);
      return !fault;
    },
  });
  return isAdded && stock.units.includes(birim_adi) ? birim_adi : undefined;
}
