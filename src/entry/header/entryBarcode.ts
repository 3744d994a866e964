import { html } from 'lit-html';
import { EVRAK_TURU } from '../../document/types';
import { userNumber } from '../../domain/user';
import { ask, showAlert } from '../../ui/dialogs';
import { myApp } from '../../ui/screen';
import { listenForBarcodes, scanWithCamera } from '../scan/barcodes';
import { secilen_cari_getir } from './customer';
import { chooseCustomer } from './form';
import type { HeaderForm } from './types';

/** Customer and address from a scanned code; in its second form it also says which document is made. */
export async function evrakGirisBarkodOkut(form: HeaderForm, redraw: () => void): Promise<void> {
  const closed = new AbortController();
  let barkod: string | undefined;
  const withCamera = await ask({
    title: 'Evrak Giriş Barkodu Okutunuz',
    text: '',
    content: html`<div class="spinner"></div>`,
    onShow: (dialog) =>
      listenForBarcodes(closed.signal, (read) => {
        barkod ??= read;
        myApp.dialog.close(dialog);
      }),
    buttons: [
      { text: 'KAMERAYLA OKUT', answer: true, strong: true },
      { text: 'VAZGEÇ', answer: false, color: 'red' },
    ],
    vertical: true,
  });
  closed.abort();
  if (withCamera) barkod = await scanWithCamera();
  if (barkod === undefined) return;
  await cariTara(form, barkod);
  redraw();
}

const TYPES = new Map([
  ['FAT', EVRAK_TURU.FATURA],
  ['IRS', EVRAK_TURU.IRSALIYE],
]);

/** The parts of an entry code, by the right to scan one. */
const FORMS = new Map([
  [1, ['cari_kodu', 'adres_no']],
  [2, ['evrak_turu', 'cari_kodu', 'adres_no']],
]);

/** Takes customer and address from an entry code, and the type of the document when it has one. */
export async function cariTara(form: HeaderForm, barkod: string): Promise<void> {
  const parts = barkod.split(';');
  const names = FORMS.get(userNumber('yetki_satis_evrak_giris_barkod')) ?? [];
  const part = (name: string) => parts[names.indexOf(name)] ?? '';
  try {
    const cari = await secilen_cari_getir(part('cari_kodu'), part('adres_no'));
    if (!cari) return await showAlert('Cari bulunamadı!');
    const isOther =
      cari.cari_kodu !== form.cari?.cari_kodu || cari.adres_no !== form.cari?.adres_no;
    if (!form.locked.has('carisecim')) chooseCustomer(form, { ...cari, cari_odemeplan_no: 0 });
    else if (isOther) return await showAlert('Okutulan barkod, ziyaret edilen cariye ait değil!');
  } catch (error) {
    console.error(error);
    return showAlert('db error: ', String(error));
  }
  const evrak_turu = TYPES.get(part('evrak_turu'));
  if (evrak_turu !== undefined) form.values.evrak_turu = String(evrak_turu);
}
