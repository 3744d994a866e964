/*
 * Sends the device's marketplace requests to the back office and turns what comes back into a
 * status with optional data. The methods of `PazaryeriService` build the fields and hand them to
 * `call`, which adds the credentials, posts, reads the envelope and then checks the data against
 * the method's schema. A failed request comes back as a status, not as a rejection, so callers
 * have to look at the status before they use the data. Order lines take one more step, through
 * `withCardCodes`, before they are returned.
 */
import * as v from 'valibot';
import type { Numeral } from '../../base/numbers';
import { asNumber, asText, read } from '../../base/schemas';
import type { PazaryeriEvrak, SiparisDurumu } from '../../document/marketplace';
import { readReply } from '../../domain/reply';
import { userText } from '../../domain/user';
import { HttpError } from '../../platform/network/failure';
import { withCardCodes } from '../../store/cardCodes';
import { credentials, postToBackOffice } from '../../sync/request';
import { OrderRows, OrderState, WaitingOrders } from './rows';

/** 99 and 100 come from the device, not the server: no readable reply came in time, or nothing was sent. */
export const PAZARYERI_SERVICE_RESPONSE = {
  NOT_AUTHENTICATED: 0,
  OK: 1,
  ADMIN_PERMISSION_NEEDED: 2,
  ORDER_SCHEMA_ERROR: 80,
  ERROR: 90,
  UNDEFINED_ERROR: 91,
  SERVER_ERROR: 99,
  NO_CONNECTION: 100,
  TIMEOUT: 101,
} as const;
const { OK, ERROR, SERVER_ERROR, NO_CONNECTION } = PAZARYERI_SERVICE_RESPONSE;

export interface PazaryeriServiceReply<Data = unknown> {
  /**
   * Any number the server sends is passed on, so a value outside `PAZARYERI_SERVICE_RESPONSE` can
   * turn up here.
   */
  status: number;
  /** For the user, with some failures. */
  message?: string;
  /** Only with the status OK. */
  data?: Data;
}

/**
 * Returns a plain boolean and narrows nothing: to the compiler `data` stays optional even after
 * this check.
 */
export const isOk = ({ status }: PazaryeriServiceReply): boolean => status === OK;

/** So much of an order line is cancelled or replaced, in the marketplace's units. */
export interface LineChange {
  /**
   * The lines go out through `JSON.stringify`, so these member names are part of what the service
   * receives and can't be renamed on this side alone.
   */
  itemBarkod: string;
  itemIptalMiktar: number;
  itemAlternatifMiktar: number;
}

/**
 * Data may be missing, so that a reply without any still passes as an envelope.
 */
const Envelope = v.object({ message: asText, data: v.optional(v.unknown()) });
/**
 * For methods where the status is what counts. It accepts null too, which `call` passes when a
 * reply has no data.
 */
const Unread = v.unknown();

/** Always answers, and never asks a second time. */
export async function call<Data>(
  method: string,
  fields: Record<string, unknown>,
  schema: v.GenericSchema<unknown, Data>,
  seconds = 10,
): Promise<PazaryeriServiceReply<Data>> {
  // The call's own members come first and keep their values.
  const body = { ...fields, ...credentials(), ...fields };
  let payload: unknown;
  try {
    payload = await postToBackOffice(`online_pazaryeri_${method}`, body, {
      timeout: seconds * 1000,
    });
  } catch (error) {
    // Just the offline failure becomes 100; an error of any other kind ends as 99.
    const isOffline = error instanceof HttpError && error.failure === 'offline';
    return { status: isOffline ? NO_CONNECTION : SERVER_ERROR };
  }
  const { status, body: reply } = readReply(payload, Envelope);
  // 0 is a real status, NOT_AUTHENTICATED, so the test is for NaN and not for a falsy value.
  if (!reply || Number.isNaN(status)) return { status: SERVER_ERROR };
  if (status !== OK) return { status, message: reply.message };
  // Undefined is how `read` reports a mismatch, so missing data is handed over as null. With
  // `Unread`, a status of 1 without data then gives 1 and null, where undefined would have ended
  // as 99.
  const data = read(schema, reply.data ?? null);
  return data === undefined ? { status: SERVER_ERROR } : { status, data };
}

async function details(
  method: string,
  fields: Record<string, unknown>,
): Promise<PazaryeriServiceReply<v.InferOutput<typeof OrderRows>>> {
  const { status, data } = await call(method, fields, OrderRows);
  // `OrderRows` yields an object even for no rows, so missing data means here that the call
  // failed.
  if (!data) return { status, message: '' };
  return { status, data: { ...data, satirlar: await withCardCodes(data.satirlar) } };
}

type Order = Pick<PazaryeriEvrak, 'sip_no' | 'sip_kaynak'>;
/** What names an order to whoever cancels in it. */
export type CancelledOrder = Order & Pick<PazaryeriEvrak, 'sip_id'>;

/**
 * Functions and not constants, here and in `depo`, so that `userText` is asked anew for each
 * request.
 */
const picker = () => ({ kullanici_tam_adi: userText('tam_adi') });
const depo = () => userText('varsayilan_kaynak_depo_kodu');

/** The marketplace methods of the back office. */
export const PazaryeriService = {
  siparisler_getir: () =>
    call(
      'siparisler',
      {
        baslangic_tarihi: '2023-01-01',
        bitis_tarihi: '2050-01-01',
        cari_kodu: '',
        depo_no: depo(),
      },
      WaitingOrders,
    ),

  siparis_topla: ({ sip_no, sip_kaynak }: Order, is_forced: boolean) =>
    call('siparis_topla', { ...picker(), sip_no, sip_kaynak, is_forced }, Unread),

  siparis_detaylar_getir: ({ sip_no, sip_kaynak }: Order) =>
    details('siparis_detaylar', { sip_no, sip_kaynak }),

  siparis_yenile: async ({
    siparis_seri_no,
    siparis_sira_no,
    sip_no,
    sip_kaynak,
  }: PazaryeriEvrak): Promise<PazaryeriServiceReply<SiparisDurumu>> => {
    // Waits up to 14 seconds instead of the usual 10. `reply` keeps status and message, so a
    // failure reaches the caller with its message.
    const { data, ...reply } = await call(
      'siparis_yenile',
      { seri_no: siparis_seri_no, sira_no: siparis_sira_no, sip_no, sip_kaynak },
      OrderState,
      14,
    );
    if (!data) return reply;
    return { ...reply, data: { ...data, satirlar: await withCardCodes(data.satirlar) } };
  },

  // The credentials are repeated inside the model, since those that `call` adds stay at the top
  // level of the body. The alternatives travel as JSON text within the JSON. A 99 doesn't tell
  // whether the back office has completed the order, as the reply may have been lost after the
  // work was done.
  siparis_tamamla: (
    { sip_no, sip_kaynak, sip_guid }: Order & Pick<PazaryeriEvrak, 'sip_guid'>,
    sip_tutar: number,
    alternatives: readonly LineChange[],
  ) =>
    call(
      'siparis_kontrol_v2',
      {
        pazaryeriSiparisKontrolModel: {
          ...credentials(),
          sip_no,
          sip_kaynak,
          sip_guid,
          sip_tutar,
          alternatif_barkodlar: JSON.stringify(alternatives),
        },
      },
      Unread,
      120,
    ),

  /** Without any line, the whole order. */
  pazaryeri_siparis_iptal: (
    { sip_id, sip_no, sip_kaynak }: CancelledOrder,
    lines: readonly LineChange[],
  ) =>
    call(
      'siparis_terminal_iptal',
      { sip_id, sip_no, sip_kaynak, depo_id: depo(), cancel_details: JSON.stringify(lines) },
      Unread,
      100,
    ),

  iade_topla: (iad_guid: string, is_forced: boolean) =>
    call('iade_topla', { ...picker(), iad_guid, is_forced }, Unread),

  // Items of a return arrive in the same columns as order lines, so `details` decodes both with
  // `OrderRows`.
  iade_detaylar_getir: (iad_guid: string) => details('iade_detaylar', { iad_guid }),

  // Both lists go out as arrays, unlike the alternatives of `siparis_tamamla`, which are turned
  // into text first.
  iade_tamamla: (iad_guid: string, accepted_lines: Numeral[], declined_lines: Numeral[]) =>
    call(
      'iade_kontrol',
      { pazaryeriIadeKontrolModel: { ...credentials(), iad_guid, accepted_lines, declined_lines } },
      Unread,
      120,
    ),

  /** An empty one is not sent: it stands where the service otherwise finds the user's own password. */
  yonetici_parola_kontrol: async (parola: string): Promise<PazaryeriServiceReply> =>
    parola ? call('yonetici_parola_kontrol', { parola }, Unread) : { status: ERROR },

  /** The panel's decision comes over the socket. */
  dremlak_onay: (message: string, messageUUID: string) =>
    call(
      'dremlak_onay',
      { pazaryeriDremlakOnayModel: { ...credentials(), veri_tipi: 25, messageUUID, message } },
      Unread,
      120,
    ),

  musteri_arama: (pickerPhone: string, trendyolOrderNumber: string) =>
    call(
      'musteri_arama',
      {
        pazaryeriDremlakTHMInstantCallModel: { ...credentials(), pickerPhone, trendyolOrderNumber },
      },
      Unread,
      30,
    ),

  // Credentials given among the fields stand ahead of `barkod` in the body; left to `call`, they
  // would follow it. A reply without data is a mismatch here and gives 99, since null is no object
  // with a `fiyat`.
  pazaryeri_fiyat_getir: (barkod: string) =>
    call('panel_fiyat_getir', { ...credentials(), barkod }, v.object({ fiyat: asNumber }), 30),
};
