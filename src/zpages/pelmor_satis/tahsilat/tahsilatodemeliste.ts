/*
 * Sets up the shared entries screen for collections: their question, cheque type and checks, with
 * a line that names the customer by code and name.
 */
import { ODEME_CINSI } from '../../../domain/enums';
import { entriesScreen } from '../../../kinds/payments/entriesScreen';
import { collectionFaults } from '../../../templates/payments/entryChecks';
import { texts } from '../../../templates/payments/texts';

export default entriesScreen(
  {
    question: texts.collectionType,
    cek_cinsi: ODEME_CINSI.Çek,
    faults: collectionFaults,
    dovizli: true,
  },
  ({ cari_kodu, cari_adi }) => `${cari_kodu} - ${cari_adi}`,
);
