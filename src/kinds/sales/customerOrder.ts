import { documentKinds, MODUL_TIP } from '../../domain/storedKinds';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import type { Kind } from '../flow/kind';
import { depoCari, siparisIcerigi, tarih } from '../flow/listLines';
import { quotation } from './quotation';
import { texts } from './texts';

/** A quotation that the customer has agreed to, as far as its header goes. */
export const customerOrder: Kind = {
  ...quotation,
  document: documentKinds[MODUL_TIP.FIRMA_SIPARIS],
  title: texts.customerOrder,
  header: { ...quotation.header, seri_anahtari: 'seri_siparis' },
  headerEdit: { ...quotation.headerEdit, evrak_baslik: texts.customerOrderHeader },
  lines: {
    unsent: [tarih, depoCari, siparisIcerigi],
    sent: [tarih, depoCari],
  },
  ozet: { normal: VERI_TIPI.SIPARIS, iade: VERI_TIPI.SIPARIS },
};
