import { type Books, timeText } from './books';
import { round } from './data/numbers';
import type { Order, OrderLine } from './orderBook';
import { type Json, number, text, withComma } from './values';

/* Orders and their lines travel as lists of values. All kinds of them begin alike. */

export function isInPeriod({ tarih }: Order, body: Json): boolean {
  const day = timeText(tarih).slice(0, 10);
  return day >= text(body.baslangic_tarihi) && day <= (text(body.bitis_tarihi) || '9999');
}

export const orderHead = ({ seri_no, sira_no, tarih }: Order) => [
  seri_no,
  sira_no,
  `/Date(${tarih.getTime()})/`,
];

/** Positions 0 to 17. Quantities are sent as texts with a comma, and factors as the stock card has them. */
export function lineHead(books: Books, order: Order, line: OrderLine) {
  const { satir } = line;
  const stok_kodu = text(satir.stok_kodu);
  const item = books.find('STOKLAR', stok_kodu);
  return [
    line.id,
    order.lines.indexOf(line),
    stok_kodu,
    item?.stok_adi,
    satir.birim_id,
    ...([1, 2, 3, 4] as const).flatMap((n) => [
      item?.[`birim${n}_adi`],
      item?.[`birim${n}_katsayi`],
    ]),
    withComma(line.ordered),
    withComma(line.delivered),
    books.find('stok_miktar', stok_kodu, order.depo_no)?.miktar ?? 0,
    satir.fiyat,
    satir.fiyat_liste_no,
  ];
}

const RATES = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const;

/** The ten discounts of a line, one on the other. Where a row has room for fewer, its last stands for all behind it. */
export function rates({ satir }: OrderLine, room: 5 | 10): number[] {
  const all = [...RATES, 'AraToplam'].map((n) => number(satir[`iskonto_oran${n}`]) || 0);
  const left = all.slice(room - 1).reduce((rest, rate) => rest * (1 - rate / 100), 1);
  const last = round(100 * (1 - left), 8);
  return RATES.map((n) => (n < room ? (all[n - 1] ?? 0) : n === room ? last : 0));
}

/** Positions 0 to 32 of a line with a price. */
export const tradeHead = (
  books: Books,
  order: Order,
  line: OrderLine,
  discounts: readonly number[] = rates(line, 5),
) => [
  ...lineHead(books, order, line),
  line.satir.doviz_cinsi,
  line.satir.doviz_kuru,
  ...discounts.slice(0, 5),
  // The amounts of those discounts, and behind the VAT's id its amount: no terminal reads them.
  ...[0, 0, 0, 0, 0],
  line.satir.vergi_id,
  0,
  '',
];
