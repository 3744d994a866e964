/*
 * Makes orders and returns out of the wholesaler's own goods and turns them into the rows that
 * terminals read. `createOrder` looks each wanted barcode up, takes its product card and prices it
 * with `panelPrice`. The row functions then lay an order out by position: `listRow` for the list,
 * `lineRow` for the details of a line and `stateRows` for a refresh. An order's lines can change
 * later, so totals are worked out anew each time and never stored.
 */
import { ENTEGRASYON_TIP, SIP_KAYNAK } from '../../src/domain/enums';
import { birimId } from '../backOffice/data/company';
import { cariKodu } from '../backOffice/data/customers';
import { at, round } from '../backOffice/data/numbers';
import type { Row } from '../backOffice/data/rows';
import type { BackOfficeUser } from '../backOffice/data/users';
import { GRUPLAR, VERGILER } from '../backOffice/data/words';
import type { Office } from '../backOffice/subject';
import { number, text } from '../backOffice/values';

/* The orders and returns of the marketplaces, and the rows in which they travel. */

export interface OrderLine {
  id: number;
  card: Row<'STOKLAR'>;
  barkod: string;
  /**
   * Counts single pieces and not packs: two packs of 6 are 12. The price applies to one of these
   * pieces as well.
   */
  miktar: number;
  /** With VAT. */
  fiyat: number;
  /** So many are sold as one. */
  pack: number;
}

export interface Order {
  id: number;
  no: string;
  kaynak: number;
  isReturn: boolean;
  /** An order gets a new one with every change. */
  guid: string;
  time: Date;
  cari_kodu: string;
  lines: OrderLine[];
  /**
   * Missing until someone claims the order, and again after a partial cancellation.
   */
  holder?: { kullanici_adi: string; tam_adi: string } | undefined;
  /** How it ended; it waits as long as it has not. */
  end?: string;
}

const SOURCES = [SIP_KAYNAK.TRENDYOL_HM, SIP_KAYNAK.GETIR, SIP_KAYNAK.TRENDYOL_MP];

export const totalOf = ({ lines }: Order): number =>
  round(lines.reduce((sum, { miktar, fiyat }) => sum + miktar * fiyat, 0));

/** The shelf price and a fifth more. */
export function panelPrice({ wholesaler }: Office, stok_kodu: unknown): number {
  const listed = wholesaler
    .rows('STOK_SATIS_FIYAT_LISTELERI')
    .find((row) => row.stok_kodu === stok_kodu);
  // A product without a listed price counts as 10 and so costs 12 here.
  return round(Number(listed?.fiyat ?? 10) * 1.2, 1);
}

/** What a customer asks for. */
export type Wanted = Pick<OrderLine, 'barkod' | 'miktar' | 'pack'>;

/** The same number always gives the same goods: two pieces, a pack of six, and every other time a kilo. */
function sampleGoods(office: Office, id: number): Wanted[] {
  const codes = office.wholesaler.rows('BARKOD_TANIMLARI');
  // Barcodes that belong to a colour are left out.
  const pieces = codes.filter(({ birim, renk }) => birim === birimId('ADET') && !renk);
  const weighed = codes.filter(({ bar_kodu }) => /^27\d{5}$/.test(text(bar_kodu)));
  // The places in the list depend only on the number: order 1 asks for pieces 0 and 22, order 2
  // for 14 and 36. Even numbers also get a weighed item, if the wholesaler has one.
  return [
    { code: at(pieces, (id - 1) * 14), miktar: 2, pack: 1 },
    { code: at(pieces, id * 14 + 8), miktar: 12, pack: 6 },
    ...(id % 2 === 0 && weighed.length > 0 ? [{ code: at(weighed, id), miktar: 2, pack: 1 }] : []),
  ].map(({ code, ...line }) => ({ ...line, barkod: text(code.bar_kodu) }));
}

export function createOrder(
  office: Office,
  id: number,
  isReturn: boolean,
  wanted = sampleGoods(office, id),
): Order {
  const lines = wanted.flatMap((line, n) => {
    // A barcode without a product card is dropped, so an order can have fewer lines than were
    // wanted, or none.
    const stok_kodu = text(office.books.find('BARKOD_TANIMLARI', line.barkod)?.stok_kodu);
    const card = office.books.find('STOKLAR', stok_kodu);
    return card ? { ...line, id: id * 10 + n, card, fiyat: panelPrice(office, stok_kodu) } : [];
  });
  const kaynak = at(SOURCES, id - 1);
  const no = String(9_104_000 + id);
  return {
    id,
    no,
    kaynak,
    isReturn,
    guid: crypto.randomUUID(),
    time: new Date(),
    cari_kodu: cariKodu(id % 10),
    lines,
  };
}

/**
 * Terminals read these values by position, so the order and the nulls must stay. The holder's full
 * name is null while nobody has claimed the order, and the last value marks a return.
 */
export const listRow = ({ books }: Office, order: Order): unknown[] => [
  'PZR',
  order.id,
  `/Date(${order.time.getTime()})/`,
  order.cari_kodu,
  books.find('CARI_HESAPLAR', order.cari_kodu)?.cari_adi ?? '',
  order.kaynak,
  order.guid,
  order.no,
  totalOf(order),
  order.holder?.tam_adi ?? null,
  order.id,
  null,
  order.isReturn ? 1 : 0,
];

/** Only KX4 names the prices with their VAT. */
export function lineRow(
  user: BackOfficeUser,
  { id, card, barkod, miktar, fiyat, pack }: OrderLine,
  n: number,
): unknown[] {
  // A rate that isn't in the table counts as 0, which leaves the price as it is. With 20 percent,
  // a price of 12 goes out as 10 to users who get it without VAT.
  const vat = VERGILER.find((it) => it.id === card.perakende_kdv)?.kdv_oran ?? 0;
  const isGross = (number(user.entegrasyon_tipi) || 0) === ENTEGRASYON_TIP.KX4;
  const columns = {
    0: id,
    1: n,
    2: card.stok_kodu,
    3: card.stok_adi,
    4: 1,
    5: card.birim1_adi,
    6: 1,
    7: card.birim2_adi,
    8: card.birim2_katsayi,
    13: miktar,
    14: 0,
    15: 0,
    16: isGross ? fiyat : round(fiyat / (1 + vat / 100), 8),
    17: 1,
    18: 1,
    19: 1,
    30: card.perakende_kdv,
    33: barkod,
    39: pack,
    40: GRUPLAR.find(({ kod }) => kod === card.stok_alt_grup_kodu)?.ad,
    41: card.stok_alt_grup_kodu,
    45: `claim-${id}`,
  };
  // The keys above are positions: they fill 46 places, 0 to 45, and those not named stay null.
  return Object.assign(Array(46).fill(null), columns);
}

/**
 * One row per line, each repeating the order's guid and total. A terminal can thus see from any
 * row whether its copy is out of date.
 */
export const stateRows = (order: Order): unknown[][] =>
  order.lines.map(({ id, card, barkod, miktar }) => [
    order.guid,
    totalOf(order),
    card.stok_kodu,
    1,
    miktar,
    '0',
    id,
    barkod,
  ]);
