/*
 * Carries a branch order from its placing through shipment to the branch's confirmation. Three
 * document steps write: one places the order, one moves stock and records the delivery, one
 * settles what was accepted. They share the state in the order book, where `closed`, `confirmed`
 * and the delivered amounts of lines decide in which of the two terminal lists an order appears.
 * Shipping resets `confirmed`, and confirming sets it, so the same order can go round more than
 * once.
 */
import { O_EVRAK_TIPI, SUBE_SIPARIS_ONAY_DURUM } from '../../../src/domain/enums';
import { checkLines, checkWarehouse, documentStep, moveLines } from '../booking';
import { ANA_DEPO, NAKLIYE_DEPO, SUBE_DEPO } from '../data/company';
import { NO_RIGHTS } from '../data/users';
import { VERGILER } from '../data/words';
import { isOpen, type Order } from '../orderBook';
import { isInPeriod, lineHead, orderHead } from '../orderRows';
import { type Call, type Office, type Subject, textMethod } from '../subject';
import { type Json, list, number, text } from '../values';

const { SEVK_ONAYLI_TMM, SUBE_ONAYLI_SUNUM, SUBE_ONAYLI_TMM } = SUBE_SIPARIS_ONAY_DURUM;
/**
 * The sorgulama_tipi with which a terminal asks for orders to confirm; any other value asks for
 * open ones.
 */
const TO_CONFIRM = 2;

/** An order that was closed without a delivery needs the branch's word, too. */
const isToConfirm = ({ closed, confirmed, lines }: Order): boolean =>
  !confirmed && (closed === true || lines.some(({ delivered }) => delivered > 0));

/** A branch orders, a warehouse ships, directly or through transit, and the branch confirms. */
export function branchOrders({ wholesaler, books, journal, orderBook }: Office) {
  const between = { varsayilan_kaynak_depo_kodu: ANA_DEPO, varsayilan_hedef_depo_kodu: SUBE_DEPO };
  wholesaler.addUser(
    'Orders for a branch, accepts what is in transit and confirms what has arrived',
    {
      ...NO_RIGHTS,
      ...between,
      kullanici_adi: 'sube',
      tam_adi: 'Nilgün Ateş',
      yetki_sube_siparis: 1,
      yetki_deposevk_teslim: 1,
      yetki_evrak_duzenleme: 1,
      yetki_evrak_silme: 1,
    },
  );
  wholesaler.addUser('Ships what branches have ordered; the branch decides about what is short', {
    ...between,
    kullanici_adi: 'sevkiyat',
    tam_adi: 'Cem Doğan',
    yetki_pdsevk_siparis_kapatma: 2,
  });

  /** Never used twice: terminals remember the ids of deleted rows. */
  let transitId = 1000;

  // Shipments and confirmations name their order by series and number. The result is a list, since
  // `named` may find several orders, and each of them is updated.
  const ordersOf = (evrak: Json) =>
    orderBook.named(['sube'], evrak.siparis_seri_no, evrak.siparis_sira_no);

  // Both warehouses must match: sip_depo_no and depo_no are compared as text with those in the
  // request. The period filter comes last and applies to both kinds of list.
  function waiting({ body }: Call): Json {
    const found = orderBook
      .all()
      .filter(
        (it) => it.sip_depo_no === text(body.sip_depo_no) && it.depo_no === text(body.depo_no),
      )
      .filter(number(body.sorgulama_tipi) === TO_CONFIRM ? isToConfirm : isOpen)
      .filter((order) => isInPeriod(order, body));
    const data = orderBook
      .list(found)
      .map((order) => [
        ...orderHead(order),
        Number(order.sip_depo_no),
        books.find('DEPOLAR', text(order.sip_depo_no))?.depo_adi,
      ]);
    return { status: 1, data };
  }

  // Each row is the common line head followed by three values whose places matter: null, the
  // barcode and the tax rate. A tax id that isn't in VERGILER gives rate 0.
  function details({ body }: Call): Json {
    const data = orderBook
      .named(['sube'], body.seri_no, body.sira_no)
      .flatMap((order) =>
        order.lines.map((line) => [
          ...lineHead(books, order, line),
          null,
          line.satir.barkod,
          VERGILER.find(({ id }) => id === number(line.satir.vergi_id))?.kdv_oran ?? 0,
        ]),
      );
    return { status: 1, data };
  }

  // Gives the first objection, or undefined when both warehouses pass. The source is checked
  // before the target, and equal ones are refused because the shipment would take out and put back
  // the same goods.
  function checkWay({ depoid_kaynak: source, depoid_hedef: target }: Json) {
    if (text(source) === text(target)) return 'source is target';
    return checkWarehouse(books, source) ?? checkWarehouse(books, target);
  }

  const checkOrders = (evrak: Json) =>
    ordersOf(evrak).length === 0 ? 'unknown order' : orderBook.objection(evrak);

  // Writes one transit row for each line with a positive amount. The amount is kept in base units:
  // miktar 3 with birim_katsayi 12 becomes 36. The evrak's target is the transit warehouse here,
  // so the branch that finally receives the goods has to come in separately.
  function enterTransit(evrak: Json, branch: unknown): void {
    for (const satir of list(evrak.stok_listesi).filter(({ miktar }) => number(miktar) > 0)) {
      const id = ++transitId;
      const row = books.put('NAKLIYE_STOKLAR', {
        id,
        stok_kodu: text(satir.stok_kodu),
        birim_pntr: number(satir.birim_id),
        miktar: number(satir.miktar) * number(satir.birim_katsayi),
        giris_depo_no: number(branch),
        cikis_depo_no: number(evrak.depoid_kaynak),
        nakliye_depo_no: number(evrak.depoid_hedef),
        nakliye_durumu: 0,
        nakliye_durum_cihaz: 0,
        firma_no: 1,
      });
      // Set on the stored row as well, so that its id is the counter's, whatever put gave it.
      row.id = id;
    }
  }

  function ship(evrak: Json): void {
    const orders = ordersOf(evrak);
    const flag = number(evrak.dsevk_siparis_kontrol_flg);
    moveLines(books, evrak, evrak.depoid_kaynak, -1);
    moveLines(books, evrak, evrak.depoid_hedef, 1);
    // The evrak doesn't name the branch when it ships to transit, so it is taken from the first
    // order found.
    if (text(evrak.depoid_hedef) === NAKLIYE_DEPO) enterTransit(evrak, orders[0]?.sip_depo_no);
    orderBook.deliver(evrak);
    for (const order of orders) {
      // Overwritten by each shipment: with any other flag the order counts as not closed, even if
      // an earlier shipment had closed it. Clearing `confirmed` brings it back into the branch's
      // list once something is delivered.
      order.closed = flag === SEVK_ONAYLI_TMM || flag === SUBE_ONAYLI_SUNUM;
      order.confirmed = false;
    }
  }

  /** In an order that is opened again, whatever was not accepted is still to be shipped. */
  function confirm(evrak: Json): void {
    // Only SUBE_ONAYLI_TMM closes the order; any other flag opens it again, though still as
    // confirmed.
    const closed = number(evrak.dsevk_siparis_kontrol_flg) === SUBE_ONAYLI_TMM;
    for (const order of ordersOf(evrak)) Object.assign(order, { closed, confirmed: true });
    for (const { satir, line } of closed ? [] : orderBook.against(evrak)) {
      // Replaces the shipped amount with the accepted one: with 8 shipped and 6 accepted,
      // delivered falls to 6, and 2 more can be shipped. A line without a counterpart in the order
      // is passed over, and a closed order keeps its amounts.
      if (line) line.delivered = number(satir.miktar);
    }
  }

  return {
    methods: {
      online_sube_siparisler_v2: textMethod(waiting),
      online_sube_siparis_detaylar: textMethod(details),
    },
    steps: {
      8: documentStep(journal, {
        tip: O_EVRAK_TIPI.SUBE_SIPARIS,
        objection: (evrak) => checkLines(books, evrak) ?? checkWay(evrak),
        book: (evrak) => orderBook.place('sube', evrak),
      }),
      16: documentStep(journal, {
        tip: O_EVRAK_TIPI.PLANLI_DEPO_SEVK,
        // The checks run from left to right and stop at the first objection, so nothing is booked
        // unless all three pass.
        objection: (evrak) => checkLines(books, evrak) ?? checkWay(evrak) ?? checkOrders(evrak),
        book: ship,
      }),
      27: documentStep(journal, {
        tip: O_EVRAK_TIPI.SUBE_SIPARIS_TESLIM_ONAY,
        objection: checkOrders,
        book: confirm,
      }),
    },
  } satisfies Subject;
}
