import { makePubSubContext } from '../../base/channel';
import { setlocalstorage } from '../../base/storage';
import { ENTEGRASYON_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import {
  ASKIDA_FATURA,
  askida_fatura_getir,
  askida_fatura_var_mi,
} from '../../domain/suspendedInvoice';
import { userNumber } from '../../domain/user';
import type { Text } from '../../languages';
import { connectionType } from '../../platform/device';
import { vehicleLocks } from '../../store/airport';
import { hasRestored } from '../../store/documents/waiting';
import { DB_TABLES } from '../../store/import/dataSets';
import { kullanici_hareket_logla } from '../activityLog';
import { sendNotices } from '../online/terminalNotices';
import { bringNews, queueSenders } from './changeUpload';
import { sendDeskRecords } from './deskUpload';
import { documentSenders } from './documentUpload';
import { texts } from './texts';
import {
  GONDERIM_SONUCU,
  isFailure,
  type UploadResult,
  type UploadRun,
  type UploadSenders,
  uploadSteps,
} from './uploadSteps';

/** Publishes the start of a run and of each step, and undefined when the run has ended. */
export const onUploadRun = makePubSubContext<UploadRun | undefined>();

/** '1' while a run is under way. */
export let glb_veri_gonder_status: '0' | '1' = '0';

/** What the user has to be told of a run, if anything. */
export interface UploadReport {
  /** Why it did not start. */
  refusal?: Text;
  /** By step number. A quiet run reports them only when a step failed. */
  results?: ReadonlyMap<number, GONDERIM_SONUCU>;
}

/** Sends everything that waits on the device. */
export async function uploadAll(others: UploadSenders = {}): Promise<UploadReport> {
  const isSuspended = askida_fatura_var_mi();
  if (isSuspended && !(await mayBeSettled())) return { refusal: texts.collectSuspendedInvoice };
  // With periodic synchronisation the user keeps working during a run.
  const quiet = userNumber('online_veri_indir_suresi') > 0;
  if (glb_veri_gonder_status !== '0') return quiet ? { refusal: texts.uploadRunning } : {};
  void kullanici_hareket_logla('VERI_GONDER_BASLA');
  if (connectionType() === 'none') {
    void kullanici_hareket_logla('VERI_GONDER_HATA', 'İnternet bağlantısı yok.');
    return { refusal: texts.uploadOffline };
  }

  glb_veri_gonder_status = '1';
  onUploadRun.publish({ share: 0, quiet });
  await sendNotices();
  const desk = { [vehicleLocks.step]: () => sendDeskRecords() };
  const senders = { ...queueSenders(), ...documentSenders, ...desk, ...others };
  const results = await veri_gonder_islem(senders, quiet);
  // By now the office's figure tells whether it still has to be collected.
  if (results && isSuspended) await bringNews([DB_TABLES.CARI_HESAP_TEMINATLARI]);
  onUploadRun.publish(undefined);
  // Signed out: the application is about to restart.
  if (!results) return {};
  glb_veri_gonder_status = '0';
  void kullanici_hareket_logla('VERI_GONDER_TAMAM');
  return !quiet || [...results.values()].some(isFailure) ? { results } : {};
}

/** Another device may have sent the suspended invoice, and its customer paid it. Only sending it again tells. */
const mayBeSettled = (): Promise<boolean> => hasRestored(askida_fatura_getir()?.cari_kodu ?? '');

/** Runs the steps by their numbers; one that fails does not stop the others. Undefined: signed out. */
async function veri_gonder_islem(
  senders: UploadSenders,
  quiet: boolean,
): Promise<UploadReport['results']> {
  const onlyMikro = userNumber('entegrasyon_tipi') === ENTEGRASYON_TIP.MIKROV16;
  const steps = [...uploadSteps].sort((a, b) => a.number - b.number);
  const results = new Map<number, GONDERIM_SONUCU>();
  for (const [done, step] of steps.entries()) {
    onUploadRun.publish({ step, share: done / steps.length, quiet });
    const result = await runStep(senders, step.number);
    if (result === undefined) return undefined;
    // There the others are for what would else wait for ever.
    const isNews = !onlyMikro || step.mikrov16 || result !== GONDERIM_SONUCU.EVRAK_YOK;
    if (isNews) results.set(step.number, result);
    if (step.number === storedAs.SATIS.uploadStep) forgetCollectedInvoice();
  }
  return results;
}

/** One suspended during the run still has to be collected. */
function forgetCollectedInvoice(): void {
  if (!askida_fatura_var_mi()) setlocalstorage(ASKIDA_FATURA, '');
}

async function runStep(senders: UploadSenders, number: number): Promise<UploadResult> {
  try {
    const send = senders[number];
    if (!send) throw new Error('It has no sender');
    return await send();
  } catch (error) {
    console.error(`Upload step ${number} failed`, error);
    return GONDERIM_SONUCU.HATA;
  }
}
