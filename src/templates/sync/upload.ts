import { html } from 'lit-html';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { refusedByStep } from '../../store/queues/queues';
import { onUploadRun, uploadAll } from '../../sync/upload/upload';
import {
  GONDERIM_SONUCU,
  gonderim_sonucu_duzenle,
  isFailure,
  uploadSteps,
} from '../../sync/upload/uploadSteps';
import { showAlert } from '../../ui/dialogs';
import { showFacts } from '../../ui/facts';
import { barButton } from '../../ui/navbar';
import { currentPage, pressBack } from '../../ui/screen';
import { progressDialog } from './progress';
import { texts } from './texts';
import './uploadScreens.less';

/** Shows the progress of every upload run that the user has to wait for. */
export function watchUploads(): void {
  const veriGonderModal = progressDialog();
  onUploadRun.subscribe((run) => {
    if (!run || run.quiet) return veriGonderModal(undefined);
    const { step, share } = run;
    const detail = ceviriGetir(step?.text ?? '');
    veriGonderModal({ text: ceviriGetir(texts.sending), detail, share });
  });
}

/** Sends everything that waits on the device, and shows how it went. */
export async function veri_gonder(): Promise<void> {
  const { refusal, results } = await uploadAll();
  if (refusal) await showAlert(ceviriGetir(refusal));
  if (!results) return;
  await showUploadResults(results);
  // The user may have gone on to a document during a quiet run.
  if (
    currentPage() === 'workgroup' &&
    [...results.values()].includes(GONDERIM_SONUCU.REDDEDILEN_VAR)
  ) {
    await (await import('./corrections')).offerCorrections();
  }
}

function looks(result: GONDERIM_SONUCU): string {
  if (isFailure(result)) return 'bad';
  return result === GONDERIM_SONUCU.GONDERILDI ? 'good' : 'quiet';
}

/** What went wrong comes first, then what was sent: most kinds have had nothing to send. */
const PLACES = ['bad', 'good', 'quiet'];

/** Shows the result for each kind of data; resolves when the user closes it. */
async function showUploadResults(results: ReadonlyMap<number, GONDERIM_SONUCU>): Promise<void> {
  const steps = uploadSteps.filter(({ shownWith }) => !shownWith || userNumber(shownWith) === 1);
  const tick = barButton('square-check', ceviriGetir(words.turnOff), pressBack);
  const refused = await refusedByStep();
  await showFacts(
    { title: ceviriGetir(texts.uploadResults), left: html``, right: tick },
    steps
      .map(({ number, text }) => {
        const result = results.get(number) ?? GONDERIM_SONUCU.CALISMADI;
        const names = result === GONDERIM_SONUCU.REDDEDILEN_VAR ? refused.get(number) : undefined;
        return {
          label: ceviriGetir(text),
          value: [gonderim_sonucu_duzenle(result), ...(names ?? [])].join('\n'),
          look: looks(result),
        };
      })
      .sort((a, b) => PLACES.indexOf(a.look) - PLACES.indexOf(b.look)),
    { className: 'upload-results' },
  );
}
