import * as v from 'valibot';
import { formatYYYYMMDD } from '../../base/dates';
import { debug_decompress } from '../../base/rows';
import { anyList, asNumber, asText, numberOrText, read } from '../../base/schemas';
import { TICARET_TURU } from '../../document/types';
import { readReply } from '../../domain/reply';
import type { Text } from '../../languages';
import { connectionType } from '../../platform/device';
import { cachedData } from '../../store/referenceCache';
import { kickPelmorUser } from '../account/account';
import { identity, postToBackOffice } from '../request';
import { texts } from './texts';

// The user waits in front of a dialog.
const QUERY_TIMEOUT = 60_000;
const MESSAGE_TIMEOUT = 15_000;

/** Which orders are asked for. */
export const SIP_TIPI = { MUSTERI: 0, SATINALMA: 1, PAZARYERI: 2 } as const;
export type SIP_TIPI = (typeof SIP_TIPI)[keyof typeof SIP_TIPI];

/** What the search panel of an order page holds. */
export interface OrderFilter {
  /** YYYY-MM-DD, both days included; empty: without that limit. */
  baslangic_tarihi: string;
  bitis_tarihi: string;
  /** Empty: all customers. */
  cari_kodu: string;
  depo_no: string;
}

/** An open order or quotation at the back office. */
export interface OnlineOrder {
  seri_no: string;
  sira_no: number | string;
  /** YYYY-MM-DD */
  tarih: string;
  cari_kodu: string;
  cari_adi: string;
  ticaret_turu: TICARET_TURU;
  /** The trade flag as the server sent it. */
  vergiKimlikNo: unknown;
  /** Quotations have none. */
  sorumluluk_merkezi: string;
  doviz_id: number;
  kur_carpani: number;
}

const OrderRow = v.object({
  seri_no: asText,
  sira_no: numberOrText,
  tarih: v.pipe(asText, v.transform(readNetDate)),
  cari_kodu: asText,
  cari_adi: asText,
  vergiKimlikNo: v.optional(v.unknown()),
  sorumluluk_merkezi: asText,
  doviz_id: asNumber,
  kur_carpani: asNumber,
});
/** Each row is a list of values in a fixed order. */
const RowsReply = v.object({ status: v.unknown(), data: anyList });

const HEAD = ['seri_no', 'sira_no', 'tarih', 'cari_kodu', 'cari_adi', 'vergiKimlikNo'];
const MONEY = ['doviz_id', 'kur_carpani'];
const QUOTATION_COLUMNS = [...HEAD, ...MONEY];
const ORDER_COLUMNS = [...HEAD, 'sorumluluk_merkezi', ...MONEY];

export type OrderSearch =
  | { outcome: 'found'; orders: OnlineOrder[] }
  /** Refused: no request was made. Failed includes a search that found nothing. */
  | { outcome: 'refused' | 'failed'; message: Text }
  | { outcome: 'signedOut' };

/** The open orders that match the filter. */
export const online_siparis_getir = (
  sip_tipi: SIP_TIPI,
  filter: OrderFilter,
): Promise<OrderSearch> =>
  query('online_siparisler', { ...filter, sip_tipi }, ORDER_COLUMNS, texts.noOpenOrders);

/** The same for open quotations. */
export const online_teklif_getir = (filter: OrderFilter): Promise<OrderSearch> =>
  query('online_teklifler', { ...filter }, QUOTATION_COLUMNS, 'Bekleyen teklif bulunamadı');

async function query(
  method: string,
  filter: OrderFilter & { sip_tipi?: SIP_TIPI },
  columns: readonly string[],
  noneFound: Text,
): Promise<OrderSearch> {
  if (connectionType() === 'none') return { outcome: 'refused', message: texts.ordersOffline };
  if (!filter.depo_no) return { outcome: 'refused', message: texts.warehouseRequired };
  const { kullanici_adi, parola, cloudUri } = identity();
  const { baslangic_tarihi, bitis_tarihi, cari_kodu, depo_no, sip_tipi } = filter;
  const body = {
    kullanici_adi,
    parola,
    baslangic_tarihi,
    bitis_tarihi,
    cari_kodu,
    depo_no,
    sip_tipi,
    cloudUri,
  };
  let payload: unknown;
  try {
    payload = await postToBackOffice(method, body, { timeout: QUERY_TIMEOUT });
  } catch {
    return { outcome: 'failed', message: texts.serverUnreachable };
  }

  const reply = readReply(payload, RowsReply);
  if (reply.userRefused) {
    await kickPelmorUser(true);
    return { outcome: 'signedOut' };
  }
  const rows = reply.status === 1 && reply.body?.data;
  if (!rows) return { outcome: 'failed', message: texts.unidentifiedError };
  if (rows.length === 0) return { outcome: 'failed', message: noneFound };
  return {
    outcome: 'found',
    orders: debug_decompress(columns, rows.filter(Array.isArray)).map(readOrder),
  };
}

function readOrder(row: Record<string, unknown>): OnlineOrder {
  const { vergiKimlikNo, ...order } = v.parse(OrderRow, row);
  return {
    ...order,
    ticaret_turu: Number(vergiKimlikNo) === 1 ? TICARET_TURU.TOPTAN : TICARET_TURU.PERAKENDE,
    vergiKimlikNo,
    doviz_id: order.doviz_id || (cachedData.ANA_DOVIZ?.id ?? 0),
    kur_carpani: order.kur_carpani || 1,
  };
}

/** /Date(1700000000000+0300)/ as the day that it is here; the time zone in it changes nothing. */
function readNetDate(value: string): string {
  const milliseconds = /^\/Date\((-?\d+)/.exec(value)?.[1];
  return milliseconds === undefined ? '' : formatYYYYMMDD(new Date(Number(milliseconds)));
}

const Message = v.object({ tip: asNumber, id: numberOrText, metin: asText });
/** A message of the back office for this user; `tip` is a TERMINAL_MESAJ_TIP. */
export type TerminalMessage = v.InferOutput<typeof Message>;

const MESSAGE_COLUMNS = ['tip', 'id', 'metin'];

const postMessageCall = (method: string, more: Record<string, unknown> = {}): Promise<unknown> => {
  const { cloudUri, kullanici_adi } = identity();
  return postToBackOffice(
    method,
    { cloudUri, kullanici_adi, ...more },
    { timeout: MESSAGE_TIMEOUT },
  );
};

/** The user's unconfirmed messages; an empty list on any failure. */
export async function mesaj_bildirim_getir(): Promise<TerminalMessage[]> {
  try {
    const reply = read(RowsReply, await postMessageCall('pelmor_terminal_mesajlari_getir'));
    if (!reply?.status) return [];
    return v.parse(
      v.array(Message),
      debug_decompress(MESSAGE_COLUMNS, reply.data.filter(Array.isArray)),
    );
  } catch {
    return [];
  }
}

/** False when the server was not reached: the message then comes again. */
export async function mesaj_okundu_isaretle(mesaj_id: number | string): Promise<boolean> {
  try {
    await postMessageCall('pelmor_terminal_mesaj_okundu_isaretle', { mesaj_id });
    return true;
  } catch (error) {
    console.error(`Message ${mesaj_id} was not marked as read`, error);
    return false;
  }
}
