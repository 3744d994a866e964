import { formatYYYYMMDD } from '../../base/dates';
import { isRecord, parsePayload, statusOf } from '../../base/payload';
import { debug_decompress } from '../../base/rows';
import { TICARET_TURU } from '../../document/types';
import type { TERMINAL_MESAJ_TIP } from '../../domain/enums';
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

  const reply = parsePayload(payload);
  const status = statusOf(reply);
  if (status === 0) {
    await kickPelmorUser(true);
    return { outcome: 'signedOut' };
  }
  const rows = status === 1 && isRecord(reply) && reply.data;
  if (!Array.isArray(rows)) return { outcome: 'failed', message: texts.unidentifiedError };
  if (rows.length === 0) return { outcome: 'failed', message: noneFound };
  return {
    outcome: 'found',
    orders: debug_decompress(columns, rows.filter(Array.isArray)).map(readOrder),
  };
}

const text = (value: unknown): string =>
  value === undefined || value === null ? '' : String(value);
/** A number or a name, whichever the server uses: it gets it back as it was. */
const asSent = (value: unknown): number | string =>
  typeof value === 'number' ? value : text(value);

function readOrder(row: Record<string, unknown>): OnlineOrder {
  return {
    seri_no: text(row.seri_no),
    sira_no: asSent(row.sira_no),
    tarih: readNetDate(text(row.tarih)),
    cari_kodu: text(row.cari_kodu),
    cari_adi: text(row.cari_adi),
    ticaret_turu: Number(row.vergiKimlikNo) === 1 ? TICARET_TURU.TOPTAN : TICARET_TURU.PERAKENDE,
    vergiKimlikNo: row.vergiKimlikNo,
    sorumluluk_merkezi: text(row.sorumluluk_merkezi),
    doviz_id: Number(row.doviz_id) || (cachedData.ANA_DOVIZ?.id ?? 0),
    kur_carpani: Number(row.kur_carpani) || 1,
  };
}

/** /Date(1700000000000+0300)/ as the day that it is here; the time zone in it changes nothing. */
function readNetDate(value: string): string {
  const milliseconds = /^\/Date\((-?\d+)/.exec(value)?.[1];
  return milliseconds === undefined ? '' : formatYYYYMMDD(new Date(Number(milliseconds)));
}

/** A message of the back office for this user. */
export interface TerminalMessage {
  tip: TERMINAL_MESAJ_TIP;
  id: number | string;
  metin: string;
}

const MESSAGE_COLUMNS = ['tip', 'id', 'metin'];

const postMessageCall = (method: string, more: Record<string, unknown> = {}): Promise<unknown> => {
  const { cloudUri, kullanici_adi } = identity();
  return postToBackOffice(
    method,
    { cloudUri, kullanici_adi, ...more },
    { timeout: MESSAGE_TIMEOUT },
  );
};

/** The messages that this user has not confirmed yet. Whatever goes wrong, it is an empty list. */
export async function mesaj_bildirim_getir(): Promise<TerminalMessage[]> {
  try {
    const reply = await postMessageCall('pelmor_terminal_mesajlari_getir');
    if (!isRecord(reply) || !reply.status || !Array.isArray(reply.data)) return [];
    return debug_decompress(MESSAGE_COLUMNS, reply.data.filter(Array.isArray)).map((row) => ({
      tip: Number(row.tip) as TERMINAL_MESAJ_TIP,
      id: asSent(row.id),
      metin: text(row.metin),
    }));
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
