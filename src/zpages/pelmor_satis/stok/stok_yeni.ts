/*
 * Creates a stock card with the full form. If a document handed over a barcode, it is stored with
 * the card and the user goes back afterwards. Otherwise a user who may edit cards goes on to the
 * new card's edit page to define barcodes, and the others just get a message.
 */
import { userNumber } from '../../../domain/user';
import { ceviriGetir } from '../../../languages';
import { editCard, glb_stok_barkod_temp } from '../../../templates/stock/cardPages';
import { newCodeOf, yeni_stok_ekle } from '../../../templates/stock/cardRecords';
import { texts } from '../../../templates/stock/texts';
import { showAlert } from '../../../ui/dialogs';
import { goBack, type Screen } from '../../../ui/screen';
import { newCardPage } from './stok.newCard';

const stok_yeni: Screen = (page) => {
  // Set when a document has met a barcode that no card has.
  const barkod = glb_stok_barkod_temp.take();
  return newCardPage(page, {
    fields: ({ full }) => full(),
    asksOnLeave: true,
    save: (form) => yeni_stok_ekle(form, barkod),
    async saved(form) {
      if (barkod) {
        await showAlert(ceviriGetir(texts.added));
        goBack();
      } else if (userNumber('yetki_stok_karti_duzenle') === 1) {
        await showAlert(ceviriGetir(texts.addedDefineBarcodes));
        editCard(newCodeOf(form), { replace: true });
      } else {
        await showAlert(ceviriGetir(texts.addedSendData));
      }
    },
  });
};

export default stok_yeni;
