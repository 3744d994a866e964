/*
 * Runs five kinds of document, each made from orders, against a test office whose orders change or
 * end at a chosen point along the way. A `Way` carries a listed order to its document, and `EACH`
 * pairs the ways with the systems in `SYSTEMS`. `listedFirst` gives a test a fresh office, sign-in
 * and store and hands back one listed order. The tests then differ in when `office.change` comes:
 * before the document is opened, or after it is completed and before it is uploaded. The office
 * and the editor's `openDocument` are shared by the tests, so each test has to begin with
 * `listedFirst`.
 */
import { expect, test, vi } from 'vitest';
import { openTestOffice, SYSTEMS, type System } from '../peers/backOffice/testOffice';
import type { BaseDocument } from '../src/document/document';
import { layOver } from '../src/domain/user';
import { newHeader } from '../src/entry/header';
import { reopen } from '../src/flow/edit';
import { closeDocument, openDocument } from '../src/flow/editor';
import { begin, complete, type Fields } from '../src/flow/fixture';
import { isRefusal, type Kind, type OpenDocument } from '../src/flow/kind';
import { customerOrders, islem_siparis_sec, type OrderPage } from '../src/flow/orders/orderPage';
import type { Order } from '../src/flow/orders/selection';
import { newDocument } from '../src/flow/start';
import { plannedReceipt, supplierOrders } from '../src/kinds/purchasing/plannedReceipt';
import { callQuotations, customerOrder } from '../src/kinds/sales/customerOrder';
import { ordersToSell, plannedSale } from '../src/kinds/sales/plannedSale';
import { quotationsToOrder } from '../src/kinds/sales/quotationCall';
import { delivery, ordersToConfirm } from '../src/kinds/warehouse/delivery';
import { ordersToShip, plannedTransfer } from '../src/kinds/warehouse/plannedTransfer';
import { evrak_getir, leaveEditor } from '../src/store/documents/documents';
import { openMemoryStore } from '../src/store/memoryStore';
import { downloadData } from '../src/sync/download/download';
import type { OnlineQuotation } from '../src/sync/online/orders';
import { veri_gonder_tt } from '../src/sync/upload/documentUpload';
import { GONDERIM_SONUCU } from '../src/sync/upload/uploadSteps';
import { ask, showAlert } from '../src/ui/dialogs';

/* What the office does to orders between the steps of whoever delivers them. */

vi.mock('../src/ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
// Vitest hoists these mocks above the imports, so the modules under test load with them already in
// place.
vi.mock('../src/ui/screen', () => ({ navigate: vi.fn() }));
// `showAlert` is a spy because the delivery's `open` reads the last message from it. `ask` has no
// answer here and gets one in `listedFirst`.
vi.mock('../src/ui/dialogs', () => ({
  showAlert: vi.fn(async () => {}),
  askConfirm: async () => true,
  ask: vi.fn(),
}));
vi.mock('../src/platform/tab', () => ({ guardPage: vi.fn(), onHidden: vi.fn() }));
vi.mock('../src/platform/secrets', () => ({ writeSecret: async () => {} }));
vi.mock('../src/platform/files', () => ({ downloadFiles: async () => {} }));

const { office, signIn } = await openTestOffice(250);
const BETWEEN = { depoid_kaynak: '1', depoid_hedef: '2' };

/**
 * What a test needs to take one order from its list to a document, whatever the kind.
 */
interface Way {
  page: OrderPage<Order>;
  kind: Kind<BaseDocument>;
  /**
   * Laid over the default `depoid` of '1' when the search form is filled.
   */
  search?: Fields;
  /** From the ticked order to its document. */
  open(order: Order): Promise<OpenDocument<BaseDocument>>;
  /**
   * Runs before the order is listed, for a way whose list depends on earlier work.
   */
  before?(): Promise<unknown>;
}

/** The ticked orders lead to a start page. */
const started = <O extends Order>(
  page: OrderPage<O>,
  kind: unknown,
  more: Partial<Omit<Way, 'open'>> & {
    /**
     * Typing `this` lets an override use the page and search of the finished way, as the default
     * `open` does.
     */
    open?(this: Way, order: Order): ReturnType<Way['open']>;
  } = {},
): Way => ({
  page: page as unknown as Way['page'],
  kind: kind as Way['kind'],
  // A method rather than an arrow function, since `this` has to be the way itself. The order is
  // ticked first, and `begin` then starts the document of that kind.
  async open(order) {
    const form = await searchOf(this);
    await islem_siparis_sec(this.page, [order], form);
    return begin(this.kind);
  },
  ...more,
});

async function searchOf({ page, search }: Way) {
  const form = await newHeader(page.layout);
  Object.assign(form.values, { depoid: '1', ...search });
  return form;
}

/**
 * An outcome other than 'found' counts as an empty list.
 */
async function listed(way: Way): Promise<Order[]> {
  const answer = await way.page.search(await searchOf(way));
  return answer.outcome === 'found' ? answer.rows : [];
}

/**
 * Covers each line with the full quantity ordered, one after another, so that no two changes to
 * the draft overlap.
 */
async function deliver({ draft }: OpenDocument<BaseDocument>): Promise<void> {
  for (const line of draft.stok_listesi) {
    await draft.sipMiktarKarsila(line, Number(line.sip_miktar));
  }
}

/**
 * Has a name of its own because the delivery runs this way first to get something to confirm.
 */
const SHIPPED = started(ordersToShip, plannedTransfer, { search: BETWEEN });
const WAYS: Record<string, Way> = {
  'a planned sale': started(ordersToSell, plannedSale),
  'a planned receipt': started(supplierOrders, plannedReceipt),
  'a planned transfer': SHIPPED,
  'a delivery': started(ordersToConfirm, delivery, {
    search: BETWEEN,
    // There is an order to confirm only after a shipment has been made from it, so a planned
    // transfer is opened, filled, completed and uploaded here.
    async before() {
      const [order] = await listed(SHIPPED);
      const shipment = await SHIPPED.open(order as Order);
      await deliver(shipment);
      await complete(shipment);
      await veri_gonder_tt(plannedTransfer.stored.tip);
    },
    // Selecting the order opens the document in the editor, so `begin` is not called and the
    // result is read from `openDocument`. If none was opened, the text of the last alert becomes
    // the error, which lets a test expect a rejection as with the other ways.
    async open(order) {
      await islem_siparis_sec(this.page, [order], await searchOf(this));
      if (!openDocument) throw new Error(vi.mocked(showAlert).mock.lastCall?.[0]);
      return openDocument as OpenDocument<BaseDocument>;
    },
  }),
  'an order from quotations': started(quotationsToOrder, customerOrder, {
    // The quotation is turned into orders and put into the header before the document is made from
    // it. A refusal comes back as a value, so it is thrown here to make `open` reject.
    async open(quotation) {
      const form = await newHeader(customerOrder.start.layout);
      callQuotations(form, customerOrders([quotation as OnlineQuotation], await searchOf(this)));
      const draft = await newDocument(customerOrder, form);
      if (isRefusal(draft)) throw new Error(draft.refused);
      return { kind: customerOrder, draft };
    },
  }),
};

interface Cell {
  name: string;
  system: System;
  way: Way;
}

/** A new day, and an order that has been listed on it. */
async function listedFirst({ way, system }: Cell): Promise<Order> {
  office.reset();
  signIn(system);
  // The open document lives in a module and outlasts a test. One left over would be taken for the
  // result of the next delivery.
  closeDocument();
  vi.mocked(ask).mockResolvedValue(0);
  await openMemoryStore();
  await downloadData({ veri_tipleri: [], storeTime: true, starter: 'user' });
  layOver({ yetki_risklimiti: 0, yetki_deposevk_teslim: 1, belgeno_zorunlu: 0 });
  // Has to come before the listing, or the shipment would not be among the orders to confirm.
  await way.before?.();
  const [order] = await listed(way);
  return order as Order;
}

const EACH = SYSTEMS.flatMap((system) =>
  Object.entries(WAYS).map(([name, way]): Cell => ({ name, system, way })),
);

test.each(EACH)(
  '$system: $name is made of its order as it has become since it was listed',
  async (cell) => {
    const { way } = cell;
    const order = await listedFirst(cell);
    // The order in hand is now out of date. A document built from the listed copy alone would have
    // three lines instead of the two expected below.
    office.change({ change: 'listed', become: 'changed' });
    const document = await way.open(order);
    expect(document.draft.stok_listesi).toHaveLength(2);
    await deliver(document);
    await complete(document);
    const { tip } = way.kind.stored;
    expect(await veri_gonder_tt(tip)).toBe(GONDERIM_SONUCU.GONDERILDI);
    // The last arrival is checked because a delivery has already sent its transfer in `before`.
    expect(office.received().at(-1)).toMatchObject({ tip, evrak: { stok_listesi: [{}, {}] } });
  },
);

test.each(EACH)(
  '$system: $name that names a line which its order has lost can be corrected',
  async (cell) => {
    const { way } = cell;
    const order = await listedFirst(cell);
    const document = await way.open(order);
    await deliver(document);
    const id = await complete(document);
    // The document is complete by now and still names the line that the order loses here, which is
    // why the upload is refused.
    office.change({ change: 'listed', become: 'changed' });
    const { tip } = way.kind.stored;
    expect(await veri_gonder_tt(tip)).toBe(GONDERIM_SONUCU.REDDEDILEN_VAR);

    const again = await reopen(way.kind, id);
    // The line that the order loses is its first. With it removed and the document completed
    // again, the same upload goes through.
    const [lost] = again.draft.stok_listesi;
    if (lost) again.draft.satirSil(lost);
    await complete(again);
    expect(await veri_gonder_tt(tip)).toBe(GONDERIM_SONUCU.GONDERILDI);
  },
);

test.each(EACH)(
  '$system: $name gets in without a line that nobody touched, which its order has lost',
  async (cell) => {
    const { way } = cell;
    const { tip } = way.kind.stored;
    const order = await listedFirst(cell);
    const document = await way.open(order);
    // The first line, which will be lost, gets no quantity, while the two others get 1 each. That
    // is the difference from the test before, where the lost line was filled and the user had to
    // remove it.
    const [lost, ...others] = document.draft.stok_listesi;
    // A branch says of what was shipped that it has not arrived.
    if (lost?.asil_sip_miktar) lost.sip_miktar = 0;
    for (const line of others) await document.draft.sipMiktarKarsila(line, 1);
    const id = await complete(document);
    office.change({ change: 'listed', become: 'changed' });
    expect(await veri_gonder_tt(tip)).toBe(GONDERIM_SONUCU.REDDEDILEN_VAR);
    const again = await reopen(way.kind, id);
    // The refusal has taken nothing out of the stored document: all three lines are still there
    // when it is reopened.
    expect(again.draft.stok_listesi).toHaveLength(3);
    leaveEditor(id);

    // The next try has to be the same document.
    office.misbehave([{ method: 'pelmor_veri_gonder_v2', kind: 'drop-after' }]);
    // The office receives this try but its reply is dropped, so the result is not checked. The
    // second try has to be recognised as the same document.
    await veri_gonder_tt(tip);
    expect(await veri_gonder_tt(tip)).toBe(GONDERIM_SONUCU.GONDERILDI);
    // Two arrivals without alteration show that both tries sent the same content: two lines of 1,
    // without the untouched one.
    expect(office.received().at(-1)).toMatchObject({
      ...{ tip, arrivals: 2, altered: false },
      evrak: { stok_listesi: [{ miktar: 1 }, { miktar: 1 }] },
    });
    // The line is left out only of what is sent. The device keeps three lines where the office got
    // two.
    expect((await evrak_getir(id))?.evrak.stok_listesi).toHaveLength(3);
  },
);

// With five ways this makes nine cases for each system: five cancelled and four delivered, as the
// delivery is left out of the latter.
test.each(
  EACH.flatMap((it) => [
    { ...it, become: 'cancelled' } as const,
    // What has been delivered can still be confirmed.
    ...(it.way.kind === (delivery as unknown) ? [] : [{ ...it, become: 'delivered' } as const]),
  ]),
)(
  '$system: $name is not begun for an order that was $become since it was listed',
  async ({ become, ...cell }) => {
    const { way } = cell;
    const order = await listedFirst(cell);
    office.change({ change: 'listed', become });
    await expect(way.open(order)).rejects.toThrow('artık açık değil');
    // A failed start must leave nothing in the editor, which `listedFirst` had emptied.
    expect(openDocument).toBeUndefined();
  },
);
