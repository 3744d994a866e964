import { setlocalstorage } from '../../base/storage';
import { ASKIDA_FATURA, askida_fatura_getir } from '../../domain/suspendedInvoice';
import { remainingLimit } from '../../store/customers/lookups';
import { db } from '../../store/databases';

/** After new risk limits, lowers or clears the amount to collect on the suspended invoice. */
export async function lowerSuspendedInvoice(): Promise<void> {
  const fatura = askida_fatura_getir();
  if (!fatura) return;
  const customer = await db.row<{ bakiye: number; risklimiti: number }>(
    'SELECT bakiye, risklimiti FROM CARI_HESAPLAR WHERE cari_kodu = ?',
    [fatura.cari_kodu],
  );
  if (!customer) return;
  const above = -remainingLimit(customer);
  if (above <= 0) setlocalstorage(ASKIDA_FATURA, '');
  else if (above < fatura.acikta_kalan_meblag) {
    setlocalstorage(ASKIDA_FATURA, JSON.stringify({ ...fatura, acikta_kalan_meblag: above }));
  }
}
