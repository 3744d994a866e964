import { scans } from '../../entry/scan/scanLine';
import { type Guarded, oneAtATime } from '../../ui/guard';
import { evrakTamamla } from '../flow/complete';
import type { OpenDocument } from '../flow/kind';

/** Completes the document once the last step of a stepper is in it. */
export const completeWhenIdle = (open: OpenDocument): Guarded<[], void> =>
  oneAtATime(async () => {
    await scans.idle();
    await evrakTamamla(open);
  });
