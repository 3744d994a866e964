/*
 * Sets up the shared entries screen for outgoing payments, with FIRMA_CEKI as cheque type and the
 * customer's code alone as line.
 */
import { FIRMA_CEKI } from '../../../domain/payments';
import { entriesScreen } from '../../../kinds/payments/entriesScreen';
import { paymentFaults } from '../../../templates/payments/entryChecks';
import { texts } from '../../../templates/payments/texts';

export default entriesScreen(
  { question: texts.paymentType, cek_cinsi: FIRMA_CEKI, faults: paymentFaults, dovizli: true },
  ({ cari_kodu = '' }) => cari_kodu,
);
