/*
 * Decides whether a planned transfer may be saved when some of its lines were not ordered. An
 * empty transfer is refused first, and only then does the user's rule forbid, ask or let pass;
 * undefined means that nothing stands in the way.
 */
import type { BaseDocument } from '../../document/document';
import { isOrdered } from '../../document/lines';
import { DEPOMIKTAR_KONTROL_TIP } from '../../document/options';
import { texts as documentTexts } from '../../document/texts';
import { userNumber } from '../../domain/user';
import { CANCELLED, type Refusal } from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import { askConfirm } from '../../ui/dialogs';
import { texts } from './texts';

/** A planned transfer ships something, and only what was ordered unless the user may add more. */
export async function checkOffOrderLines({
  stok_listesi,
}: BaseDocument): Promise<Refusal | undefined> {
  // Quantities of 0 and 0 are refused like an empty list, while 0 and 2 go on.
  if (!stok_listesi.some((line) => line.miktar > 0)) {
    return { refused: ceviriGetir(documentTexts.nothingToSave) };
  }
  if (stok_listesi.every(isOrdered)) return undefined;
  switch (userNumber('miktarkontrol_planli_deposevk')) {
    case DEPOMIKTAR_KONTROL_TIP.DURDUR:
      return { refused: ceviriGetir(texts.notOrderedForbidden) };
    case DEPOMIKTAR_KONTROL_TIP.UYAR_DEVAMET:
      return (await askConfirm(ceviriGetir(texts.saveNotOrdered))) ? undefined : CANCELLED;
    // Any other value, such as 0, lets the lines through without a question.
    default:
      return undefined;
  }
}
