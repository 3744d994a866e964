/*
 * Reads the lines of branch orders, trade orders and quotations from the lists of values that the
 * back office sends. A position table says where each member stands, `positional` makes a decoder
 * of it, and `withUnit` or `traded` adds what has to be worked out from several values. `linesOf`
 * ties such a decoder to a server method, and `askRows` sends the query and applies the decoder
 * row by row. A row for which a decoder throws a schema error or `UnusableRow` is left out and
 * published, while the others are still returned.
 */
import * as v from 'valibot';
import type { Numeral } from '../../base/numbers';
import { asDiscount, asNumber, asText, numberOrText } from '../../base/schemas';
import { signed } from '../request';
import { type Answer, askRows, type Decoder, positional, rateOf, unitsFrom } from './rows';

/** Series and numbers of orders, side by side. */
export interface OrderNumbers {
  siparis_seri_no: readonly string[];
  siparis_sira_no: readonly Numeral[];
}

/** As the device keeps barcodes, and scanners read them. */
const asBarcode = v.pipe(
  asText,
  v.transform((barkod) => barkod.trim()),
);

/** What only informs: an unreadable one keeps nobody from the goods. */
const asFigure = v.fallback(asNumber, 0);

/** How the lines of all orders begin. */
const LINE = {
  sip_id: [0, numberOrText],
  sip_satir_no: [1, numberOrText],
  stok_kodu: [2, asText],
  stok_adi: [3, asText],
  birim_id: [4, asNumber],
  ordered: [13, asNumber],
  delivered: [14, asNumber],
  depodaki_miktar: [15, asFigure],
  fiyat: [16, asNumber],
  fiyat_liste_no: [17, asFigure],
} as const;

export const TRADE_LINE = {
  ...LINE,
  doviz_cinsi: [18, numberOrText],
  doviz_kuru: [19, asNumber],
  iskonto_oran1: [20, asDiscount],
  iskonto_oran2: [21, asDiscount],
  iskonto_oran3: [22, asDiscount],
  iskonto_oran4: [23, asDiscount],
  iskonto_oran5: [24, asDiscount],
  vergi_id: [30, numberOrText],
  ambar_adresi: [32, asText],
  barkod: [33, asBarcode],
  beden_kodu: [34, asText],
  beden_id: [35, asNumber],
  renk_kodu: [36, asText],
  renk_id: [37, asNumber],
} as const;

/**
 * Positions 5 to 12 hold the four pairs of unit name and factor, which is why LINE jumps from 4 to
 * 13. With birim_id 2 the name is read at 7 and the factor at 8.
 */
const unitOf = unitsFrom(5);

interface OrderedItem {
  stok_kodu: string;
  stok_adi: string;
  birim_id: number;
}

/**
 * The unit needs both the decoded birim_id and the raw values, so this wraps the decoder instead
 * of working on its result.
 */
const withUnit =
  <Row extends OrderedItem>(decode: Decoder<Row>) =>
  (values: readonly unknown[]) => {
    const row = decode(values);
    // Nobody could tell which item a line without a name is for.
    const stok_adi = row.stok_adi.trim() || row.stok_kodu;
    return { ...row, stok_adi, ...unitOf(row.birim_id, values) };
  };

/** Lines that are priced, in a currency. */
export const traded = <Row extends OrderedItem & { doviz_cinsi: Numeral; doviz_kuru: number }>(
  decode: Decoder<Row>,
) =>
  withUnit((values) => {
    // Lines name their currency by kur_no, order heads by id. A rate above 0 is kept; otherwise
    // the device's own is looked up.
    const row = decode(values);
    return { ...row, doviz_kuru: rateOf('kur_no', row.doviz_cinsi, row.doviz_kuru) };
  });

const linesOf =
  <Row>(method: string, decode: Decoder<Row>) =>
  ({ siparis_seri_no: seri_no, siparis_sira_no: sira_no }: OrderNumbers): Promise<Answer<Row>> =>
    askRows(method, signed({ seri_no, sira_no }), decode);

export const tradeLine = traded(positional(TRADE_LINE));
/**
 * From position 18 on a branch line differs from a trade line: 18 is the ambar_adresi here but the
 * currency there. So this builds on LINE, not on TRADE_LINE.
 */
const branchLine = withUnit(
  positional({
    ...LINE,
    // Nobody pays for what goes to a branch.
    fiyat: [16, v.fallback(v.pipe(asNumber, v.minValue(0)), 0)],
    ambar_adresi: [18, asText],
    barkod: [19, asBarcode],
    kdv: [20, asFigure],
  }),
);

export type TradeLine = ReturnType<typeof tradeLine>;
export type BranchLine = ReturnType<typeof branchLine>;

export const online_sube_siparis_detaylar = linesOf('online_sube_siparis_detaylar', branchLine);

export const supplierOrderRows = linesOf('online_siparis_detaylar2', tradeLine);

/**
 * The same server method as for suppliers, but read further: positions 38 to 42 bring the
 * discounts to ten.
 */
export const customerOrderRows = linesOf(
  'online_siparis_detaylar2',
  traded(
    positional({
      ...TRADE_LINE,
      iskonto_oran6: [38, asDiscount],
      iskonto_oran7: [39, asDiscount],
      iskonto_oran8: [40, asDiscount],
      iskonto_oran9: [41, asDiscount],
      iskonto_oran10: [42, asDiscount],
      discountFlag: [43, asText],
    }),
  ),
);

/**
 * Here 38 and 39 are the series and number, where customer orders have discounts 6 and 7.
 */
export const online_teklif_detaylar = linesOf(
  'online_teklif_detaylar',
  traded(positional({ ...TRADE_LINE, sip_seri_no: [38, asText], sip_sira_no: [39, numberOrText] })),
);
