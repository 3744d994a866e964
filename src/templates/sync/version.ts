/*
 * Tells the user of an announced version, and separately downloads a package and hands it over for
 * installation, with a progress dialog meanwhile.
 */
import { html } from 'lit-html';
import { application_name } from '../../base/settings';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { installPackage } from '../../platform/packages';
import { announcedVersion } from '../../sync/version';
import { ask, showAlert } from '../../ui/dialogs';
import { progressDialog } from './progress';
import { texts } from './texts';

export async function versionAlertClicked(): Promise<void> {
  const version = announcedVersion();
  if (!version) return;
  // A template, not a string, because the version is set in bold; that is why it goes in as
  // `content` and `text` stays empty.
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
  const text = 'KorVEND Güncellemesi İndiriliyor...';
  const show = progressDialog();
  // With 512 of 2048 bytes received, the detail is %25 and the share 0.25. While the total is
  // unknown or 0, only the text is shown, which also avoids dividing by zero. An error is logged
  // and leaves `isHandedOver` undefined.
  const isHandedOver = await installPackage(download_url, ({ received, total }) => {
    if (!total) return show({ text });
    show({ text, detail: `%${Math.floor((received * 100) / total)}`, share: received / total });
  }).catch(console.error);
  // Closes the progress after success and failure alike, before the alert can come up.
  show(undefined);
  if (!isHandedOver) await showAlert(ceviriGetir(texts.updateFailed));
}
