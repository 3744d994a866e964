/*
 * Shows a popup with the camera picture and resolves to the barcode with which that popup is
 * closed. The popup can carry only a string, so a camera error is kept in a variable beside it and
 * reported once the popup is gone.
 */
import { html } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { readWithCamera } from '../../platform/camera';
import { beep } from '../../platform/device';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { openPopup } from '../../ui/popup';
import { texts } from './texts';
import './cameraScan.less';

/** Reads a barcode with the camera; undefined when cancelled, or after showing a camera error. */
export const scanWithCamera = oneAtATime(async () => {
  // Made by hand because the reader needs both elements before the popup has drawn them; the
  // template then places these same elements.
  const video = document.createElement('video');
  video.muted = true;
  video.playsInline = true;
  const frame = document.createElement('div');
  frame.className = 'camera-frame';

  let fault: unknown;
  const barkod = await openPopup<string>(
    (popup) => {
      const done = (read?: string, error?: unknown) => {
        // Cancelling aborts the signal, so whatever the reader still reports is dropped without a
        // beep or an alert.
        if (popup.signal.aborted) return;
        fault = error;
        if (read) beep(1800, 0.08);
        popup.close(read);
      };
      readWithCamera(video, frame, popup.signal).then(done, (error) => done(undefined, error));
      return () => html`
        ${video} ${frame}
        <p>${ceviriGetir(texts.aimAtBarcode)}</p>
        <button type="button" class="button button-large" @click=${() => popup.close()}>
          ${icon('xmark')}${ceviriGetir(words.cancel)}
        </button>
      `;
    },
    { className: 'camera-view' },
  );
  if (fault) {
    console.error(fault);
    await showAlert(ceviriGetir(texts.cantScan));
  }
  return barkod;
});
