import { html } from '../../demo/html';
import { button, note } from '../../demo/pieces';
import { Fault } from '../../faults';
import { action } from '../../standIn';
import type { Office, Subject } from '../subject';

const BUTTONS = new Map<Fault['kind'], string>([
  ['drop-after', 'Book it, but lose the reply'],
  ['drop', 'Hang up'],
  ['refuse', 'Send it back'],
]);

/** Lets a visitor see that no document is lost or booked twice. */
export function mishaps({ faults }: Office) {
  return {
    changes: { fault: action(Fault, (fault) => faults.add([fault])) },
    section() {
      const pending = faults.pending().map(({ kind }) => BUTTONS.get(kind) ?? kind);
      return {
        title: 'Trouble with the next upload',
        content: html`
          ${[...BUTTONS].map(([kind, label]) => button(label, 'fault', { given: { kind, method: 'pelmor_veri_gonder_v2' } }))}
          ${note(pending.length > 0 ? `To come: ${pending.join('; ')}.` : 'None is planned.')}`,
      };
    },
  } satisfies Subject;
}
