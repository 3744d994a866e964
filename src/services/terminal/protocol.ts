import * as v from 'valibot';
import { asNumber, asText, numberOrText } from '../../base/schemas';
import { fold } from '../../base/text';
import type { IntentKey } from './actions';

/* What the payment terminal says and understands, on either transport. */

export const PAVOPAY_STATUS = {
  Suspended: 1,
  PaymentWaiting: 2,
  InPayment: 3,
  DocumentCreating: 4,
  DocumentCreated: 5,
  Completed: 6,
  Abandoned: 7,
  DocumentFailed: 8,
  Signing: 9,
  SigningFailed: 10,
  Cancalled: 11,
  PaymentCancelling: 12,
  PaymentCancelled: 13,
  PaymentCancelFailed: 14,
  DocumentCancelling: 15,
  DocumentCancelFailed: 16,
  DocumentCancelPending: 17,
  UnCompletedSale: 23,
} as const;

export const PAVOPAY_STATUS_MESSAGE: Readonly<Record<number, string>> = {
  1: 'Satış askıya alındı',
  2: 'Ödeme bekliyor',
  3: 'Ödeme aşamasında',
  4: 'Döküman oluşturuluyor',
  5: 'Döküman oluşturuldu',
  6: 'Tamamlandı',
  7: 'Satıştan vazgeçildi',
  8: 'Döküman oluşturulamadı',
  9: 'İmzalanıyor',
  10: 'İmzalama işlemi başarısız',
  11: 'İptal edildi',
  12: 'Ödemeler iptal ediliyor',
  13: 'Ödemeler iptal edildi',
  14: 'Ödeme iptali gerçekleştirilemedi',
  15: 'Döküman iptal ediliyor',
  16: 'Döküman iptali gerçekleştirilemedi',
  17: 'Döküman iptali bekleniyor',
};

/** Of the states of a single payment, only `Completed` means money taken. */
// biome-ignore format: a table
export const PAVOPAY_PAYMENT_STATUS = {
  WaitingPayment: 1, Completed: 2, Failed: 3, Cancelled: 4, Cancelling: 5, CancelFailed: 6,
  Abandoned: 7, CancelAbandoned: 8, InProgress: 9, CompletePayment: 10, FailPayment: 11,
  CompleteCancel: 12, FailCancel: 13, Abandon: 14, WaitingForReversal: 15, CancelPending: 16,
} as const;
export const PAVOPAY_PAYMENT_TYPES = {
  NAKIT: 1,
  KREDI_KARTI: 2,
  YEMEK_CEKI: 3,
  ACIK_HESAP: 14,
} as const;
export const PAVOPAY_MEDIATOR_TYPES = {
  Nakit: 1,
  BKMTechPos: 2,
  Multinet: 4,
  'Harici Yemek Kartı': 10,
  Metropol: 13,
  'Harici Ödeme Sağlayıcı': 14,
  Ödemesiz: 27,
  'Havale/EFT': 28,
  'Açık Hesap': 29,
} as const;
export const PAVOPAY_PRICE_EFFECT_TYPE = {
  LINE_BASED_DISCOUNT: 1,
  DISCOUNT: 2,
  INTEREST: 3,
} as const;

/** The tax notice that a terminal's app follows. */
export const TEBLIG_TIP = { 507: 0, 509: 1 } as const;

/** How an operation reaches the terminal. */
export interface Endpoint {
  /** Over HTTPS. */
  path: string;
  /** In milliseconds, over HTTPS. */
  timeout: number;
  /** Without one, the terminal's app does not take it. */
  intent?: IntentKey;
  /** It is first sent without a transaction handle. */
  withoutHandle?: true;
}

export const OPERATIONS = {
  Pairing: { path: '/Pairing', timeout: 15_000 },
  CompleteSale: { path: '/CompleteSale', timeout: 60_000, intent: 'CompleteSale' },
  CurrentSale: { path: '/CurrentSale', timeout: 60_000, intent: 'CurrentSale' },
  AdvanceSale: { path: '/AdvanceSale', timeout: 600_000, intent: 'AdvanceSale' },
  StartSaleFor509: { path: '/StartPayment', timeout: 600_000, intent: 'StartSaleFor509' },
  CheckSale: { path: '/CompletedSale', timeout: 15_000, intent: 'CompletedSale' },
  GetSaleResult: { path: '/GetSaleResult', timeout: 25_000, intent: 'CompletedSale' },
  CheckSale3: { path: '/GetSaleResult', timeout: 15_000, intent: 'CompletedSale' },
  CancelSale: { path: '/CancelSale', timeout: 180_000, intent: 'CancelSale' },
  Login: { path: '/Login', timeout: 15_000, intent: 'Login' },
  LoginWithPin: { path: '/LoginWithPin', timeout: 900_000, intent: 'LoginWithPin' },
  CheckTurmob: { path: '/GetTurmobInfo', timeout: 15_000, intent: 'TURMOBCheck' },
  PaymentMediators: { path: '/PaymentMediators', timeout: 15_000, intent: 'PaymentMediators' },
  Abort: { path: '/AbortCurrentPayment', timeout: 15_000 },
  GetDeviceInfo: { path: '/GetDeviceInfo', timeout: 15_000 },
  PrintOut: { path: '/PrintOut', timeout: 10_000 },
} as const satisfies Record<string, Endpoint>;
export type Operation = keyof typeof OPERATIONS;

export interface SaleRequest {
  Sale: { OrderNo?: string; [member: string]: unknown };
}

const Payment = v.object({
  StatusId: asNumber,
  PaymentTypeId: asNumber,
  PaymentMediatorId: asNumber,
  PaymentAmount: asNumber,
  CashPayment: v.nullish(v.object({ GivenAmount: asNumber, ChangeAmount: asNumber })),
});
export type Payment = v.InferOutput<typeof Payment>;

export const PavoSaleResult = v.looseObject({
  Id: numberOrText,
  SaleUid: asText,
  SaleNumber: asText,
  OrderNo: asText,
  StatusId: asNumber,
  TotalPrice: asNumber,
  AddedPayments: v.nullish(v.array(Payment), []),
  FinancialDocuments: v.nullish(
    v.array(
      v.object({
        InvoiceNo: asText,
        DocumentNo: asText,
        Type: v.nullish(v.object({ Name: asText })),
      }),
    ),
    [],
  ),
  CustomerParty: v.nullish(v.object({ CustomerTypeId: asNumber })),
});
export type PavoSaleResult = v.InferOutput<typeof PavoSaleResult>;

export const PavoPayReply = v.looseObject({
  HasError: v.nullish(v.boolean()),
  HasAbondon: v.nullish(v.boolean()),
  ErrorCode: asNumber,
  Message: asText,
  Errors: v.optional(v.unknown()),
  Data: v.optional(v.unknown()),
  TransactionHandle: v.nullish(v.object({ TransactionSequence: asNumber })),
});
export type PavoPayReply = v.InferOutput<typeof PavoPayReply>;

export interface Failure {
  status: false;
  error_message: string;
  /** The terminal itself said no. Otherwise nobody knows what it has done. */
  refused: boolean;
  ErrorCode?: number;
}

export type PavoPayResult<Data> = { status: true; data: Data } | Failure;

export const refusal = (error_message: string): Failure => ({
  status: false,
  error_message,
  refused: true,
});

export const noAnswer = (error_message: string): Failure => ({
  status: false,
  error_message,
  refused: false,
});

/** A device or a card may not be found either: that says nothing about the sale. */
const NO_SUCH_SALE =
  /\b(SATIS|SIPARIS|ISLEM|KAYIT|SALE|ORDER|TRANSACTION|RECORD)( KAYDI| BILGISI)? (BULUNAMAD|NOT FOUND)/;

/** Whether the terminal says that it has no such sale. No other error says anything about it. */
export const isUnknownSale = (result: { refused: boolean; error_message: string }): boolean =>
  result.refused && NO_SUCH_SALE.test(fold(result.error_message));

/** Some replies count only if they say in so many words that there was no error. */
export const confirmed = ({ HasError, Data, Message }: PavoPayReply): PavoPayResult<unknown> =>
  HasError === false ? { status: true, data: Data } : noAnswer(Message);

export const TIMEOUT = 'timeout';
export const UNKNOWN_ERROR = 'Tanımlanamayan Bir Hata Oluştu!';

const WithErrors = v.object({ Errors: v.array(v.unknown()) });

/** Errors about the lines of a sale come inside its data. */
export function errorsOf(reply: PavoPayReply): string[] {
  const listed = [reply, reply.Data].find((part) => v.is(WithErrors, part));
  return listed ? listed.Errors.map(String) : [reply.Message];
}

/** A way to the terminal. A reply that reports an error is a failure. */
export interface Transport {
  /** Which terminal that is: its serial number, or this handheld's own id where it runs here. */
  terminal(): string;
  /** The package of the terminal's app, where that is what it talks to. */
  app?: string;
  pair(): Promise<PavoPayResult<unknown>>;
  send(endpoint: Endpoint, request: object): Promise<PavoPayResult<PavoPayReply>>;
}
