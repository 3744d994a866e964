/*
 * Gives the older screens their shared buttons, barcode label, scan row and camera scan. The
 * drawing helpers return templates and keep no state; what happens on a press or a read is up to
 * the function that the caller passes in.
 */
import { html, type TemplateResult } from 'lit-html';
import type { StokItem } from '../../document/types';
import type { BarcodeField } from '../../entry/scan/barcodeField';
import { scanWithCamera } from '../../entry/scan/barcodes';
import { ceviriGetir, type Text } from '../../languages';
import { showAlert } from '../../ui/dialogs';
import { icon } from '../../ui/icon';
import { texts } from './texts';
import '../../flow/editor/listEditor.less';

/* What the older screens share. */

export const stackedButton = (sign: string, text: Text, act: () => unknown): TemplateResult =>
  html`<button type="button" class="button button-outline stacked" @click=${act}>${icon(sign)}${ceviriGetir(text)}</button>`;

export const mainButton = (text: Text, act: () => unknown): TemplateResult =>
  html`<button type="button" class="button button-fill button-large" @click=${act}>${ceviriGetir(text)}</button>`;

export const barcodeNote = ({ barkod }: StokItem): TemplateResult =>
  html`<strong class="quiet">(${ceviriGetir(texts.barcode)}: ${barkod || 'TANIMLANMAMIŞ'})</strong>`;

/** The barcode field and what stands beside it. Enter in the empty field is a scan that failed. */
export function scanRow(field: BarcodeField, beside?: unknown): TemplateResult {
  // Listens in the capture phase, on the way down to the input, so the value is judged before the
  // input's own key handlers can clear it.
  const handleEvent = ({ key, target }: KeyboardEvent) => {
    const isEmpty = target instanceof HTMLInputElement && target.value.trim() === '';
    if (key === 'Enter' && isEmpty) void showAlert(ceviriGetir(texts.scanFailed));
  };
  return html`<div class="editor-scan" @keydown=${{ handleEvent, capture: true }}>${field.draw()}${beside}</div>`;
}

/**
 * Returns a function that can serve as a click handler. A scan without a result ends quietly, and
 * `read` is awaited so that a guard around it covers the whole work.
 */
export const scanInto = (read: (barkod: string) => unknown) => async (): Promise<void> => {
  const barkod = await scanWithCamera();
  if (barkod) await read(barkod);
};
