import { Queue } from '../../base/queue';
import type { PAVOPAY_FATURA_OP_TYPES } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import type { Statement } from '../../platform/database';
import { db } from '../../store/databases';
import { isOfficeThere } from '../download/questions';
import { PelmorAPI } from './api';

/** What the back office has to learn of an invoice, or of a step of a collection, on the terminal. */
export type Notice = { evrak: Header; amount: number } & (
  | { refund: boolean }
  | { step: PAVOPAY_FATURA_OP_TYPES }
);

/** Keeps a notice until the back office has taken it: part of the transaction that it tells of. */
export const keptNotice = (notice: Notice): Statement => ({
  sql: 'INSERT INTO terminal_bildirimleri (uuid, icerik) VALUES (?, ?)',
  args: [notice.evrak.uuid ?? '', JSON.stringify(notice)],
});

const send = ({ evrak, amount, ...about }: Notice) =>
  'step' in about
    ? PelmorAPI.CreatePelmorPavoFaturaTahsilat(evrak, amount, about.step)
    : PelmorAPI.CreatePelmorPavoFatura(evrak, amount, about.refund);

async function sendInOrder(): Promise<void> {
  const rows = await db.rows<{ id: number; uuid: string; icerik: string }>(
    'SELECT id, uuid, icerik FROM terminal_bildirimleri ORDER BY id',
  );
  // One that is not taken holds back the later ones of its document, and no others.
  const held = new Set<string>();
  for (const { id, uuid, icerik } of rows) {
    if (held.has(uuid)) continue;
    const answer = await send(JSON.parse(icerik)).catch(() => undefined);
    if (answer?.status) await db.run('DELETE FROM terminal_bildirimleri WHERE id = ?', [id]);
    else held.add(uuid);
    if (!answer && !(await isOfficeThere())) return;
  }
}

const sending = new Queue();

/** Never rejects: what was not taken waits for the next time. */
export const sendNotices = (): Promise<void> =>
  sending.add(sendInOrder).catch((error: unknown) => console.warn('Notices wait', error));

export const hasNotice = async (uuid: string): Promise<boolean> =>
  (await db.row('SELECT 1 FROM terminal_bildirimleri WHERE uuid = ?', [uuid])) !== undefined;
