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
  /** How its picker left it, without knowing whether the order was closed. */
  son_hali?: E | undefined;
}

/** In place of an earlier attempt at the same order. */
export async function noteClosing({ siparis, tur, evrak }: Closing<Header>): Promise<void> {
  await db.run(
    'INSERT OR REPLACE INTO pazaryeri_kapanislari (siparis, tur, kullanici_adi, icerik) VALUES (?, ?, ?, ?)',
    [siparis, tur, userText('kullanici_adi'), JSON.stringify(evrak)],
  );
}

/** Does nothing for an order whose end is known. */
export async function noteLeft(siparis: string, evrak: Header): Promise<void> {
  await db.run('UPDATE pazaryeri_kapanislari SET son_hali = ? WHERE siparis = ?', [
    JSON.stringify(evrak),
    siparis,
  ]);
}

export const closingSettled = (siparis: string): Statement => ({
  sql: 'DELETE FROM pazaryeri_kapanislari WHERE siparis = ?',
  args: [siparis],
});

/** Only this user's: the orders are claimed in his name. */
export async function openClosings<E extends Header>(): Promise<Closing<E>[]> {
  const rows = await db.rows<{
    siparis: string;
    tur: string;
    icerik: string;
    son_hali: string | null;
  }>(
    `SELECT siparis, tur, icerik, son_hali FROM pazaryeri_kapanislari
     WHERE kullanici_adi = ? ORDER BY rowid`,
    [userText('kullanici_adi')],
  );
  return rows.map(({ siparis, tur, icerik, son_hali }) => ({
    siparis,
    tur,
    evrak: JSON.parse(icerik),
    son_hali: son_hali === null ? undefined : JSON.parse(son_hali),
  }));
}
