import * as v from 'valibot';
import { json, read } from '../../base/schemas';
import { getlocalstorage, storageKeys } from '../../base/storage';
import { ASKIDA_FATURA } from '../../domain/suspendedInvoice';
import type { Runner } from '../../platform/database';
import { storeWith } from '../changes';
import { mentionsOf, NEW_CUSTOMERS, type UnsentCard } from '../queues/newCards';
import { GUNLUK_OZET } from './dailySummary';
import { storing } from './documents';
import { EVRAK_AKTARIM_DURUM } from './row';

/** Where documents, finished or not, wait as JSON. */
const PLACES = [
  ['doc2', 'evrakDetay', `evrakAktarimDurum <> ${EVRAK_AKTARIM_DURUM.AKTARILDI}`],
  ['terminal_odemeleri', 'icerik', 'islendi = 0'],
  ['depo_sayim_yedekler', 'icerik', 'TRUE'],
  ['depo_sayim_yedek_satirlari', 'icerik', 'TRUE'],
  ['etiket_kuyruk_yedek', 'icerik', 'TRUE'],
] as const;

/** The JSON text with the card's new code; undefined when it does not name the card. */
function recoded(text: unknown, card: UnsentCard, code: string): string | undefined {
  const value = read(json(v.unknown()), text);
  const mentions = mentionsOf(card, value);
  for (const mention of mentions) mention[card.of.code] = code;
  return mentions.length > 0 ? JSON.stringify(value) : undefined;
}

async function recodeRows(tx: Runner, card: UnsentCard, code: string): Promise<void> {
  for (const [name, column, waits] of PLACES) {
    const rows = await tx.rows<{ place: number; text: string }>(
      `SELECT rowid AS place, ${column} AS text FROM ${name} WHERE ${waits}`,
    );
    for (const { place, text } of rows) {
      const changed = recoded(text, card, code);
      if (changed === undefined) continue;
      await tx.run(`UPDATE ${name} SET ${column} = ? WHERE rowid = ?`, [changed, place]);
      if (name !== 'doc2' || card.of !== NEW_CUSTOMERS) continue;
      await tx.run('UPDATE doc2 SET evrakCariKodu = ? WHERE id = ? AND evrakCariKodu = ?', [
        code,
        place,
        card.code,
      ]);
    }
  }
}

/**
 * Gives a new card another code wherever something made on the device names it, in one transaction with
 * `moveCard`, which does the same for the card's own rows.
 */
export const recode = (
  card: UnsentCard,
  code: string,
  moveCard: (tx: Runner) => Promise<void>,
): Promise<void> =>
  storing.add(() => {
    const values = [...storageKeys(GUNLUK_OZET), ASKIDA_FATURA]
      .map((key) => [key, recoded(getlocalstorage(key), card, code)])
      .filter(([, changed]) => changed !== undefined);
    return storeWith({ values: Object.fromEntries(values) }, async (tx) => {
      await moveCard(tx);
      await recodeRows(tx, card, code);
    });
  });
