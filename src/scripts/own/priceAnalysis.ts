/*
 * Opens the price analysis for a stock and hands the picked price and currency to the add popup in
 * view.
 */
import type { Numeral } from '../../base/numbers';
import { userNumber } from '../../domain/user';
import { lastChosen } from '../../entry/header/form';
import { addPopupInView } from '../../entry/line/addPopup';
import { analyse } from '../../entry/line/priceAnalysis';
import { showAlert } from '../../ui/dialogs';

/** The older dialog: it is about the customer chosen last, and prices the line being added. */
export async function f9MaliyetRaporGoster(stok_kodu: string, depo_id: Numeral): Promise<void> {
  const picked = await analyse({
    stok_kodu,
    cari_kodu: lastChosen?.cari_kodu,
    depo_id,
    mayPick: userNumber('yetki_fiyat_degistirme') === 1,
    titles: ['F. Analiz', 'Fiyat Analiz'],
  });
  // Closing without a pick ends quietly; the alert is for a pick that no popup can take.
  if (!picked) return;
  // Looked up only after the dialog, because the popup in view may have changed meanwhile.
  const takePrice = addPopupInView()?.takePrice;
  if (takePrice) takePrice(picked.fiyat, picked.doviz);
  else await showAlert('Bir hata oluştu!');
}
