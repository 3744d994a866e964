/*
 * Shows the registered barcode scanner, or waits for a scan that registers one. Listening starts
 * as the screen opens if no scanner is registered, and otherwise once the user removes the present
 * one. Each draw asks `registeredScanner` again, so a redraw after a change is enough to switch
 * between the two views.
 */
import { html, nothing } from 'lit-html';
import {
  barkodOkuyucuSil,
  registerAllScanners,
  registeredScanner,
} from '../../entry/scan/hardwareScanners';
import { ceviriGetir } from '../../languages';
import { hasBridge } from '../../platform/bridge';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import type { Screen } from '../../ui/screen';
import { texts } from './texts';

const barkod_okuyucu_tanimlama: Screen = (page) => {
  const announce = oneAtATime(() => showAlert('Barkod Okuyucu Tanımlandı!'));
  // Never set back, so one opening of the screen registers the listeners at most once.
  let isListening = false;
  function listen(): void {
    if (isListening || registeredScanner()) return;
    isListening = true;
    registerAllScanners(page.signal, () => {
      // The redraw comes first, so the new scanner is not held back until the alert is answered.
      page.redraw();
      void announce();
    }).catch(console.error);
  }
  // The scanner has to be deleted before `listen`, which returns at once while one is registered.
  function remove(): void {
    barkodOkuyucuSil();
    listen();
    page.redraw();
  }
  listen();

  const registered = () => html`
    <div class="block block-strong inset">TANIMLI OLAN BARKOD OKUYUCU: <b>${registeredScanner()}</b></div>
    <div class="block">
      <button type="button" class="button button-fill button-large color-red" @click=${remove}>Tanımı Sil</button>
    </div>
  `;
  const waiting = html`
    <div class="block block-strong inset">TANIMLI BARKOD OKUYUCU BULUNAMADI! LÜTFEN BARKOD OKUTUNUZ!</div>
    ${
      hasBridge()
        ? nothing
        : html`<div class="block"><span class="quiet">
            ${ceviriGetir(texts.scannersInBrowser)}
          </span></div>`
    }
  `;
  return () => html`
    ${navbar({ title: 'Barkod Okuyucu Tanımlama' })}
    <div class="page-content">${registeredScanner() ? registered() : waiting}</div>
  `;
};

export default barkod_okuyucu_tanimlama;
