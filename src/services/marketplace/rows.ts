/*
 * Schemas that turn the back office's rows, in which a column is known by its position alone, into
 * records with named members. `positional` ties names to indexes, `each` decodes row by row, and
 * `fromRows` makes a schema of the whole list, ready to be applied to the data of a reply.
 */
import * as v from 'valibot';
import { sortableDate } from '../../base/dates';
import { anyList, asNumber, asRate, asText, numberOrText } from '../../base/schemas';
import type { SiparisDurumu } from '../../document/marketplace';
import { TRADE_LINE, traded } from '../../sync/online/orderLines';
import { readable } from '../../sync/online/readable';
import { positional } from '../../sync/online/rows';

/**
 * Null or missing data counts as no rows, so it gives an empty result and not a mismatch.
 */
const fromRows = <Result>(read: (rows: unknown[]) => Result) =>
  v.pipe(v.nullish(anyList, []), v.transform(read));
/**
 * A row that is no list makes `v.parse` throw inside `readable`. Such a row is left out, so the
 * result can be shorter than `rows`.
 */
const each =
  <Row>(decode: (values: unknown[]) => Row) =>
  (rows: readonly unknown[]) =>
    readable(rows, (row) => decode(v.parse(anyList, row)));

const asTime = v.pipe(
  asText,
  v.transform((text) => sortableDate(text) ?? ''),
);

const listRow = positional({
  seri: [0, asText],
  sira: [1, numberOrText],
  sip_tarih: [2, asTime],
  cari_kodu: [3, asText],
  cari_adi: [4, asText],
  sip_kaynak: [5, asNumber],
  /** Of an order its version, of a return its id. */
  sip_guid: [6, asText],
  sip_no: [7, asText],
  sip_tutar: [8, asNumber],
  picker: [9, asText],
  sip_id: [10, numberOrText],
  iade: [12, asNumber],
});

function waitingOrder(values: unknown[]) {
  const { seri, sira, picker, iade, ...order } = listRow(values);
  return {
    siparis_seri_no: [seri],
    siparis_sira_no: [sira],
    ...order,
    sip_toplayan_adi: picker || null,
    is_iade: iade === 1,
  };
}

/** An order or a return that waits at the back office. */
export type SiparisBilgileri = ReturnType<typeof waitingOrder>;

/**
 * Compares as numbers, which puts 9 before 10; as text, 10 would come first.
 */
export const WaitingOrders = fromRows((rows) =>
  each(waitingOrder)(rows).sort((a, b) => Number(a.sip_no) - Number(b.sip_no)),
);

const orderRow = traded(
  positional({
    ...TRADE_LINE,
    sip_barkod: [33, asText],
    resim_yolu: [38, asText],
    pazaryeri_katsayi: [39, asRate],
    kategori_adi: [40, asText],
    kategori_id: [41, numberOrText],
    claimItemId: [45, numberOrText],
  }),
);

/** A line of an order, or an item that a customer wants to return. Its price is that of a base unit. */
export type OrderRow = ReturnType<typeof orderRow>;

/**
 * If one of five rows can't be decoded, `satirlar` has four and `eksik_satir_var` is true, so the
 * caller can tell that the list is incomplete.
 */
export const OrderRows = fromRows((rows) => {
  const satirlar = each(orderRow)(rows);
  return { satirlar, eksik_satir_var: satirlar.length < rows.length };
});

/**
 * An unreadable `sip_tutar` becomes undefined instead of failing the row, so `sip_guid` is still
 * read.
 */
const version = positional({
  sip_guid: [0, asText],
  sip_tutar: [1, v.fallback(v.optional(asNumber), undefined)],
});
const openLine = positional({
  stok_kodu: [2, asText],
  birim_id: [3, asNumber],
  miktar: [4, asNumber],
  teslim_miktar: [5, asNumber],
  sip_id: [6, numberOrText],
  sip_barkod: [7, asText],
});

/**
 * The first row is read twice: columns 0 and 1 as the version, the later ones as a line. When
 * there is no such row, `version([])` supplies the members. `satir_sayisi` counts the rows as
 * received, so it can exceed the length of `satirlar`.
 */
export const OrderState = fromRows(
  (rows): SiparisDurumu => ({
    ...(each(version)(rows.slice(0, 1))[0] ?? version([])),
    satir_sayisi: rows.length,
    satirlar: each(openLine)(rows),
  }),
);
