import type { CollectedSaleDocument } from '../../document/collectedSale';
import { noteChange } from '../../flow/draftBackup';
import { askEntry, choosePaymentKind, codeOf } from '../../templates/payments/addEntry';
import { dbErrorHandler, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { entryRules, meblag_getir, NOTHING_DUE } from '../sales/collectionPopup';
import { pricesOf } from './paymentPrices';

/** After a failure no price switches. */
export const loadPaymentPrices = (draft: CollectedSaleDocument): Promise<void> =>
  covered(() => pricesOf(draft).debug_butun_fiyat_kirilimlarini_getir(), 'Bekleyiniz...').catch(
    dbErrorHandler,
  );

/** Takes an entry at the prices of its payment kind. Without one, the prices go back. */
export async function satis_tahsilat_hareket_ekle(draft: CollectedSaleDocument): Promise<void> {
  if (meblag_getir(draft) === 0) return showAlert(NOTHING_DUE);
  const rules = entryRules(draft);
  const kind = await choosePaymentKind(rules);
  if (!kind) return;
  const cinsi = codeOf(kind, rules);
  const prices = pricesOf(draft);
  prices.debug_stoklari_guncelle(cinsi);
  try {
    // Another amount is due now.
    const entry = await askEntry(kind, entryRules(draft));
    if (entry) draft.islem_listesi.push(entry);
    noteChange(draft);
  } finally {
    prices.kasa_hareket_vazgec(cinsi);
  }
}
