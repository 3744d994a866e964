/*
 * Finds open orders, quotations and branch orders at the back office and returns their heads,
 * without the lines. Each exported query describes itself as a `Search`; `search` refuses it when
 * there is no connection or a warehouse is missing, and otherwise leaves the request and the
 * decoding to `askRows`. The decoders take the main currency and missing rates from `cachedData`
 * at the moment a row is read, so the result depends on the reference data then loaded.
 */
import * as v from 'valibot';
import { sortableDate } from '../../base/dates';
import type { Numeral } from '../../base/numbers';
import { asNumber, asText, numberOrText } from '../../base/schemas';
import { TICARET_TURU } from '../../document/types';
import type { Text } from '../../languages';
import { words } from '../../languages/words';
import { connectionType } from '../../platform/device';
import { cachedData } from '../../store/referenceCache';
import { signed } from '../request';
import { type Answer, askRows, type Decoder, failIfEmpty, positional, rateOf } from './rows';
import { texts } from './texts';

/** Which orders are asked for. */
export const SIP_TIPI = { MUSTERI: 0, SATINALMA: 1, PAZARYERI: 2 } as const;
export type SIP_TIPI = (typeof SIP_TIPI)[keyof typeof SIP_TIPI];

/** What the branch orders that are asked for wait for. */
export const SORGULAMA_TIPI = { SEVK: 0, TESLIM_ONAY: 2 } as const;
export type SORGULAMA_TIPI = (typeof SORGULAMA_TIPI)[keyof typeof SORGULAMA_TIPI];

/** YYYY-MM-DD, both days included; empty: without that limit. */
interface Period {
  baslangic_tarihi: string;
  bitis_tarihi: string;
}

interface OrderFilter extends Period {
  /** Empty: all customers. */
  cari_kodu: string;
  depo_no: string;
}

interface BranchFilter extends Period {
  /** The warehouse that has ordered, and the one that supplies it. */
  sip_depo_no: string;
  depo_no: string;
}

/**
 * A date that `sortableDate` can't make out becomes an empty text, so it doesn't cost the user the
 * whole order.
 */
const asDay = v.pipe(
  asText,
  v.transform((text) => sortableDate(text)?.slice(0, 10) ?? ''),
);

const HEAD = {
  seri_no: [0, asText],
  sira_no: [1, numberOrText],
  tarih: [2, asDay],
} as const;

/** Anything but 1 may stand here, also a tax number. */
const tradeType = v.pipe(
  asText,
  v.transform(
    (flag): TICARET_TURU => (Number(flag) === 1 ? TICARET_TURU.TOPTAN : TICARET_TURU.PERAKENDE),
  ),
);
/** Under MIKROV16 its id is a text. */
const currency = v.pipe(
  numberOrText,
  v.transform((id) => (Number(id) === 0 ? (cachedData.ANA_DOVIZ?.id ?? 0) : id)),
);

/**
 * `money` is the position of the currency, and the rate stands right after it. Quotations have
 * them at 6 and 7, orders at 7 and 8, because sorumluluk_merkezi takes position 6 there.
 */
const withCustomer = (money: number) =>
  ({
    ...HEAD,
    cari_kodu: [3, asText],
    cari_adi: [4, asText],
    ticaret_turu: [5, tradeType],
    doviz_id: [money, currency],
    kur_carpani: [money + 1, asNumber],
  }) as const;

const withRate =
  <Row extends { doviz_id: Numeral; kur_carpani: number }>(decode: Decoder<Row>): Decoder<Row> =>
  (values) => {
    // The row is decoded first because the rate depends on doviz_id, in which 0 has by then been
    // replaced by the main currency's id.
    const row = decode(values);
    return { ...row, kur_carpani: rateOf('id', row.doviz_id, row.kur_carpani) };
  };

const online_teklif_satiri = withRate(positional(withCustomer(6)));
const online_siparis_satiri = withRate(
  positional({ ...withCustomer(7), sorumluluk_merkezi: [6, asText] }),
);
const branchHead = positional({ ...HEAD, depo_no: [3, numberOrText], depo_adi: [4, asText] });
/**
 * A warehouse without a name is shown by its number: depo_no 4 with a blank name gives '4'.
 */
const online_sube_siparis_satiri = (values: readonly unknown[]) => {
  const row = branchHead(values);
  return { ...row, depo_adi: row.depo_adi.trim() || String(row.depo_no) };
};

/** An open quotation, and what an order of a customer or for a supplier has besides. */
export type OnlineQuotation = ReturnType<typeof online_teklif_satiri>;
export type OnlineOrder = ReturnType<typeof online_siparis_satiri>;
/** An order of a branch. Its warehouse is the one that has ordered. */
export type BranchOrder = ReturnType<typeof online_sube_siparis_satiri>;

/**
 * `warehouses` are the numbers that must be filled in before anything is sent. `offline` and
 * `none` replace the usual messages for no connection and for an empty result.
 */
interface Search<Order> {
  method: string;
  body: object;
  decode: Decoder<Order>;
  warehouses: readonly string[];
  offline?: Text;
  none?: Text;
}

async function search<Order>(query: Search<Order>): Promise<Answer<Order>> {
  const { offline = texts.ordersOffline, none = texts.noOpenOrders } = query;
  // Checked before the warehouses, so a user without a connection is told of that first.
  if (connectionType() === 'none') return { outcome: 'refused', message: offline };
  if (query.warehouses.includes('')) {
    return { outcome: 'refused', message: texts.warehouseRequired };
  }
  // Unreadable rows are already left out here, so a reply with nothing but such rows also ends
  // with the message `none`.
  return failIfEmpty(await askRows(query.method, query.body, query.decode), none);
}

/**
 * Only the warehouse is required: an empty cari_kodu passes and asks for all customers.
 */
export const online_siparis_getir = (sip_tipi: SIP_TIPI, filter: OrderFilter) =>
  search({
    method: 'online_siparisler',
    body: signed({ ...filter, sip_tipi }),
    decode: online_siparis_satiri,
    warehouses: [filter.depo_no],
  });

export const online_teklif_getir = (filter: OrderFilter) =>
  search({
    method: 'online_teklifler',
    body: signed(filter),
    decode: online_teklif_satiri,
    warehouses: [filter.depo_no],
    none: 'Bekleyen teklif bulunamadı',
  });

/**
 * This method expects its body inside onlineSubeSiparisRequest, with sorgulama_tipi beside the
 * signed filter. Both warehouses have to be given.
 */
export const online_sube_siparis_getir = (sorgulama_tipi: SORGULAMA_TIPI, filter: BranchFilter) =>
  search({
    method: 'online_sube_siparisler_v2',
    body: { onlineSubeSiparisRequest: { ...signed(filter), sorgulama_tipi } },
    decode: online_sube_siparis_satiri,
    warehouses: [filter.depo_no, filter.sip_depo_no],
    offline: words.noInternet,
  });
