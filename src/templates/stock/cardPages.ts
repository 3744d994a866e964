import { handover } from '../../base/handover';
import { userNumber } from '../../domain/user';
import { followCards } from '../../store/cards/following';
import { type NavigateOptions, navigate } from '../../ui/screen';
import type { CardForm } from './cardRecords';

/* The ways to the stock pages, and what each is handed: a page is built anew whenever it is shown. */

const CARDS = '/zpages/pelmor_satis/stok/';

export function onYeniStokEkleClicked(): void {
  navigate(CARDS + (userNumber('yetki_hizli_stok_ekle') === 1 ? 'stok_yeni_v2/' : 'stok_yeni/'));
}

/** The card on the edit page, as it was shown first and with what has been typed into it. */
export let editedCard: { stok_kodu: string; shown?: CardForm; typed?: CardForm | undefined } = {
  stok_kodu: '',
};

followCards(() => editedCard);

export function editCard(stok_kodu: string, options?: NavigateOptions): void {
  editedCard = { stok_kodu };
  navigate(`${CARDS}stok_duzenle/`, options);
}

/** The stock code that the price checker opens with. */
export const codeToCheck = handover<string>();

/** What the barcode definition opens with; `fromCard` fixes the stock and leads back to its card. */
export const glb_barkod_tanit = handover<{
  stok_kodu?: string | undefined;
  barkod?: string;
  fromCard?: boolean;
}>();
followCards(glb_barkod_tanit.held);

/** The unknown barcode that the stock picker or the new card is to give to a stock. */
export const glb_stok_barkod_temp = handover<string>();
