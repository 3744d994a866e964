/*
 * Gives callers one ApiResponse shape for a handful of back-office methods: server time, version
 * check, two download questions, and invoices with their collections. Each request body goes with
 * a schema to call, which posts it, judges the reply's status and reads the data through the
 * schema. Callers need both paths: a refusal by the server resolves with status false, while a
 * missing connection or an unusable reply rejects with an object of the same shape.
 */
import * as v from 'valibot';
import { readNetDate } from '../../base/dates';
import { asNumber, asText, read } from '../../base/schemas';
import type { PAVOPAY_FATURA_OP_TYPES } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { glbPelmorUser } from '../../domain/user';
import { HttpError } from '../../platform/network/failure';
import { credentials, identity, postToBackOffice, signed } from '../request';

const ERROR_STATUS_CODES = { NO_INTERNET: 99, UNKNOWN_STATUS: 100 } as const;

/** The result of a call. A failure reported by the server resolves; a connection failure rejects. */
export interface ApiResponse<Data = unknown> {
  status: boolean;
  /**
   * 99 without a connection and 100 in every other outcome, success included, so only status tells
   * whether the call worked.
   */
  statusCode: number;
  errorMessage: string;
  /** Undefined when the reply's data is not what the method should send. */
  data?: Data | undefined;
}

const TIMEOUT = 10_000;
const SHORT_TIMEOUT = 3_000;

/**
 * Serves both as a resolved value and as a thrown one, so a catch block receives this plain object
 * and not an Error: there is no stack, and instanceof Error is false.
 */
const failed = (
  errorMessage: string,
  statusCode: number = ERROR_STATUS_CODES.UNKNOWN_STATUS,
): ApiResponse<never> => ({ status: false, statusCode, errorMessage });

const CallReply = v.object({
  status: v.optional(v.unknown()),
  data: v.optional(v.unknown()),
  error_message: asText,
});

async function call<Data>(
  method: string,
  schema: v.GenericSchema<unknown, Data>,
  body: Record<string, unknown>,
  timeout: number = TIMEOUT,
): Promise<ApiResponse<Data>> {
  let payload: unknown;
  try {
    payload = await postToBackOffice(method, body, { timeout });
  } catch (error) {
    throw error instanceof HttpError && error.failure === 'offline'
      ? failed(
          'İnternet bağlantınız yok. Bağlantı olmadan veri indiremezsiniz.',
          ERROR_STATUS_CODES.NO_INTERNET,
        )
      : failed('Sunucuya Erişilemiyor!');
  }
  // The schema does not decide success: data that does not fit leaves status true and data
  // undefined, so callers must check both.
  const succeeded = (data: unknown): ApiResponse<Data> => ({
    status: true,
    statusCode: ERROR_STATUS_CODES.UNKNOWN_STATUS,
    errorMessage: '',
    data: read(schema, data),
  });
  // A text payload has its own status numbers; the caller reads it.
  if (typeof payload === 'string') return succeeded(payload);
  const reply = read(CallReply, payload);
  // A payload that is neither text nor a fitting object rejects just like an unreachable server.
  if (!reply) throw failed('Sunucuya Erişilemiyor!');
  // True or a non-zero number counts as success. A status of 1 passes; 0, false, a missing status
  // and the text '1' all end in the failure below.
  if (reply.status === true || (typeof reply.status === 'number' && reply.status !== 0)) {
    return succeeded(reply.data);
  }
  return failed(`Sunucu Hatası: ${reply.error_message}`);
}

/** Calls the download method with a negative type, which returns an answer instead of a data set. */
const askDownload = (veri_tipi: number): Promise<ApiResponse<string>> =>
  call('pelmor_veri_indir', v.string(), {
    veri_indir_dto: {
      ...signed({ veri_tipi, sayfa_no: 0, son_veri_tarihi: '1900-01-01' }),
      app_version: '',
      terminal_uuid: glbPelmorUser.deviceUuid,
    },
    ...identity(),
  });

/**
 * id, fatura_toplam and fatura_tarih must have the right type, and v.date() also turns down an
 * invalid Date from readNetDate. One bad invoice fails the whole array, so the caller gets no data
 * instead of a shortened list.
 */
const WaitingInvoice = v.object({
  id: v.number(),
  uuid: asText,
  belge_no: asText,
  adr_adres: asText,
  seri: asText,
  sira_no: asNumber,
  cari_adres_id: asNumber,
  fatura_toplam: v.number(),
  odeme_toplam: asNumber,
  fatura_tarih: v.pipe(v.string(), v.transform(readNetDate), v.date()),
});
export type WaitingInvoice = v.InferOutput<typeof WaitingInvoice>;

const WaitingInvoices = v.object({
  faturalar: v.nullish(v.array(WaitingInvoice), []),
  /** A collection that was begun and never reported as ended. */
  tahsilat_kontrol_uuid: asText,
});

export const PelmorAPI = {
  ERROR_STATUS_CODES,

  GetServerTime: () =>
    call(
      'get_server_time',
      v.string(),
      { getServerTimeDto: identity(), isFilled: true, timeout: SHORT_TIMEOUT },
      SHORT_TIMEOUT,
    ),

  CheckAppVersion: () =>
    call(
      'check_app_version',
      v.object({ is_newer_version: v.boolean(), current_version: asText }),
      { checkAppVersionDto: identity(), isFilled: true, timeout: SHORT_TIMEOUT },
      SHORT_TIMEOUT,
    ),

  /** The data types that this user may not download, as JSON text. */
  GetForbiddenDataTypes: () => askDownload(-2),

  /** Whether uploaded documents are still being recorded at the back office, as JSON text. */
  GetWaitingDocs: () => askDownload(-3),

  // A document without a pelmor_fatura_id goes out with id -1, and an amount left out goes out as
  // 0. The reply must hold a numeric id; looseObject keeps its other members for the caller.
  CreatePelmorPavoFatura: (document: Header, amount?: number, isReturnRequested = false) =>
    call('pelmor_pavopay_fatura_ekle', v.looseObject({ id: v.number() }), {
      pavopayFaturaModel: {
        ...credentials(),
        id: document.pelmor_fatura_id ?? -1,
        cari_id: document.cari_id,
        cari_adres_id: document.cari_adres_id,
        uuid: document.uuid,
        belge_no: document.belge_no,
        pavopay_sale_id: document.pavopay_sale_id ?? '',
        pavopay_sale_uid: document.pavopay_sale_uid ?? '',
        seri: document.seri_no ?? '',
        sira_no: document.sira_no ?? 0,
        fatura_tutar: amount ?? 0,
        is_iade_talep_edildi: isReturnRequested,
      },
      ...identity(),
    }),

  // Any reply data is accepted, so only status says whether it worked. A document without
  // pavo_faturalar sends an empty fatura_ids.
  CreatePelmorPavoFaturaTahsilat: (
    document: Header,
    amount: number | undefined,
    operationType: PAVOPAY_FATURA_OP_TYPES,
  ) =>
    call('pelmor_pavopay_fatura_tahsilat_ekle', v.unknown(), {
      pavopayFaturaTahsilatModel: {
        ...credentials(),
        fatura_ids: (document.pavo_faturalar ?? []).map(({ id }) => id),
        cari_id: document.cari_id,
        cari_adres_id: document.cari_adres_id ?? 0,
        operation_type: operationType,
        tahsilat_tutar: amount ?? 0,
        uuid: document.uuid ?? '',
      },
      ...identity(),
    }),

  GetPelmorPavopayTahsilatBekleyenFaturalar: (cari_id: number, cari_adres_id: number) =>
    call('pelmor_pavopay_faturalar_getir', WaitingInvoices, {
      pavopayFaturaGetirModel: { ...credentials(), cari_id, cari_adres_id },
      ...identity(),
    }),

  GetPelmorPavopayFatura: (fatura_uuid: string) =>
    call('pelmor_pavopay_fatura_getir', v.looseObject({ odeme_toplam: asNumber }), {
      pavopayUUIDFaturaGetirModel: { ...credentials(), fatura_uuid },
      ...identity(),
    }),
};
