/*
 * Creates a stock card with the short form: the quick fields, a unit barcode to type or scan, and
 * cost and quantity for users with those rights. After the save a label is offered where one is
 * possible, and then the page is left.
 */
import { nothing } from 'lit-html';
import { userNumber } from '../../../domain/user';
import { scanWithCamera } from '../../../entry/scan/barcodes';
import { ceviriGetir } from '../../../languages';
import { labelGroups } from '../../../print/printers/bindings';
import { scanbarcode_etiket_islem } from '../../../templates/labels/labelFlow';
import { type CardForm, yeni_stok_ekle_v2 } from '../../../templates/stock/cardRecords';
import { texts } from '../../../templates/stock/texts';
import { askConfirm, showAlert } from '../../../ui/dialogs';
import { textField } from '../../../ui/fields';
import { formButton } from '../../../ui/formPage';
import { goBack, type Screen } from '../../../ui/screen';
import { newCardPage } from './stok.newCard';

/**
 * Also resolves when no label is possible or the user declines, so the step back follows in these
 * cases too.
 */
async function offerLabel(form: CardForm): Promise<void> {
  const barkod = form.birim_tanit_birim_barkod.trim();
  // An item without a barcode has no label.
  if (!barkod || !labelGroups.record()) return showAlert(ceviriGetir(texts.added));
  if (await askConfirm(ceviriGetir(texts.addedPrintLabel)))
    await scanbarcode_etiket_islem(barkod, form.stok_kodu);
}

const stok_yeni_v2: Screen = (page) =>
  newCardPage(page, {
    fields({ quick, field, amount, price }) {
      // The text field and the camera button share this field, so a scan ends up where typing
      // does.
      const barcode = field('birim_tanit_birim_barkod', texts.unitBarcode);
      return [
        quick(),
        textField({ ...barcode, placeholder: ceviriGetir(texts.unitBarcodeHint) }),
        formButton('camera', texts.useCamera, async () => {
          const barkod = await scanWithCamera();
          // A scan without a result keeps what was typed before.
          if (barkod) barcode.write(barkod);
        }),
        userNumber('yetki_hizli_stok_maliyet') === 1
          ? price('sube_maliyet_fiyat', texts.cost)
          : nothing,
        userNumber('yetki_hizli_stok_miktar') === 1 ? amount('sube_miktar', texts.onHand) : nothing,
      ];
    },
    save: yeni_stok_ekle_v2,
    saved: (form) => offerLabel(form).then(goBack),
  });

export default stok_yeni_v2;
