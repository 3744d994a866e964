import { setlocalstorage } from '../../base/storage';
import { ASKIDA_FATURA, askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import type { UserKey } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { texts } from './texts';

/** How the upload of one kind of data ended. */
export const GONDERIM_SONUCU = {
  CALISMADI: 0,
  GONDERILDI: 1,
  HATA: 2,
  EVRAK_YOK: 3,
  BAGLANAMADI: 9,
  /** Some or all were refused, or wait for their new card. They stay here and go up again. */
  REDDEDILEN_VAR: 101,
} as const;
export type GONDERIM_SONUCU = (typeof GONDERIM_SONUCU)[keyof typeof GONDERIM_SONUCU];

/** The result of a step that did not fail, by how many records it sent and how many still wait. */
export function resultOf(sent: number, left: number): GONDERIM_SONUCU {
  if (left > 0) return GONDERIM_SONUCU.REDDEDILEN_VAR;
  return sent > 0 ? GONDERIM_SONUCU.GONDERILDI : GONDERIM_SONUCU.EVRAK_YOK;
}

/** Undefined: the server no longer accepts this user, who is being signed out. */
export type UploadResult = GONDERIM_SONUCU | undefined;

/** By step number: the function that sends what waits for that step. */
export type UploadSenders = Readonly<Record<number, () => Promise<UploadResult>>>;

const FAILURES: readonly number[] = [
  GONDERIM_SONUCU.HATA,
  GONDERIM_SONUCU.BAGLANAMADI,
  GONDERIM_SONUCU.REDDEDILEN_VAR,
];
/** Whether a step left data unsent. */
export const isFailure = (durum: number): boolean => FAILURES.includes(durum);

const RESULT_TEXTS: Readonly<Partial<Record<number, Text>>> = {
  [GONDERIM_SONUCU.GONDERILDI]: texts.allSent,
  [GONDERIM_SONUCU.HATA]: texts.sendingFailed,
  [GONDERIM_SONUCU.EVRAK_YOK]: texts.nothingToSend,
  [GONDERIM_SONUCU.BAGLANAMADI]: texts.serverNotReached,
  [GONDERIM_SONUCU.REDDEDILEN_VAR]: texts.notAllSent,
};

export const gonderim_sonucu_duzenle = (durum: number): string =>
  durum === GONDERIM_SONUCU.CALISMADI ? '-' : ceviriGetir(RESULT_TEXTS[durum] ?? 'Tanımsız');

export interface UploadStep {
  /** The data type under which it is sent, and its place in a run. */
  number: number;
  text: Text;
  /** Runs also where the back office is MIKROV16, which takes little else. */
  mikrov16?: true;
  /** The summary shows the step only when this setting is on. */
  shownWith?: UserKey;
  /** Runs after the step, whatever its result. */
  afterwards?: () => void;
}

/** A run in progress. */
export interface UploadRun {
  /** None yet while the notices of the payment terminal go up. */
  step?: UploadStep;
  /** How much of the run is done, from 0 to 1. */
  share: number;
  /** The user keeps working meanwhile. */
  quiet: boolean;
}

/**
 * What a run sends, in the order of its summary. Number 14 is free; 25 and 28, the documents of the
 * marketplace, go up from their own screens.
 */
export const uploadSteps: readonly UploadStep[] = [
  { number: 17, text: texts.sentSales, afterwards: forgetCollectedInvoice },
  { number: 18, text: texts.sentOrders },
  { number: 24, text: 'Teklifler' },
  { number: 19, text: texts.sentReceipts },
  { number: 22, text: 'Tahsilatlı Satışlar' },
  { number: 20, text: texts.sentPayments },
  { number: 21, text: texts.sentCounts, mikrov16: true },
  { number: 26, text: 'Sarf Evrak' },
  { number: 15, text: texts.sentTransfers },
  { number: 7, text: texts.sentBarcodes },
  { number: 16, text: texts.sentPlannedTransfers },
  { number: 8, text: texts.sentBranchOrders },
  { number: 9, text: texts.sentDeliveries },
  { number: 27, text: 'Şube Sipariş Teslim Onay', mikrov16: true },
  { number: 10, text: texts.sentUnplannedReceipts },
  { number: 11, text: texts.sentPlannedReceipts },
  { number: 12, text: texts.sentPlannedSales },
  { number: 13, text: texts.sentPurchaseOrders },
  { number: 5, text: texts.sentNewItems },
  { number: 6, text: texts.sentChangedItems },
  { number: 0, text: texts.sentNewCustomers },
  { number: 1, text: texts.sentChangedCustomers },
  { number: 2, text: texts.sentNewAddresses },
  { number: 3, text: texts.sentChangedAddresses },
  { number: 4, text: texts.sentDeletedAddresses },
  { number: 23, text: 'Araç Km Sorgu', shownWith: 'arac_km_sor' },
];

/** Clears a collected invoice. One suspended during the run still has to be collected. */
function forgetCollectedInvoice(): void {
  if (!askida_fatura_var_mi()) setlocalstorage(ASKIDA_FATURA, '');
}
