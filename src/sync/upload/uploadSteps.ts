import { HAS_DESK } from '../../base/settings';
import { storedAs, storedKinds } from '../../domain/storedKinds';
import type { UserKey } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { vehicleLocks } from '../../store/airport';
import type { ChangeQueue } from '../../store/queues/queue';
import { queues } from '../../store/queues/queues';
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
  /** One is more than the server takes in a request. */
  COK_BUYUK: 102,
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
  GONDERIM_SONUCU.COK_BUYUK,
];
/** Whether a step left data unsent. */
export const isFailure = (durum: number): boolean => FAILURES.includes(durum);

const RESULT_TEXTS: Readonly<Partial<Record<number, Text>>> = {
  [GONDERIM_SONUCU.GONDERILDI]: texts.allSent,
  [GONDERIM_SONUCU.HATA]: texts.sendingFailed,
  [GONDERIM_SONUCU.EVRAK_YOK]: texts.nothingToSend,
  [GONDERIM_SONUCU.BAGLANAMADI]: texts.serverNotReached,
  [GONDERIM_SONUCU.REDDEDILEN_VAR]: texts.notAllSent,
  [GONDERIM_SONUCU.COK_BUYUK]: texts.tooLarge,
};

export const gonderim_sonucu_duzenle = (durum: number): string =>
  durum === GONDERIM_SONUCU.CALISMADI ? '-' : ceviriGetir(RESULT_TEXTS[durum] ?? 'Tanımsız');

export interface UploadStep {
  /** The data type under which it is sent, and its place in a run. */
  number: number;
  text: Text;
  /** Told of also where the back office is MIKROV16 and nothing waits. */
  mikrov16?: true;
  /** The summary shows the step only when this setting is on. */
  shownWith?: UserKey;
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

/** The order of the summary. What is new stands at its end. */
const SUMMARY: readonly number[] = [
  storedAs.SATIS.uploadStep,
  storedAs.FIRMA_SIPARIS.uploadStep,
  storedAs.TEKLIF.uploadStep,
  storedAs.TAHSILAT.uploadStep,
  storedAs.TAHSILATLI_SATIS.uploadStep,
  storedAs.TEDIYE.uploadStep,
  storedAs.DEPO_SAYIM.uploadStep,
  storedAs.SARF_EVRAK.uploadStep,
  storedAs.DEPO_SEVK.uploadStep,
  queues.newBarcodes.step,
  storedAs.PLANLI_DEPO_SEVK.uploadStep,
  storedAs.SUBE_SIPARIS.uploadStep,
  queues.transitDeliveries.step,
  storedAs.SUBE_SIPARIS_TESLIM.uploadStep,
  storedAs.PLANSIZ_MALKABUL.uploadStep,
  storedAs.PLANLI_MALKABUL.uploadStep,
  storedAs.PLANLI_SATIS.uploadStep,
  storedAs.SATINALMA_SIPARIS.uploadStep,
  queues.newItems.step,
  queues.changedItems.step,
  queues.newCustomers.step,
  queues.changedCustomers.step,
  queues.newAddresses.step,
  queues.changedAddresses.step,
  queues.deletedAddresses.step,
  queues.odometerReadings.step,
];
const placeOf = ({ number }: UploadStep): number => SUMMARY.indexOf(number) + 1 || Infinity;

/** What a run sends: the documents of each kind, each queue, and all that the vehicle desk has made. */
export const uploadSteps: readonly UploadStep[] = [
  ...[...storedKinds.values()].flatMap(({ uploadStep, uploadText, mikrov16 }) =>
    uploadText === null
      ? []
      : { number: uploadStep, text: uploadText, ...(mikrov16 && { mikrov16 }) },
  ),
  ...(HAS_DESK ? [{ number: vehicleLocks.step, text: vehicleLocks.text }] : []),
  ...Object.values<ChangeQueue>(queues).map(({ step, text, shownWith }) => ({
    number: step,
    text,
    ...(shownWith && { shownWith }),
  })),
].sort((a, b) => placeOf(a) - placeOf(b));
