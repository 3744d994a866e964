import type { Header } from '../../domain/evrak';
import { userNumber } from '../../domain/user';
import { pickForNextHeader } from '../../entry/header/form';
import { askConfirm } from '../../ui/dialogs';

export const COLLECTION_START = '/zpages/pelmor_satis/tahsilat/tahsilatsecim/';

export const offersCollection = (): boolean =>
  userNumber('yetki_tahsilat') === 1 && userNumber('satistan_sonra_tahsilat_sorulsun') === 1;

/** Offers a collection from the customer of a sale; answers with its start page when it is wanted. */
export async function offerCollection({
  cari_kodu = '',
  cari_adres_no = 0,
  cari_adres_id,
}: Header): Promise<string | undefined> {
  if (!(await askConfirm('Evrak kaydedildi. Tahsilat makbuzu girmek ister misiniz?')))
    return undefined;
  pickForNextHeader({ cari_kodu, adres_no: cari_adres_no, cari_adres_id });
  return COLLECTION_START;
}
