/*
 * Asks for container quantities in a dialog and repeats the question until each answer is numeric
 * or the user cancels.
 */
import { isNumeric } from '../../base/numbers';
import type { SaleRules } from '../../document/sale';
import { quantityDecimals } from '../../domain/quantity';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { askValues } from '../../ui/askValues';
import { showAlert } from '../../ui/dialogs';

/** Asks how many containers of each kind come along with an item. */
export const howManyDeposits: SaleRules['howManyDeposits'] = async (item, depozitolar) => {
  let typed = depozitolar.map(() => '0');
  for (;;) {
    const answer = await askValues({
      title: 'Depozito Ekle',
      text: item,
      fields: depozitolar.map(({ stok_adi }, n) => ({
        label: stok_adi ?? '',
        value: typed[n] ?? '0',
        number: true,
        decimals: quantityDecimals(),
      })),
    });
    // Cancelling gives undefined, which differs from a list of zeros. Typed '2' and '0' become [2,
    // 0], in the order of depozitolar.
    if (!answer || answer.every(isNumeric)) return answer?.map(Number);
    // Kept as text so that the next round shows what was typed, the faulty value included.
    typed = answer;
    await showAlert(ceviriGetir(words.quantityNotNumeric));
  }
};
