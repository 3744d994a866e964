/*
 * Handles a scanned barcode that the caller could not use. `offerUnknownBarcode` looks up its
 * stock first: if one is found, the user is told why it is not offered. Otherwise the barcode is
 * either reported as not found or passed to `offer`, which asks what to do with it, leaves it in
 * `glb_stok_barkod_temp` and opens the chosen page.
 */
import { html } from 'lit-html';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { stockBehind } from '../../store/stock/stockFigures';
import { glb_stok_barkod_temp } from '../../templates/stock/cardPages';
import { choose } from '../../ui/choose';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navigate } from '../../ui/screen';
import { texts } from './texts';

const PICK_STOCK = '/zpages/pelmor_satis/stoksec/stoksec/';
const NEW_STOCK = '/zpages/pelmor_satis/stok/stok_yeni/';

const offer = oneAtATime(async (barkod: string) => {
  // Both questions end in a path or in something falsy: without the right to add stock cards, a
  // confirmed question leads to `PICK_STOCK` and a declined one gives false.
  const page =
    userNumber('yetki_stok_karti_ekle') === 1
      ? await choose(
          [
            { icon: 'barcode', text: 'Sadece Barkod Ekle', answer: PICK_STOCK },
            { icon: 'square-plus', text: 'Yeni Stok Kartı Ekle', answer: NEW_STOCK },
          ],
          html`<span class="bad">Stok Bulunamadı!</span> ${barkod}`,
        )
      : (await askConfirm(ceviriGetir(texts.matchBarcode), barkod)) && PICK_STOCK;
  if (!page) return;
  // Handed over before the page opens, since the path does not carry the barcode.
  glb_stok_barkod_temp.give(barkod);
  navigate(page);
});

/** Reports an unknown barcode; a user with the right can assign it to a stock. */
export async function offerUnknownBarcode(barkod: string, onlyReport = false): Promise<void> {
  const stok = await stockBehind(barkod);
  if (stok) {
    // A complete stock was left out for another reason, so the two cases get different texts.
    const why = ceviriGetir(stok.isComplete ? texts.notOffered : texts.incompleteStock);
    return showAlert(`${stok.stok_adi}\n${why}`, barkod);
  }
  // While the question about another barcode is open, this one is only reported.
  if (onlyReport || userNumber('barkod_stok_ekle') !== 1 || offer.running) {
    return showAlert(ceviriGetir(words.stockNotFound), barkod);
  }
  await offer(barkod);
}
