import { setlocalstorage } from '../../base/storage';
import { ASKIDA_FATURA, askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import type { UserKey } from '../../domain/user';
import { ceviriGetir, type TextKey } from '../../languages';

/** How the upload of one kind of data ended. */
export const GONDERIM_SONUCU = {
  CALISMADI: 0,
  GONDERILDI: 1,
  HATA: 2,
  EVRAK_YOK: 3,
  BAGLANAMADI: 9,
  /** Some or all were refused. They stay here and go up again. */
  REDDEDILEN_VAR: 101,
} as const;
export type GONDERIM_SONUCU = (typeof GONDERIM_SONUCU)[keyof typeof GONDERIM_SONUCU];

const FAILURES: readonly number[] = [
  GONDERIM_SONUCU.HATA,
  GONDERIM_SONUCU.BAGLANAMADI,
  GONDERIM_SONUCU.REDDEDILEN_VAR,
];
/** Whether something is left on the device that should have gone. */
export const isFailure = (durum: number): boolean => FAILURES.includes(durum);

const RESULT_TEXTS: Readonly<Partial<Record<number, TextKey>>> = {
  [GONDERIM_SONUCU.GONDERILDI]: 'allSent',
  [GONDERIM_SONUCU.HATA]: 'sendingFailed',
  [GONDERIM_SONUCU.EVRAK_YOK]: 'nothingToSend',
  [GONDERIM_SONUCU.BAGLANAMADI]: 'serverNotReached',
  [GONDERIM_SONUCU.REDDEDILEN_VAR]: 'notAllSent',
};

export const gonderim_sonucu_duzenle = (durum: number): string =>
  durum === GONDERIM_SONUCU.CALISMADI ? '-' : ceviriGetir(RESULT_TEXTS[durum] ?? 'unknownResult');

export interface UploadStep {
  /** The data type under which it is sent, and its place in a run. */
  number: number;
  text: TextKey;
  /** Runs also where the back office is MIKROV16, which takes little else. */
  mikrov16?: true;
  /** The summary tells of it only when this is on. */
  shownWith?: UserKey;
  /** What is to be done when it has run, however it ended. */
  afterwards?: () => void;
}

/** A run as it goes on: the step under way, and what came of those before it. */
export interface UploadRun {
  step: UploadStep;
  /** How much of the run is done, from 0 to 1. */
  share: number;
  results: ReadonlyMap<number, GONDERIM_SONUCU>;
}

/**
 * What a run sends, in the order of its summary. Number 14 is free; 25 and 28, the documents of the
 * marketplace, go up from their own screens.
 */
export const uploadSteps: readonly UploadStep[] = [
  { number: 17, text: 'sentSales', afterwards: forgetCollectedInvoice },
  { number: 18, text: 'sentOrders' },
  { number: 24, text: 'sentQuotations' },
  { number: 19, text: 'sentReceipts' },
  { number: 22, text: 'sentPaidSales' },
  { number: 20, text: 'sentPayments' },
  { number: 21, text: 'sentCounts', mikrov16: true },
  { number: 26, text: 'sentConsumption' },
  { number: 15, text: 'sentTransfers' },
  { number: 7, text: 'sentBarcodes' },
  { number: 16, text: 'sentPlannedTransfers' },
  { number: 8, text: 'sentBranchOrders' },
  { number: 9, text: 'sentDeliveries' },
  { number: 27, text: 'sentBranchDeliveries', mikrov16: true },
  { number: 10, text: 'sentUnplannedReceipts' },
  { number: 11, text: 'sentPlannedReceipts' },
  { number: 12, text: 'sentPlannedSales' },
  { number: 13, text: 'sentPurchaseOrders' },
  { number: 5, text: 'sentNewItems' },
  { number: 6, text: 'sentChangedItems' },
  { number: 0, text: 'sentNewCustomers' },
  { number: 1, text: 'sentChangedCustomers' },
  { number: 2, text: 'sentNewAddresses' },
  { number: 3, text: 'sentChangedAddresses' },
  { number: 4, text: 'sentDeletedAddresses' },
  { number: 23, text: 'sentReadings', shownWith: 'arac_km_sor' },
];

/** One that was suspended while the run went on still has to be collected. */
function forgetCollectedInvoice(): void {
  if (!askida_fatura_var_mi()) setlocalstorage(ASKIDA_FATURA, '');
}
