import { setlocalstorage } from '../../base/storage';
import { ASKIDA_FATURA, askida_fatura_getir } from '../../domain/suspendedInvoice';
import { aboveLimit, riskOf } from '../../store/customers/lookups';
import { db } from '../../store/databases';
import { storing } from '../../store/documents/documents';

/** After new risk limits, lowers or clears the amount to collect on the suspended invoice. */
export const lowerSuspendedInvoice = (): Promise<void> =>
  // Documents that are stored meanwhile change it too.
  storing.add(async () => {
    const fatura = askida_fatura_getir();
    if (!fatura) return;
    const customer = await riskOf(fatura.cari_kodu);
    if (!customer && !(await db.row('SELECT 1 FROM CARI_HESAPLAR'))) return;
    // Once the company has taken him off this device nobody here can collect it, and all sales would wait for ever.
    const above = customer ? aboveLimit(customer, fatura.irsaliye_meblag ?? 0) : 0;
    if (above <= 0) setlocalstorage(ASKIDA_FATURA, '');
    else if (above < fatura.acikta_kalan_meblag) {
      setlocalstorage(ASKIDA_FATURA, JSON.stringify({ ...fatura, acikta_kalan_meblag: above }));
    }
  });
