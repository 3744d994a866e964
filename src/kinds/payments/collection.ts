/*
 * Describes to the document flow how money comes in from a customer. The steps shared with the
 * payment out come from receiptSteps with MONEY_IN, and the object below replaces or extends those
 * that differ. A header form becomes a Receipt in create, and complete then takes the money over a
 * terminal or by hand. Deletion passes through beforeDelete, which may refuse it.
 */
import { storedAs } from '../../domain/storedKinds';
import { askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import { CANCELLED, type Kind } from '../../flow/kind';
import { remove, voidAndRemove } from '../../flow/listActions';
import { words } from '../../languages/words';
import { collectionRecord } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import { hasRiskLimit } from '../sales/riskLimit';
import { collectInvoices } from '../terminal/collect';
import { choosesTerminal, pairOnce } from '../terminal/pairing';
import { paysByHand } from '../terminal/payment';
import { voidCollection, voidUnfinished } from '../terminal/voids';
import { MONEY_IN, Receipt } from './draft';
import { COLLECTION_START } from './offer';
import {
  RECEIPT_CHECKS,
  RECEIPT_HEADER,
  receiptHeaderEdit,
  receiptRecord,
  receiptSteps,
} from './receipt';
import { texts } from './texts';

const steps = receiptSteps(MONEY_IN, VERI_TIPI.TAHSILAT);

/**
 * The spread stands first so that the keys after it win. As list replaces the shared one whole, it
 * spreads steps.list again, then swaps remove for voidAndRemove in place, which keeps the order of
 * the actions.
 */
export const collection: Kind<Receipt> = {
  ...steps,
  stored: storedAs.TAHSILAT,
  title: words.receipt,
  pages: { start: COLLECTION_START, list: '/zpages/pelmor_satis/tahsilat/tahsilat/' },
  start: {
    layout: { fields: RECEIPT_HEADER, seri_anahtari: 'seri_tahsilat', limits: { seri_no: 6 } },
    checks: RECEIPT_CHECKS,
    keepsEntries: true,
    // Without a chosen customer both ids fall back to 0.
    create: (form) =>
      new Receipt(
        {
          ...receiptRecord(form),
          cari_id: form.cari?.cari_id ?? 0,
          cari_adres_id: form.cari?.cari_adres_id ?? 0,
        },
        MONEY_IN,
      ),
    connect: pairOnce,
    // An undefined choice means cancelled and must be told apart from false, which goes on to
    // payment by hand.
    async complete(document) {
      const onTerminal = await choosesTerminal('yetki_tahsilat_odeme_araci_secim');
      if (onTerminal === undefined) return CANCELLED;
      if (onTerminal) return collectInvoices(document);
      return (await paysByHand(document)) ? undefined : CANCELLED;
    },
  },
  editor: {
    title: () => texts.newCollection,
    page: () => '/zpages/pelmor_satis/tahsilat/tahsilatodemeliste/',
    saving: 'Evrak Kaydediliyor...',
  },
  print: { record: collectionRecord, code: PRINT_KIND.TAHSILAT },
  list: {
    ...steps.list,
    unsent: [...steps.list.unsent, voidUnfinished],
    actions: steps.list.actions.map((it) => (it === remove ? voidAndRemove : it)),
  },
  headerEdit: { evrak_baslik: texts.collectionHeader, ...receiptHeaderEdit(RECEIPT_HEADER) },
  // Deleting a collection gives its amount back to the customer's debt, so it is refused while
  // that customer has a suspended invoice.
  beforeDelete: async (document) =>
    hasRiskLimit() && askida_fatura_var_mi(document.draft.cari_kodu)
      ? { refused: 'İlgili carinin askıda faturası bulunmaktadır. Tahsilat evrakı silemezsiniz!' }
      : voidCollection(document),
};
