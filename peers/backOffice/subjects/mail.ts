/*
 * Answers `evrak_mail_gonder` by adding one outbox entry per customer, which the section then
 * shows. A request is checked for its shape first (99), then against the server switch (3), and
 * only then customer by customer. One customer's failure does not stop the others: the names are
 * gathered into a single reply with status 2.
 */
import * as v from 'valibot';
import { json, read } from '../../../src/base/schemas';
import { html } from '../../demo/html';
import { button, note, table } from '../../demo/pieces';
import { action } from '../../standIn';
import { type Call, type Office, type Subject, textMethod } from '../subject';

/**
 * Loose, because `send` also reads `sira_no`, which is not declared here; a plain `v.object` would
 * strip it.
 */
const Evrak = v.looseObject({ cari_kodu: v.string(), seri_no: v.string() });

const Request = v.object({
  message_content: json(v.record(v.string(), v.record(v.string(), v.array(Evrak)))),
  plasiyer_adi: v.string(),
});

/** Mails documents to their customers, one mail each. A customer without an address gets none. */
export function mail({ wholesaler }: Office) {
  const outbox: { to: string; from: string; documents: string[] }[] = [];
  let isDown = false;

  function send({ body, refuse }: Call) {
    const request = read(Request, body);
    if (!request || typeof body.message_content !== 'string') return { status: 99 };
    if (isDown) return { status: 3 };
    let failed = '';
    // `n` counts customers from 0, so a `refuse` of 2 fails the first two even if they have an
    // address.
    for (const [n, [code, kinds]] of Object.entries(request.message_content).entries()) {
      const customer = wholesaler.rows('CARI_HESAPLAR').find((it) => it.cari_kodu === code);
      if (n < refuse || !customer?.eposta) {
        failed += `${customer?.cari_adi ?? code};`;
        continue;
      }
      const documents = Object.entries(kinds).flatMap(([tip, list]) =>
        list.map(({ seri_no, sira_no }) => `${tip} ${seri_no}-${sira_no}`),
      );
      outbox.push({ to: String(customer.eposta), from: request.plasiyer_adi, documents });
    }
    // Each failure adds at least its semicolon, so the text is empty only if nobody failed; two
    // failures read `A;B;`.
    return failed ? { status: 2, mail_gonderilemeyen_cariler: failed } : { status: 1 };
  }

  return {
    methods: { evrak_mail_gonder: { ...textMethod(send), withoutUser: true } },
    changes: {
      switchMailServer: action(v.object({}), () => {
        isDown = !isDown;
      }),
    },
    section: () => ({
      title: 'Mail',
      content: html`
        ${note(`The mail server is ${isDown ? 'down' : 'up'}.`)}
        ${button('Switch it', 'switchMailServer')}
        ${table(outbox, { To: (it) => it.to, From: (it) => it.from, Documents: (it) => it.documents.join(', ') }, 'None sent yet.')}`,
    }),
  } satisfies Subject;
}
