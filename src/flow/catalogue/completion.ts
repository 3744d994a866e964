import { scans } from '../../entry/scan/scanLine';
import { type Guarded, oneAtATime } from '../../ui/guard';
import { evrakTamamla } from '../complete';
import type { OpenDocument } from '../kind';

/** Completes the document, or takes it to another `step`, once the last step of a stepper is in it. */
export const completeWhenIdle = (open: OpenDocument, step = evrakTamamla): Guarded<[], void> =>
  oneAtATime(async () => {
    await scans.idle();
    await step(open);
  });
