import { setlocalstorage } from '../../base/storage';
import { ASKIDA_FATURA, askida_fatura_getir } from '../../domain/suspendedInvoice';
import { aboveLimit, riskOf } from '../../store/customers/lookups';
import { storing } from '../../store/documents/documents';

/** After new risk limits, lowers or clears the amount to collect on the suspended invoice. */
export const lowerSuspendedInvoice = (): Promise<void> =>
  // Documents that are stored meanwhile change it too.
  storing.add(async () => {
    const fatura = askida_fatura_getir();
    const customer = fatura && (await riskOf(fatura.cari_kodu));
    if (!customer) return;
    const above = aboveLimit(customer, fatura.irsaliye_meblag ?? 0);
    if (above <= 0) setlocalstorage(ASKIDA_FATURA, '');
    else if (above < fatura.acikta_kalan_meblag) {
      setlocalstorage(ASKIDA_FATURA, JSON.stringify({ ...fatura, acikta_kalan_meblag: above }));
    }
  });
