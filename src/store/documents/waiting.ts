import { LCK_FLG, type O_EVRAK_TIPI } from '../../domain/enums';
import { db } from '../databases';
import { EVRAK_AKTARIM_DURUM } from './documents';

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
