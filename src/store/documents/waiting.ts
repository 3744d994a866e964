import { LCK_FLG, type O_EVRAK_TIPI } from '../../domain/enums';
import { waitingForAddresses } from '../customers/addresses';
import { db } from '../databases';
import { mentionsOf, unsentCards } from '../queues/newCards';
import { EVRAK_AKTARIM_DURUM } from './row';
import { gonderilecek_evraklari_getir2 } from './sendQueue';

/** Whether the server still lacks a document of this type. One that is being cancelled doesn't count. */
export async function hasDocumentsToSend(tip: O_EVRAK_TIPI): Promise<boolean> {
  const row = await db.row(
    'SELECT 1 FROM doc2 WHERE evrakTipi = ? AND evrakAktarimDurum IN (?, ?) AND lckFlg & ? = 0 LIMIT 1',
    [
      tip,
      EVRAK_AKTARIM_DURUM.AKTARILMADI,
      EVRAK_AKTARIM_DURUM.BEKLIYOR,
      LCK_FLG.PAVO_CANCEL_SALE_LCK,
    ],
  );
  return row !== undefined;
}

/** The documents that name a new card or address which the server lacks: it could book them on another. */
export async function waitingForCards(tip: O_EVRAK_TIPI): Promise<number[]> {
  const cards = await unsentCards();
  const documents = cards.length > 0 ? await gonderilecek_evraklari_getir2(tip) : [];
  const ids = documents
    .filter((evrak) => cards.some((card) => mentionsOf(card, evrak).length > 0))
    .map(({ pelmor_evrak_id }) => pelmor_evrak_id);
  return [...new Set([...ids, ...(await waitingForAddresses(tip))])];
}
