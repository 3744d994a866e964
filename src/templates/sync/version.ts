import type { Dialog } from 'framework7/types';
import { html } from 'lit-html';
import { application_name } from '../../base/settings';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { NotAvailable } from '../../platform/bridge';
import { installPackage } from '../../platform/packages';
import { announcedVersion } from '../../sync/version';
import { ask, showAlert } from '../../ui/dialogs';
import { myApp } from '../../ui/screen';
import { texts } from './texts';

export async function versionAlertClicked(): Promise<void> {
  const version = announcedVersion();
  if (!version) return;
  const text = html`Yeni Versiyon <b>(${version})</b> Bulunmaktadır! Lütfen Uygulamanızı Güncelleyiniz!`;
  await ask({
    title: application_name,
    text: '',
    content: html`<div class="dialog-text">${text}</div>`,
    buttons: [{ text: ceviriGetir(words.ok), answer: true, strong: true }],
  });
}

/** Fetches an update and has it installed, showing how far it has come. */
export async function downloadApk(download_url: string): Promise<void> {
  let dialog: Dialog.Dialog | undefined;
  try {
    await installPackage(download_url, ({ received, total }) => {
      if (!dialog?.opened) {
        dialog = myApp.dialog.progress('KorVEND Güncellemesi İndiriliyor...', 0);
      }
      if (!total) return;
      const percent = Math.floor((received * 100) / total);
      dialog.setText(`%${percent}`);
      dialog.setProgress(percent);
    });
  } catch (error) {
    console.error(error);
    if (error instanceof NotAvailable) await showAlert(ceviriGetir(texts.noPackages));
  } finally {
    dialog?.close();
  }
}
