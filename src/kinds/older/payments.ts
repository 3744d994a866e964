import type { CollectedSaleDocument } from '../../document/collectedSale';
import { userNumber } from '../../domain/user';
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

/** Why lines and payments don't go together; empty when they do. */
export function paymentsFault(draft: CollectedSaleDocument | undefined): string {
  if (!draft?.stok_listesi.length) return 'Stok eklemeden evrak kaydedilemez!';
  if (draft.islem_listesi.length === 0) return 'Tahsilat satırı eklemeden evrak kaydedilemez!';
  if (userNumber('yetki_tsat_tahsilat_serbest') !== 0) return '';
  if (meblag_getir(draft) > 0)
    return 'Lütfen tahsil edilmesi gereken tutarın tamamını tahsil ediniz!';
  return draft.unpaid === 0
    ? ''
    : 'Fatura toplamı ile Tahsilat toplamları arasında bir uyumsuzluk bulunduğu için işleme devam edilemiyor!';
}
