import * as v from 'valibot';
import { asText } from '../../base/schemas';
import { readReply } from '../../domain/reply';
import { userText } from '../../domain/user';
import { MAILED, type MailDocument } from '../../store/documents/mail';
import { cloudUri, postToBackOffice } from '../request';

// The back office answers only when its last mail has left.
const TIMEOUT = 600_000;

export const MAIL_STATUS = { SENT: 1, PARTLY_SENT: 2, SMTP_FAILED: [3, 4] };

const Verdict = v.object({ mail_gonderilemeyen_cariler: asText });

/** Customer code to type to documents, in the order of the list. */
function grouped(documents: readonly MailDocument[]) {
  const customers = new Map<string, Record<string, unknown[]>>();
  const listed = [...documents].sort(
    (a, b) => MAILED.indexOf(a.tip) - MAILED.indexOf(b.tip) || a.id - b.id,
  );
  for (const { cari_kodu, tip, evrakDetay } of listed) {
    const own = customers.get(cari_kodu);
    customers.set(cari_kodu, { ...own, [tip]: [...(own?.[tip] ?? []), JSON.parse(evrakDetay)] });
  }
  return Object.fromEntries(customers);
}

/** Has the back office mail documents to their customers. Fails without a readable reply. */
export async function evrak_mail_gonder(
  documents: readonly MailDocument[],
): Promise<{ status: number; notMailed: string[] }> {
  const request = {
    message_content: JSON.stringify(grouped(documents)),
    plasiyer_adi: userText('tam_adi'),
    cloudUri: cloudUri(),
  };
  const payload = await postToBackOffice('evrak_mail_gonder', request, { timeout: TIMEOUT });
  const { status, body } = readReply(payload, Verdict);
  if (!body || Number.isNaN(status)) throw new Error('The reply holds no verdict');
  return { status, notMailed: body.mail_gonderilemeyen_cariler.split(';').filter(Boolean) };
}
