import { O_EVRAK_TIPI } from '../../../src/domain/enums';
import { checkLines, documentStep } from '../booking';
import type { Office, Subject } from '../subject';

/** Sales and returns of marketplace orders. */
export function marketplace({ books, journal }: Office) {
  const step = (tip: O_EVRAK_TIPI) =>
    documentStep(journal, { tip, objection: (evrak) => checkLines(books, evrak) });
  return {
    steps: { 25: step(O_EVRAK_TIPI.PAZARYERI_SATIS), 28: step(O_EVRAK_TIPI.PAZARYERI_IADE) },
  } satisfies Subject;
}
