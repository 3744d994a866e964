import type { BaseDocument } from '../../src/document/document';
import type { Fields } from '../../src/flow/fixture';
import type { Kind } from '../../src/flow/kind';
import { plannedReceipt } from '../../src/kinds/purchasing/plannedReceipt';
import { purchaseOrder } from '../../src/kinds/purchasing/purchaseOrder';
import { unplannedReceipt } from '../../src/kinds/purchasing/unplannedReceipt';
import { customerOrder } from '../../src/kinds/sales/customerOrder';
import { plannedSale } from '../../src/kinds/sales/plannedSale';
import { sale } from '../../src/kinds/sales/sale';
import { branchOrder } from '../../src/kinds/warehouse/branchOrder';
import { consumption } from '../../src/kinds/warehouse/count/consumption';
import { count } from '../../src/kinds/warehouse/count/count';
import { delivery } from '../../src/kinds/warehouse/delivery';
import { plannedTransfer } from '../../src/kinds/warehouse/plannedTransfer';
import { transferKind } from '../../src/kinds/warehouse/transfer';

/* The audit's own books: they know what was scanned, and which way it must have gone. */

export const MAIN = '1';
export const BRANCH = '2';
export const VAN = '4';
export const WAREHOUSES = [MAIN, BRANCH, VAN];

/** Items to base units. */
export type Goods = ReadonlyMap<string, number>;

/** How a kind of document takes part. */
export interface Part {
  name: string;
  kind: Kind<BaseDocument>;
  fields?: Fields;
  /** The warehouses that its goods leave and reach. */
  from?: string;
  to?: string;
  /** The device leaves its figures to the back office. */
  isBookedThere?: true;
  /** The user may not take more than there is. */
  isChecked?: true;
  isUnloading?: true;
}

export interface Entry extends Part {
  id: number;
  uuid: string;
  goods: Goods;
  numbers: { seri_no: string; sira_no: number };
  /** The order that it delivers, or whose delivery it confirms. */
  order?: Entry;
}

const between = (depoid_kaynak: string, depoid_hedef: string) => ({
  from: depoid_kaynak,
  to: depoid_hedef,
  fields: { depoid_kaynak, depoid_hedef },
});
const part = (name: string, kind: unknown, more: Omit<Part, 'name' | 'kind'>): Part => ({
  name,
  kind: kind as Part['kind'],
  ...more,
});

const [LOAD, UNLOAD, MOVE] = [1, 2, 3].map(transferKind);
const IN_MAIN = { depoid: MAIN };
const IN_VAN = { depoid: VAN };
const BACK = { normal_iade: '1' };
const USED_UP = { sarf_evrak_tip: '1' };

export const MOVES: readonly Part[] = [
  part('load', LOAD, { ...between(MAIN, VAN), isChecked: true }),
  part('unloading', UNLOAD, { ...between(VAN, MAIN), isUnloading: true }),
  part('transfer', MOVE, { ...between(MAIN, BRANCH), isChecked: true }),
  part('sale', sale, { fields: IN_VAN, from: VAN, isChecked: true }),
  part('return', sale, { fields: { ...IN_VAN, ...BACK }, to: VAN }),
  part('receipt', unplannedReceipt, { fields: IN_MAIN, to: MAIN }),
  part('supplier return', unplannedReceipt, { fields: { ...IN_MAIN, ...BACK }, from: MAIN }),
  part('count', count, { fields: IN_MAIN }),
  part('consumption', consumption, {
    fields: { ...IN_MAIN, ...USED_UP },
    from: MAIN,
    isBookedThere: true,
  }),
];

export const CONFIRMATION = part('confirmation', delivery, {});

const BRANCH_ORDER = part('branch order', branchOrder, { fields: between(MAIN, BRANCH).fields });
/** Each order with what delivers it. */
export const ORDERS: ReadonlyMap<Part, Part> = new Map([
  [BRANCH_ORDER, part('shipment', plannedTransfer, { from: MAIN, to: BRANCH })],
  [
    part('purchase order', purchaseOrder, { fields: IN_MAIN }),
    part('planned receipt', plannedReceipt, { to: MAIN }),
  ],
  [
    part('customer order', customerOrder, { fields: IN_VAN }),
    part('planned sale', plannedSale, { from: VAN }),
  ],
]);
export const isBranchOrder = ({ kind }: Part): boolean => kind === BRANCH_ORDER.kind;
export const deliveryOf = (order: Part): Part | undefined =>
  [...ORDERS].find(([{ kind }]) => kind === order.kind)?.[1];

export const round = (value: number): number => Math.round(value * 1e4) / 1e4 + 0;

/** Quantities by warehouse and item. */
export class Figures {
  private readonly all: Map<string, number>;

  constructor(from?: Figures) {
    this.all = new Map(from?.all);
  }

  at = (depo: string | undefined, item: string): number => this.all.get(`${depo} ${item}`) ?? 0;

  set(depo: string, item: string, quantity: number): void {
    this.all.set(`${depo} ${item}`, round(quantity));
  }

  /** Books a document, or takes it back. */
  move({ from, to }: Part, goods: Goods, sign: 1 | -1 = 1): this {
    for (const [item, quantity] of goods) {
      if (from) this.set(from, item, this.at(from, item) - sign * quantity);
      if (to) this.set(to, item, this.at(to, item) + sign * quantity);
    }
    return this;
  }
}

/** What has arrived of an order by these documents. A branch has the last word about what was shipped. */
export const deliveredBy = (entries: readonly Entry[], item: string): number =>
  entries.reduce(
    (sum, { kind, goods }) => (kind === CONFIRMATION.kind ? 0 : sum) + (goods.get(item) ?? 0),
    0,
  );
