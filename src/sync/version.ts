import type { Dialog } from 'framework7/types';
import { html } from 'lit-html';
import { makePubSubContext } from '../base/channel';
import { isRecord } from '../base/payload';
import { application_name } from '../base/settings';
import { getlocalstorage, removelocalstorage, setlocalstorage } from '../base/storage';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { NotAvailable } from '../platform/bridge';
import { appVersion } from '../platform/device';
import { installPackage } from '../platform/packages';
import { ask, showAlert } from '../ui/dialogs';
import { myApp } from '../ui/screen';
import { PelmorAPI } from './online/api';
import { texts } from './texts';

const ANNOUNCED = 'new_version_alert';

/** A newer version of the application was announced. */
export const onNewVersion = makePubSubContext<string>();

const isInstalled = (version: string): boolean =>
  appVersion.localeCompare(version, 'en', { numeric: true }) >= 0;

/** The newer version that the back office has told of; the empty text when there is none. */
export function announcedVersion(): string {
  const version = getlocalstorage(ANNOUNCED);
  if (version && isInstalled(version)) {
    removelocalstorage(ANNOUNCED);
    return '';
  }
  return version;
}

/** Asks for a newer version, unless one is announced already. */
export async function checkVersion(): Promise<void> {
  if (announcedVersion()) return;
  const { data } = await PelmorAPI.CheckAppVersion();
  if (!isRecord(data) || data.is_newer_version !== true || !data.current_version) return;
  setlocalstorage(ANNOUNCED, String(data.current_version));
  const version = announcedVersion();
  if (version) onNewVersion.publish(version);
}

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
