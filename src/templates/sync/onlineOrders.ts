import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import type { Answer } from '../../sync/online/rows';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';

/** Covers the screen while the back office is asked. Undefined when it has no rows; the user is told why. */
export async function waitForRows<Row>(
  ask: () => Promise<Answer<Row>>,
): Promise<Row[] | undefined> {
  const answer = await covered(ask);
  if (answer.outcome === 'found') return answer.rows;
  if (answer.outcome !== 'signedOut') {
    const title = answer.outcome === 'failed' ? ceviriGetir(words.information) : undefined;
    await showAlert(ceviriGetir(answer.message), title);
  }
  return undefined;
}
