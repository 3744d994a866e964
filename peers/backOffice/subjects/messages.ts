/*
 * Keeps the messages sent from the page and gives each terminal user those that are meant for them
 * and not yet read. All parts share one array: the `message` change appends to it, `unread`
 * filters it for the caller, and `markRead` notes the caller in the message's own set, so the
 * message stays unread for the others.
 */
import * as v from 'valibot';
import { TERMINAL_MESAJ_TIP } from '../../../src/domain/enums';
import { html } from '../../demo/html';
import { button, table } from '../../demo/pieces';
import { action } from '../../standIn';
import { type Call, recordMethod, type Subject } from '../subject';
import { number } from '../values';

const Message = v.object({
  metin: v.string(),
  tip: v.optional(v.number(), TERMINAL_MESAJ_TIP.YONETICI_MESAJ),
  /** For everybody when left out. */
  kullanici_adi: v.optional(v.string()),
});

/** Messages from the office to the terminals. */
export function messages() {
  const all: (v.InferOutput<typeof Message> & { id: number; readBy: Set<string> })[] = [];

  // A message without a recipient falls back to the caller's own name and so matches everyone. The
  // rows are plain arrays, so the order of type, id and text matters.
  const unread = ({ user: { kullanici_adi } }: Call) =>
    all
      .filter((message) => (message.kullanici_adi ?? kullanici_adi) === kullanici_adi)
      .filter((message) => !message.readBy.has(kullanici_adi))
      .map((message) => [message.tip, message.id, message.metin]);

  function markRead({ user, body }: Call) {
    // An unknown id yields undefined instead of `true`. Marking a message twice changes nothing,
    // as readers are kept in a set.
    const message = all.find(({ id }) => id === number(body.mesaj_id));
    message?.readBy.add(user.kullanici_adi);
    return message && true;
  }

  return {
    methods: {
      pelmor_terminal_mesajlari_getir: { ...recordMethod(unread), withoutPassword: true },
      pelmor_terminal_mesaj_okundu_isaretle: { ...recordMethod(markRead), withoutPassword: true },
    },
    changes: {
      message: action(Message, (message) => {
        // Counting from the length gives unique ids from 1 on, as long as messages are never
        // removed from the array.
        all.push({ ...message, id: all.length + 1, readBy: new Set() });
      }),
    },
    section: () => ({
      title: 'Messages',
      content: html`
        ${button('Send to all terminals', 'message', { asked: { metin: 'Message' } })}
        ${table(all, { Message: (it) => it.metin, 'Read by': (it) => [...it.readBy].join(', ') }, 'None sent yet.')}`,
    }),
  } satisfies Subject;
}
