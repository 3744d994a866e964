/*
 * Keeps the marketplace orders in memory and answers the service methods that terminals call on
 * them. A picker claims an order, reads its lines and then closes or cancels it; `held` makes sure
 * that only the present holder of an open order gets that far. Changes are announced over the
 * socket so that terminals can refresh their lists. Questions to the panel wait in `questions`
 * until `decide` is called, by hand or by a timer. `arrive` and `withdraw` play the marketplace's
 * side.
 */
import * as v from 'valibot';
import { json, read } from '../../src/base/schemas';
import { SIP_KAYNAK } from '../../src/domain/enums';
import { type Call, type Method, type Office, textMethod } from '../backOffice/subject';
import { type Json, number, text } from '../backOffice/values';
import {
  createOrder,
  lineRow,
  listRow,
  type Order,
  panelPrice,
  stateRows,
  type Wanted,
} from './orders';
import { createOrderSocket } from './socket';

export const MANAGER_PASSWORD = '4321';

const [REFRESH_ORDERS, NEW_ORDER_RECEIVED, PANEL_DATA] = [0, 1, 2];
/** After so long the panel answers by itself. */
const PANEL_TIME = 120_000;

const OK = { status: 1 };
const found = (data: unknown): Json => ({ status: 1, data });
const refused = (message: string): Json => ({ status: 90, message });

const LineChanges = json(
  v.array(
    v.object({
      itemBarkod: v.string(),
      itemIptalMiktar: v.number(),
      itemAlternatifMiktar: v.number(),
    }),
  ),
);

/** Where the back office keeps the marketplaces' orders: it lets one picker at a time hold each. */
export function createDesk(office: Office) {
  const socket = createOrderSocket(office.wholesaler);
  let all: Order[] | undefined;
  const questions = new Map<string, { message: string; timer: NodeJS.Timeout }>();
  const calls: string[] = [];
  /** What closed an order: the same request again is answered alike. */
  const closedBy = new Map<Order, string>();

  // Made when first asked for, like the wholesaler's rows.
  const orders = (): Order[] => {
    // Three orders and, as number 4, one return.
    all ??= [1, 2, 3, 4].map((id) => createOrder(office, id, id === 4));
    return all;
  };
  const waiting = () => orders().filter(({ end }) => !end);
  const announce = (order: Order) =>
    socket.tell({ msgType: NEW_ORDER_RECEIVED, data: [order.no, order.kaynak] });

  // A return is found by its guid alone, an order by its number together with its source. Since
  // the guid of an order changes when it is partly cancelled, it can't serve to find one here.
  const named = ({ iad_guid, sip_no, sip_kaynak }: Json) =>
    orders().find(({ isReturn, guid, no, kaynak }) =>
      isReturn ? guid === iad_guid : no === text(sip_no) && kaynak === number(sip_kaynak),
    );

  // The order is only marked and stays in the list. `waiting` leaves it out from then on, and
  // `arrive` relies on the list never shrinking.
  function end(order: Order, how: string): Json {
    order.end = how;
    socket.tell({ msgType: REFRESH_ORDERS });
    return OK;
  }

  function claim({ user: { kullanici_adi }, body }: Call): Json {
    const order = named(body);
    if (!order || order.end) return { status: 80 };
    // The holder may claim again and gets the same OK. Anyone else gets status 2 until they send
    // `is_forced`, which takes the order over; status 80 means that it is unknown or has ended.
    const isTaken = order.holder && order.holder.kullanici_adi !== kullanici_adi;
    if (isTaken && body.is_forced !== true) return { status: 2 };
    order.holder = { kullanici_adi, tam_adi: text(body.kullanici_tam_adi) };
    socket.tell({ msgType: REFRESH_ORDERS });
    return OK;
  }

  /** For what only the picker who holds a waiting order may do. */
  const held =
    (work: (order: Order, body: Json) => Json) =>
    ({ user, body }: Call): Json => {
      const order = named(body);
      if (!order || order.end) return refused('Sipariş artık açık değil.');
      // Checked at each call and not just at the claim, so a picker whose order was taken over by
      // force is refused from then on.
      if (order.holder?.kullanici_adi !== user.kullanici_adi)
        return refused('Sipariş sizin üzerinizde değil.');
      return work(order, body);
    };

  const closing =
    (objection: (order: Order, body: Json) => string | undefined) =>
    (call: Call): Json => {
      const request = JSON.stringify(call.body);
      // This must come before `held`, which would refuse the repeat because the order has ended by
      // now. Only an identical body counts as a repeat; one that differs in any value goes through
      // the checks.
      if ([...closedBy.values()].includes(request)) return OK;
      return held((order, body) => {
        const why = objection(order, body);
        if (why) return refused(why);
        closedBy.set(order, request);
        return end(order, 'closed');
      })(call);
    };

  function checkPicked({ guid, lines }: Order, body: Json) {
    // The guid changes with a partial cancellation, so a picker who still works from the old lines
    // is sent back to refresh.
    if (body.sip_guid !== guid) return 'Sipariş değişmiş. Lütfen siparişi yenileyiniz.';
    const replaced = read(LineChanges, body.alternatif_barkodlar);
    // Alternatives are counted in packs and the line in pieces: with 12 pieces in packs of 6, 2
    // packs fit (12) and 3 don't (18). An empty list passes; one that can't be read is refused.
    const isSound = replaced?.every(({ itemBarkod, itemAlternatifMiktar }) =>
      lines.some(
        ({ barkod, miktar, pack }) =>
          barkod === itemBarkod && itemAlternatifMiktar * pack <= miktar,
      ),
    );
    if (!isSound) return 'Alternatif ürünler siparişe uymuyor.';
    return typeof body.sip_tutar === 'number' && body.sip_tutar > 0 ? undefined : 'Tutar geçersiz.';
  }

  function checkDecided({ lines }: Order, { accepted_lines, declined_lines }: Json) {
    const decided = [accepted_lines, declined_lines].flat().sort().join();
    const claimed = lines
      .map(({ id }) => `claim-${id}`)
      .sort()
      .join();
    return decided === claimed ? undefined : 'Her satır için tek bir karar verilmeli.';
  }

  function cancel(order: Order, body: Json): Json {
    const changes = read(LineChanges, body.cancel_details);
    if (!changes || order.kaynak === SIP_KAYNAK.GETIR) return refused('Bu sipariş iptal edilemez.');
    // No details means the whole order. Otherwise each entry takes packs off one line.
    if (changes.length === 0) return end(order, 'cancelled');
    for (const { itemBarkod, itemIptalMiktar } of changes) {
      const line = order.lines.find(({ barkod }) => barkod === itemBarkod);
      const fits =
        line && Number.isInteger(itemIptalMiktar) && itemIptalMiktar * line.pack <= line.miktar;
      if (!fits) return refused('İptal miktarı geçersiz.');
      // Counted in packs: cancelling 1 from 12 pieces in packs of 6 leaves 6. A second entry for
      // the same barcode is measured against what the first has left.
      line.miktar -= itemIptalMiktar * line.pack;
    }
    // The marketplace sends what is left as a new order.
    order.lines = order.lines.filter(({ miktar }) => miktar > 0);
    order.guid = crypto.randomUUID();
    // Nobody holds the changed order, so it must be claimed again before work on it can go on.
    order.holder = undefined;
    announce(order);
    return OK;
  }

  function decide(messageUUID: string, decision: string): void {
    clearTimeout(questions.get(messageUUID)?.timer);
    // `delete` is true only while the question is open, so each question is answered once, whether
    // the panel or the timer comes first. An unknown id sends nothing.
    if (questions.delete(messageUUID))
      socket.tell({ msgType: PANEL_DATA, messageUUID, data: decision });
  }

  const details = (call: Call) =>
    held((order) => found(order.lines.map((line, n) => lineRow(call.user, line, n))))(call);
  const answers: Record<string, (call: Call) => Json> = {
    siparisler: ({ body }) =>
      text(body.depo_no) ? found(waiting().map((it) => listRow(office, it))) : refused('Depo yok.'),
    siparis_topla: claim,
    iade_topla: claim,
    siparis_detaylar: details,
    iade_detaylar: details,
    siparis_yenile({ body }) {
      const order = named(body);
      // An empty list, and not an error, tells the terminal that the order is no longer open. No
      // claim is needed to ask.
      return found(order && !order.end ? stateRows(order) : []);
    },
    siparis_kontrol_v2: closing(checkPicked),
    iade_kontrol: closing(checkDecided),
    siparis_terminal_iptal: held(cancel),
    dremlak_onay({ body }) {
      const uuid = text(body.messageUUID);
      // Without `unref`, an open question would keep the process alive for up to two minutes.
      const timer = setTimeout(decide, PANEL_TIME, uuid, 'timeout').unref();
      questions.set(uuid, { message: text(body.message), timer });
      return OK;
    },
    musteri_arama({ body }) {
      const order = waiting().find(({ no }) => no === body.trendyolOrderNumber);
      if (order?.kaynak !== SIP_KAYNAK.TRENDYOL_HM || !text(body.pickerPhone))
        return refused('Aranamadı.');
      calls.push(`${text(body.pickerPhone)} with the customer of ${order.no}`);
      return OK;
    },
    panel_fiyat_getir({ body }) {
      // A weighed item is named without the scale's prefix.
      const row = ['', '27', '28', '29']
        .map((prefix) => office.books.find('BARKOD_TANIMLARI', prefix + text(body.barkod)))
        .find(Boolean);
      return row
        ? found({ fiyat: panelPrice(office, row.stok_kodu) })
        : refused('Ürün bulunamadı.');
    },
  };

  // The names above get their common prefix here: `siparis_topla` is called as
  // `online_pazaryeri_siparis_topla`. The manager's password check stands apart because it is also
  // marked `withoutPassword`.
  const methods: Record<string, Method> = {
    ...Object.fromEntries(
      Object.entries(answers).map(([name, answer]) => [
        `online_pazaryeri_${name}`,
        textMethod(answer),
      ]),
    ),
    online_pazaryeri_yonetici_parola_kontrol: {
      ...textMethod(({ body }) =>
        body.parola === MANAGER_PASSWORD ? OK : refused('Parola yanlış.'),
      ),
      withoutPassword: true,
    },
  };

  return {
    methods,
    socket,
    orders,
    waiting,
    questions,
    calls,
    decide,
    arrive(isReturn: boolean, cari_kodu?: string, goods?: Wanted[]) {
      const order = {
        ...createOrder(office, orders().length + 1, isReturn, goods),
        ...(cari_kodu && { cari_kodu }),
      };
      orders().push(order);
      announce(order);
    },
    withdraw(no: string) {
      const order = waiting().find((it) => it.no === no);
      if (order) end(order, 'withdrawn by the customer');
    },
  };
}
