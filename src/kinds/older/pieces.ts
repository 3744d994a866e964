import { html, type TemplateResult } from 'lit-html';
import type { BaseDocument } from '../../document/document';
import { glb_document } from '../../document/open';
import { isDeposit } from '../../document/sale';
import type { StokItem } from '../../document/types';
import { userNumber } from '../../domain/user';
import type { EntryStock } from '../../entry/line/lineEntry';
import type { BarcodeField } from '../../entry/scan/barcodeField';
import { listenForBarcodes, scanWithCamera } from '../../entry/scan/barcodes';
import { offerUnknownBarcode } from '../../entry/scan/unknownBarcode';
import { offeredTo } from '../../entry/search/offered';
import { searchPage } from '../../entry/search/searchPage';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import type { StockListRequest } from '../../store/stock/stockSearch';
import { listStocks } from '../../templates/stock/lookups';
import { stockRow } from '../../templates/stock/stockRow';
import { createWarningVibration, showAlert } from '../../ui/dialogs';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import type { Screen } from '../../ui/screen';
import { evrakIptal } from '../flow/editor';
import type { OpenDocument } from '../flow/kind';
import { kaydedilsin_mi } from '../payments/entriesScreen';
import { texts } from './texts';
import '../editor/listEditor.less';

/* What the older screens share. */

export const stackedButton = (sign: string, text: Text, act: () => unknown): TemplateResult =>
  html`<button type="button" class="button button-outline stacked" @click=${act}>${icon(sign)}${ceviriGetir(text)}</button>`;

export const mainButton = (text: Text, act: () => unknown): TemplateResult =>
  html`<button type="button" class="button button-fill button-large" @click=${act}>${ceviriGetir(text)}</button>`;

/** A back button that asks something else than the back key does. */
export const backButton = (act: () => unknown): TemplateResult =>
  html`<button type="button" class="link icon-only" aria-label=${ceviriGetir(words.back)} @click=${act}>${icon('arrow-left')}</button>`;

export async function saveOrDiscard(open: OpenDocument, complete: () => unknown): Promise<void> {
  const save = await kaydedilsin_mi();
  if (save) await complete();
  else if (save === false) evrakIptal(open);
}

export const barcodeNote = ({ barkod }: StokItem): TemplateResult =>
  html`<strong class="quiet">(${ceviriGetir(texts.barcode)}: ${barkod || 'TANIMLANMAMIŞ'})</strong>`;

/** The barcode field and what stands beside it. Enter in the empty field is a scan that failed. */
export function scanRow(field: BarcodeField, beside?: unknown): TemplateResult {
  const handleEvent = ({ key, target }: KeyboardEvent) => {
    const isEmpty = target instanceof HTMLInputElement && target.value.trim() === '';
    if (key === 'Enter' && isEmpty) void showAlert(ceviriGetir(texts.scanFailed));
  };
  return html`<div class="editor-scan" @keydown=${{ handleEvent, capture: true }}>${field.draw()}${beside}</div>`;
}

export const scanInto = (read: (barkod: string) => unknown) => async (): Promise<void> => {
  const barkod = await scanWithCamera();
  if (barkod) await read(barkod);
};

/** The page on which stocks are picked for the open document. A scan searches, it does not add. */
export const pickPage =
  (
    add: (stok: EntryStock, document: BaseDocument) => Promise<void>,
    beside?: (document: BaseDocument) => unknown,
  ): Screen =>
  (page) => {
    const document = glb_document;
    if (!document) return () => navbar({ title: '' });

    const find = async (request: StockListRequest) => {
      const rows = await listStocks({ ...(await offeredTo(document)), ...request });
      const barkod = request.arama_filtre_tipi === '2' && request.arama_text?.trim();
      const isUnknown = rows?.length === 0 && request.pageIndex === 0;
      if (barkod && isUnknown && userNumber('barkod_stok_ekle') === 1) {
        createWarningVibration();
        void offerUnknownBarcode(barkod);
      }
      return rows;
    };
    const list = searchPage(page, { find, useCamera: scanInto((it) => list.searchBarcode(it)) });
    listenForBarcodes(page.signal, list.searchBarcode);
    document.onDipToplamChanged.subscribe(page.redraw, page.signal);

    return () => {
      const lines = document.stok_listesi.filter((line) => !isDeposit(line));
      const added = new Set(lines.map(({ stok_kodu }) => stok_kodu));
      return list.draw(
        (stok) =>
          stockRow(
            stok,
            () => void list.once(() => add(stok, document)),
            added.has(stok.stok_kodu ?? ''),
          ),
        ceviriGetir(words.stockNotFound),
        beside?.(document),
      );
    };
  };
