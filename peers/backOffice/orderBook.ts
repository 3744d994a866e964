import { ANA_DEPO, ARAC_DEPO, birimId, SUBE_DEPO } from './data/company';
import { at, round } from './data/numbers';
import type { OpenOrder, Wholesaler } from './data/wholesaler';
import { rowNumber } from './guids';
import { type Json, list, number, text } from './values';

export interface OrderLine {
  id: number;
  /** As a terminal writes a line. */
  satir: Json;
  ordered: number;
  delivered: number;
}

export interface Order extends Omit<OpenOrder, 'tip'> {
  tip: OpenOrder['tip'] | 'sube';
  /** Of a branch order: the branch. `depo_no` supplies it. */
  sip_depo_no?: string;
  /** Nothing more is delivered; and, of a branch order, the branch has had its last word. */
  closed?: boolean;
  confirmed?: boolean;
  lines: OrderLine[];
}

export const isOpen = ({ closed, lines }: Order): boolean =>
  !closed && lines.some(({ ordered, delivered }) => delivered < ordered);

/** What may become of orders while a terminal still shows them. Delivered: by somebody else. */
export const FATES = ['changed', 'cancelled', 'delivered'] as const;

export type OrderBook = ReturnType<typeof createOrderBook>;

/** All orders and quotations, and how much of each has been delivered. */
export function createOrderBook(wholesaler: Wholesaler) {
  let orders: Order[] | undefined;
  const lines = new Map<number, OrderLine>();
  let lastLine = 0;
  let listed: readonly Order[] = [];

  function newLine(satir: Json): OrderLine {
    const line = { id: ++lastLine, satir, ordered: number(satir.miktar), delivered: 0 };
    lines.set(line.id, line);
    return line;
  }

  /** Three items, the second by the case where it has one. */
  function sampleLines(order: Omit<Order, 'lines'>): OrderLine[] {
    const items = wholesaler
      .rows('STOKLAR')
      .filter((it) => !it.stok_renk_kodu && it.stok_cins_id === 0);
    return [0, 1, 2].map((n) => {
      const item = at(items, (order.sira_no % 10) + n);
      const { stok_kodu } = item;
      const inCases = n === 1 && Boolean(item.birim2_adi);
      const birim = birimId(text(inCases ? item.birim2_adi : item.birim1_adi));
      const price = wholesaler
        .rows('STOK_SATIS_FIYAT_LISTELERI')
        .find((it) => it.stok_kodu === stok_kodu);
      const barcode = wholesaler
        .rows('BARKOD_TANIMLARI')
        .find((it) => it.stok_kodu === stok_kodu && it.birim === birim);
      return newLine({
        stok_kodu,
        birim_id: inCases ? 2 : 1,
        miktar: inCases ? 2 : 6 * (n + 1),
        fiyat: round(Number(price?.fiyat) * (inCases ? -Number(item.birim2_katsayi) : 1)),
        fiyat_liste_no: price?.sira_no,
        doviz_cinsi: 1,
        doviz_kuru: 1,
        vergi_id: order.toptan ? item.toptan_kdv : item.perakende_kdv,
        barkod: barcode?.bar_kodu,
      });
    });
  }

  function firstOrders(): Order[] {
    const ofBranches = [ANA_DEPO, ANA_DEPO, ARAC_DEPO].map((depo_no, n) => ({
      tip: 'sube' as const,
      seri_no: 'SUSP',
      sira_no: 40 + n,
      tarih: new Date(),
      cari_kodu: '',
      depo_no,
      sip_depo_no: SUBE_DEPO,
      toptan: true,
      sorumluluk_merkezi: '',
      doviz_id: 1,
    }));
    return [...wholesaler.orders, ...ofBranches].map((it) => ({ ...it, lines: sampleLines(it) }));
  }

  /** Made when first asked for, like the tables that they are made from. */
  function all(): Order[] {
    orders ??= firstOrders();
    return orders;
  }

  /** The lines of a document that name a line of an order, each with that one. */
  function against(evrak: Json) {
    const named = list(evrak.stok_listesi).filter(({ sip_id }) => number(sip_id) > 0);
    if (named.length > 0) all();
    return named.map((satir) => ({ satir, line: lines.get(number(satir.sip_id)) }));
  }

  /** The first of several lines is dropped, and one more of each other ordered. */
  function amend(order: Order): void {
    if (order.lines.length > 1) lines.delete(order.lines.shift()?.id ?? 0);
    for (const line of order.lines) line.ordered += 1;
  }

  function cancel(order: Order): void {
    orders = all().filter((it) => it !== order);
    for (const { id } of order.lines) lines.delete(id);
  }

  return {
    all,
    against,

    /** Remembers what a terminal gets to see of the orders. */
    list(found: readonly Order[]): readonly Order[] {
      listed = found;
      return found;
    },
    listed: () => listed,

    /** Happens to the orders that were last listed. */
    befall(fate: (typeof FATES)[number]): void {
      for (const order of listed) {
        if (fate === 'changed') amend(order);
        else if (fate === 'cancelled') cancel(order);
        else for (const line of order.lines) line.delivered = line.ordered;
      }
    },

    /** The orders of some kinds with these series and numbers, side by side. */
    named(tips: readonly Order['tip'][], seriler: unknown, siralar: unknown): Order[] {
      if (!Array.isArray(seriler) || !Array.isArray(siralar)) return [];
      return seriler.flatMap((seri, n) =>
        all().filter(
          ({ tip, seri_no, sira_no }) =>
            tips.includes(tip) && seri_no === text(seri) && sira_no === number(siralar[n]),
        ),
      );
    },

    /** Enters a document of a terminal as an order. */
    place(tip: Order['tip'], evrak: Json): void {
      all().push({
        tip,
        seri_no: text(evrak.seri_no),
        sira_no: number(evrak.sira_no),
        tarih: new Date(`${text(evrak.evrak_tarihi).slice(0, 10)}T12:00`),
        cari_kodu: tip === 'sube' ? '' : text(evrak.cari_kodu),
        depo_no: text(evrak.depoid),
        ...(tip === 'sube' && { sip_depo_no: text(evrak.depoid_hedef) }),
        toptan: number(evrak.ticaret_turu) === 0,
        sorumluluk_merkezi: text(evrak.sorumluluk_merkezi),
        doviz_id: rowNumber(evrak.doviz_id),
        lines: list(evrak.stok_listesi)
          .filter(({ miktar }) => number(miktar) > 0)
          .map(newLine),
      });
    },

    objection: (evrak: Json): string | undefined =>
      against(evrak).every(({ satir, line }) => line?.satir.stok_kodu === satir.stok_kodu)
        ? undefined
        : 'unknown order line',

    deliver(evrak: Json): void {
      for (const { satir, line } of against(evrak)) {
        if (line) line.delivered = round(line.delivered + number(satir.miktar), 4);
      }
    },
  };
}
