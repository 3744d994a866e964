import type { Draft } from '../../src/document/draft';
import type { Fields } from '../../src/flow/fixture';
import type { Kind } from '../../src/flow/kind';
import { collection } from '../../src/kinds/payments/collection';
import { paymentOut } from '../../src/kinds/payments/paymentOut';
import { collectedSale } from '../../src/kinds/sales/collectedSale';
import { quotation } from '../../src/kinds/sales/quotation';
import { MOVES, ORDERS } from './goodsLedger';

/** A kind of document as the audit of numbers makes it. */
export interface Numbered {
  name: string;
  kind: Kind<Draft>;
  fields?: Fields;
  /** It begins with orders of the office: here without them, with what its start page shows. */
  isPlanned?: boolean;
}

const numbered = (kinds: Record<string, unknown>): Numbered[] =>
  Object.entries(kinds).map(([name, kind]) => ({ name, kind: kind as Kind<Draft> }));

export const NUMBERED: readonly Numbered[] = [
  ...([...MOVES, ...ORDERS.keys()] as unknown as Numbered[]),
  ...([...ORDERS.values()] as unknown as Numbered[]).map((it) => ({ ...it, isPlanned: true })),
  ...numbered({ quotation, collectedSale, collection, paymentOut }),
];
