import { type Books, timeText } from './books';
import type { Order, OrderLine } from './orderBook';
import { type Json, text, withComma } from './values';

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

export const rates = ({ satir }: OrderLine, first: number) =>
  [0, 1, 2, 3, 4].map((n) => satir[`iskonto_oran${first + n}`] ?? 0);

/** Positions 0 to 32 of a line with a price. */
export const tradeHead = (books: Books, order: Order, line: OrderLine) => [
  ...lineHead(books, order, line),
  line.satir.doviz_cinsi,
  line.satir.doviz_kuru,
  ...rates(line, 1),
  // The amounts of those discounts, and behind the VAT's id its amount: no terminal reads them.
  ...[0, 0, 0, 0, 0],
  line.satir.vergi_id,
  0,
  '',
];
