/*
 * Puts buttons on the page that plan faults for the upload method. Each button posts a kind, the
 * method and perhaps a note to the `fault` change, which adds it to the office's shared `faults`;
 * the section reads the pending ones back at each rendering.
 */
import * as v from 'valibot';
import { html } from '../../demo/html';
import { button, note } from '../../demo/pieces';
import { Fault } from '../../faults';
import { action } from '../../standIn';
import type { Office, Subject } from '../subject';

/**
 * The order of the entries is the order of the buttons. Keys are limited to the kinds of `Fault`,
 * so a misspelt one does not compile.
 */
const BUTTONS = new Map<Fault['kind'], string>([
  ['drop-after', 'Book it, but lose the reply'],
  ['drop', 'Hang up'],
  ['refuse', 'Send it back'],
]);

/** One document can upset the whole office. It is known by its note. */
const MARKED = new Map<Fault['kind'], string>([
  ['status', 'Report a failure (99)'],
  ['fail', 'Break down (HTTP 500)'],
]);

/** Lets a visitor see that no document is lost or booked twice. */
export function mishaps({ faults }: Office) {
  // Whether `marked` is set decides which map supplies the words. An unmarked kind without a
  // button is shown by its bare name.
  const planned = ({ kind, marked }: Fault) =>
    marked === undefined ? (BUTTONS.get(kind) ?? kind) : `${MARKED.get(kind)} at “${marked}”`;
  return {
    changes: {
      fault: action(Fault, (fault) => faults.add([fault])),
      'no-fault': action(v.unknown(), () => faults.end()),
    },
    section() {
      const pending = faults.pending().map(planned);
      // Both groups of buttons aim at this method; those from `MARKED` also ask the visitor for
      // the note.
      const method = 'pelmor_veri_gonder_v2';
      return {
        title: 'Trouble with the next upload',
        content: html`
          ${[...BUTTONS].map(([kind, label]) => button(label, 'fault', { given: { kind, method } }))}
          ${[...MARKED].map(([kind, label]) =>
            button(label, 'fault', {
              given: { kind, method },
              asked: { marked: 'At every document with this note:' },
            }),
          )}
          ${note(pending.length > 0 ? `To come: ${pending.join('; ')}.` : 'None is planned.')}
          ${pending.length > 0 ? button('End the trouble', 'no-fault') : ''}`,
      };
    },
  } satisfies Subject;
}
