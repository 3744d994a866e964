/*
 * Shows an upload run in two stages: a progress dialog that follows a channel while the run goes
 * on, and a list with one result for each kind of data afterwards. The two share no state; the
 * caller closes the first with the function it got back and passes the results to the second.
 */
import { html } from 'lit-html';
import type { Channel } from '../../base/channel';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import {
  GONDERIM_SONUCU,
  gonderim_sonucu_duzenle,
  isFailure,
  type UploadRun,
  uploadSteps,
} from '../../sync/upload/uploadSteps';
import { showFacts } from '../../ui/facts';
import { icon } from '../../ui/icon';
import { openProgress } from '../../ui/progress';
import { pressBack } from '../../ui/screen';
import { texts } from './texts';

/** Shows how far a run has come; what it hands back closes it. */
export function veriGonderModal(run: Channel<UploadRun | undefined>): () => void {
  const text = ceviriGetir(texts.sending);
  const dialog = openProgress();
  const draw = (now: UploadRun | undefined) =>
    dialog.show(now ? { text, detail: ceviriGetir(now.step.text), share: now.share } : { text });
  // Puts up the general text at once, before the channel has reported a step.
  draw(undefined);
  run.subscribe(draw);
  // Unsubscribing needs the very same `draw` that was subscribed. If it stayed on the channel, a
  // later run would draw into a closed dialog.
  return () => {
    run.unsubscribe(draw);
    dialog.close();
  };
}

/**
 * Failures are picked out first; 'quiet' is left for whatever neither failed nor was sent.
 */
function looks(result: GONDERIM_SONUCU): string {
  if (isFailure(result)) return 'bad';
  return result === GONDERIM_SONUCU.GONDERILDI ? 'good' : 'quiet';
}

/** What became of each kind of data; ends when the user has closed it. */
export async function showUploadResults(
  results: ReadonlyMap<number, GONDERIM_SONUCU>,
): Promise<void> {
  // A step that names a `shownWith` setting is listed only if that setting is 1 for the user; a
  // step without one is always listed.
  const steps = uploadSteps.filter(({ shownWith }) => !shownWith || userNumber(shownWith) === 1);
  const tick = html`<button type="button" class="link icon-only" aria-label=${ceviriGetir(words.turnOff)} @click=${pressBack}>
    ${icon('square-check')}
  </button>`;
  await showFacts(
    { title: ceviriGetir(texts.uploadResults), left: html``, right: tick },
    steps.map(({ number, text }) => {
      // A step with no entry in the map still gets a row, as one that did not run.
      const result = results.get(number) ?? GONDERIM_SONUCU.CALISMADI;
      return {
        label: ceviriGetir(text),
        value: gonderim_sonucu_duzenle(result),
        look: looks(result),
      };
    }),
    { className: 'upload-results' },
  );
}
