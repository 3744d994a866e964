import { makePubSubContext } from '../../base/channel';
import { ENTEGRASYON_TIP } from '../../domain/enums';
import { askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import { userNumber } from '../../domain/user';
import type { Text } from '../../languages';
import { connectionType } from '../../platform/device';
import { kullanici_hareket_logla } from '../activityLog';
import { sendNotices } from '../online/terminalNotices';
import { uploadSenders } from './senders';
import { texts } from './texts';
import {
  GONDERIM_SONUCU,
  isFailure,
  type UploadResult,
  type UploadRun,
  type UploadSenders,
  uploadSteps,
} from './uploadSteps';

/** Publishes each step as it starts, and undefined when the run has ended. */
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
export async function uploadAll(senders = uploadSenders): Promise<UploadReport> {
  if (askida_fatura_var_mi()) return { refusal: texts.collectSuspendedInvoice };
  // With periodic synchronisation the user keeps working during a run.
  const quiet = userNumber('online_veri_indir_suresi') > 0;
  if (glb_veri_gonder_status !== '0') return quiet ? { refusal: texts.uploadRunning } : {};
  void kullanici_hareket_logla('VERI_GONDER_BASLA');
  if (connectionType() === 'none') {
    void kullanici_hareket_logla('VERI_GONDER_HATA', 'İnternet bağlantısı yok.');
    return { refusal: texts.uploadOffline };
  }

  glb_veri_gonder_status = '1';
  await sendNotices();
  const results = await runSteps(senders, quiet);
  onUploadRun.publish(undefined);
  // Signed out: the application is about to restart.
  if (!results) return {};
  glb_veri_gonder_status = '0';
  void kullanici_hareket_logla('VERI_GONDER_TAMAM');
  return !quiet || [...results.values()].some(isFailure) ? { results } : {};
}

/** A step that fails does not stop the others. Undefined when the user was signed out. */
async function runSteps(senders: UploadSenders, quiet: boolean): Promise<UploadReport['results']> {
  const onlyMikro = userNumber('entegrasyon_tipi') === ENTEGRASYON_TIP.MIKROV16;
  const steps = uploadSteps
    .filter((step) => step.number in senders && (!onlyMikro || step.mikrov16))
    .sort((a, b) => a.number - b.number);
  const results = new Map<number, GONDERIM_SONUCU>();
  for (const [done, step] of steps.entries()) {
    onUploadRun.publish({ step, share: done / steps.length, quiet, results });
    const result = await runStep(senders, step.number);
    if (result === undefined) return undefined;
    results.set(step.number, result);
    step.afterwards?.();
  }
  return results;
}

async function runStep(senders: UploadSenders, number: number): Promise<UploadResult> {
  try {
    return await senders[number]?.();
  } catch (error) {
    console.error(`Upload step ${number} failed`, error);
    return GONDERIM_SONUCU.HATA;
  }
}
