import { makePubSubContext } from '../../base/channel';
import { ENTEGRASYON_TIP } from '../../domain/enums';
import { storedKinds } from '../../domain/storedKinds';
import { askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { connectionType } from '../../platform/device';
import { showUploadResults, veriGonderModal } from '../../templates/sync/uploadScreens';
import { showAlert } from '../../ui/dialogs';
import { kullanici_hareket_logla } from '../activityLog';
import { type UploadResult, veri_gonder_tt } from './documentUpload';
import { texts } from './texts';
import {
  GONDERIM_SONUCU,
  isFailure,
  type UploadRun,
  type UploadStep,
  uploadSteps,
} from './uploadSteps';

/** Sends what waits for one step, and says how it ended. */
export type UploadSender = () => Promise<UploadResult>;

const senders = new Map<number, UploadSender>(
  [...storedKinds.values()].map(({ tip, uploadStep }) => [uploadStep, () => veri_gonder_tt(tip)]),
);

/** What sends a step that has no documents of its own. A step without a sender does not run. */
export function registerUploadSender(step: number, sender: UploadSender): void {
  senders.set(step, sender);
}

/** Tells of every step when it begins, and of nothing when the run has ended. */
export const onUploadRun = makePubSubContext<UploadRun | undefined>();

/** '1' while a run is under way. */
export let glb_veri_gonder_status: '0' | '1' = '0';

/** Sends everything that waits on the device, and tells at the end what became of it. */
export async function veri_gonder(): Promise<void> {
  if (askida_fatura_var_mi()) return showAlert(ceviriGetir(texts.collectSuspendedInvoice));
  // Where data comes and goes by itself, nobody is kept from working.
  const quiet = userNumber('online_veri_indir_suresi') > 0;
  if (glb_veri_gonder_status !== '0') {
    return quiet ? showAlert(ceviriGetir(texts.uploadRunning)) : undefined;
  }
  void kullanici_hareket_logla('VERI_GONDER_BASLA');
  if (connectionType() === 'none') {
    void kullanici_hareket_logla('VERI_GONDER_HATA', 'İnternet bağlantısı yok.');
    return showAlert(ceviriGetir(texts.uploadOffline));
  }

  glb_veri_gonder_status = '1';
  const closeProgress = quiet ? undefined : veriGonderModal(onUploadRun);
  const results = await runSteps();
  onUploadRun.publish(undefined);
  closeProgress?.();
  // Signed out: the application is about to start again.
  if (!results) return;
  glb_veri_gonder_status = '0';
  void kullanici_hareket_logla('VERI_GONDER_TAMAM');
  if (!quiet || [...results.values()].some(isFailure)) await showUploadResults(results);
}

/** One step after the other; one that fails stops no other. Nothing when the user was signed out. */
async function runSteps(): Promise<ReadonlyMap<number, GONDERIM_SONUCU> | undefined> {
  const onlyMikro = userNumber('entegrasyon_tipi') === ENTEGRASYON_TIP.MIKROV16;
  const steps = uploadSteps
    .filter((step) => senders.has(step.number) && (!onlyMikro || step.mikrov16))
    .sort((a, b) => a.number - b.number);
  const results = new Map<number, GONDERIM_SONUCU>();
  for (const [done, step] of steps.entries()) {
    onUploadRun.publish({ step, share: done / steps.length, results });
    const result = await runStep(step);
    if (result === undefined) return undefined;
    results.set(step.number, result);
    step.afterwards?.();
  }
  return results;
}

async function runStep({ number }: UploadStep): Promise<UploadResult> {
  try {
    return await senders.get(number)?.();
  } catch (error) {
    console.error(`Upload step ${number} failed`, error);
    return GONDERIM_SONUCU.HATA;
  }
}
