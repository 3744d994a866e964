import type { Header } from '../../domain/evrak';
import { userText } from '../../domain/user';
import type { Statement } from '../../platform/database';
import { db } from '../databases';

/*
 * The back office closes a marketplace order before its document is stored here. So the document is noted
 * before the back office is asked, and the note goes in the transaction that stores it.
 */

export interface Closing<E extends Header> {
  /** Names the order: it has one note at most. */
  siparis: string;
  /** The kind that it will be stored as. */
  tur: string;
  evrak: E;
}

/** True: an earlier attempt at this order was never settled. */
export async function noteClosing({ siparis, tur, evrak }: Closing<Header>): Promise<boolean> {
  const earlier = await db.row('SELECT 1 FROM pazaryeri_kapanislari WHERE siparis = ?', [siparis]);
  await db.run(
    'INSERT OR REPLACE INTO pazaryeri_kapanislari (siparis, tur, kullanici_adi, icerik) VALUES (?, ?, ?, ?)',
    [siparis, tur, userText('kullanici_adi'), JSON.stringify(evrak)],
  );
  return earlier !== undefined;
}

export const closingSettled = (siparis: string): Statement => ({
  sql: 'DELETE FROM pazaryeri_kapanislari WHERE siparis = ?',
  args: [siparis],
});

/** Only this user's: the orders are claimed in his name. */
export async function openClosings<E extends Header>(): Promise<Closing<E>[]> {
  const rows = await db.rows<{ siparis: string; tur: string; icerik: string }>(
    'SELECT siparis, tur, icerik FROM pazaryeri_kapanislari WHERE kullanici_adi = ? ORDER BY rowid',
    [userText('kullanici_adi')],
  );
  return rows.map(({ icerik, ...row }) => ({ ...row, evrak: JSON.parse(icerik) }));
}
