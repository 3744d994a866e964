import type { BaseKind } from '../../src/flow/kind';
import { collection } from '../../src/kinds/payments/collection';
import { paymentOut } from '../../src/kinds/payments/paymentOut';
import { plannedReceipt } from '../../src/kinds/purchasing/plannedReceipt';
import { purchaseOrder } from '../../src/kinds/purchasing/purchaseOrder';
import { unplannedReceipt } from '../../src/kinds/purchasing/unplannedReceipt';
import { collectedSale } from '../../src/kinds/sales/collectedSale';
import { customerOrder } from '../../src/kinds/sales/customerOrder';
import { plannedSale } from '../../src/kinds/sales/plannedSale';
import { quotation } from '../../src/kinds/sales/quotation';
import { sale } from '../../src/kinds/sales/sale';
import { VERI_TIPI } from '../../src/store/documents/dailySummary';

/** What the audit has to know of a kind to hold it against the ledger. */
interface AuditedKind {
  kind: BaseKind;
  /** What its documents are made of. */
  opens: 'lines' | 'payments' | 'lines and payments';
  /** Its total is added to (1) or taken from (-1) what the account owes; a return goes the other way. */
  owed?: 1 | -1;
  /** Where its payments go: into the cash boxes (1) or out of them (-1). */
  paid?: 1 | -1;
  /** Where its total stands in the day's reports, and that of a return. */
  heading?: VERI_TIPI;
  returnHeading?: VERI_TIPI;
  /** Whole documents can come back, or single lines among those that are sold. */
  returns?: true;
  takesBack?: true;
  /** Held against the risk limit: above it, it is suspended once its user agrees, or never made. */
  aboveLimit?: 'suspended' | 'refused';
  /** Containers go along with what is sold in them. */
  hasContainers?: true;
}

const SOLD = {
  opens: 'lines',
  owed: 1,
  takesBack: true,
  hasContainers: true,
  aboveLimit: 'suspended',
} as const;
const BOUGHT = {
  opens: 'lines',
  owed: -1,
  heading: VERI_TIPI.SATINALMA,
  returnHeading: VERI_TIPI.SATINALMA_IADE,
} as const;

const audited = <Name extends string>(kinds: Record<Name, AuditedKind>) => kinds;

export const KINDS = audited({
  sale: {
    ...SOLD,
    kind: sale,
    heading: VERI_TIPI.SATIS,
    returnHeading: VERI_TIPI.SATIS_IADE,
    returns: true,
  },
  plannedSale: { ...SOLD, kind: plannedSale },
  collectedSale: {
    kind: collectedSale,
    opens: 'lines and payments',
    owed: 1,
    paid: 1,
    heading: VERI_TIPI.SATIS,
    aboveLimit: 'refused',
  },
  collection: { kind: collection, opens: 'payments', paid: 1 },
  paymentOut: { kind: paymentOut, opens: 'payments', paid: -1, aboveLimit: 'refused' },
  plannedReceipt: { ...BOUGHT, kind: plannedReceipt },
  unplannedReceipt: { ...BOUGHT, kind: unplannedReceipt, returns: true },
  quotation: { kind: quotation, opens: 'lines' },
  customerOrder: { kind: customerOrder, opens: 'lines', heading: VERI_TIPI.SIPARIS },
  purchaseOrder: { kind: purchaseOrder, opens: 'lines' },
});
export type KindName = keyof typeof KINDS;
