/*
 * Builds the screen on which a document with lines is filled. The outer function runs once for
 * each opening: it takes the open document, gets the kind's own parts from partsOf and wires up
 * scanning, the line list and leaving. The function it returns draws the page from those parts and
 * runs again at each redraw. Changes to the document reach the list and the barcode field through
 * onDipToplamChanged, and both completing and saving on leaving pass through proceed.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatNumeric } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { glb_document } from '../../document/open';
import { userNumber } from '../../domain/user';
import { addPopupInView } from '../../entry/line/addPopup';
import { barcodeField } from '../../entry/scan/barcodeField';
import { scanWithCamera } from '../../entry/scan/barcodes';
import { registeredScanner } from '../../entry/scan/hardwareScanners';
import { barkod_okut, type ScanModes, scanModesOf, scans } from '../../entry/scan/scanLine';
import { ceviriGetir } from '../../languages';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { askLeave } from '../../ui/leave';
import { navbar } from '../../ui/navbar';
import { navigate, type Page, type Screen } from '../../ui/screen';
import { evrakTamamla } from '../complete';
import type { OpenDocument } from '../kind';
import { documentCustomer } from '../lines/edocBadge';
import { kalemDetaylarGoster } from '../lines/lineDialogs';
import { type LineListParts, lineList } from '../lines/lineList';
import { evrakIptal, openDocument } from './index';
import { texts } from './texts';
import './listEditor.less';

/** One opening of a list editor. */
export interface Editor {
  page: Page;
  open: OpenDocument;
  document: BaseDocument;
  /** Draws the switch of a scan mode. */
  scanMode(name: keyof ScanModes, text: string): TemplateResult;
}

/** What one list editor has of its own, from top to bottom. The functions draw. */
export interface EditorParts extends Pick<LineListParts, 'face' | 'buttons' | 'lines'> {
  /** At the right of the title. */
  titleButton?(): TemplateResult;
  facts(): unknown;
  /** A registered scanner of the device takes the place of the barcode field. */
  needsNoField?: true;
  /** Beside the barcode field. */
  tools?(): unknown;
  /** Between that field and the lines. */
  notice?(): unknown;
  /**
   * With it the foot has two rows: count and totals, then the figures. Without it, count and
   * figures share one row.
   */
  totals?(): unknown;
  /** Beside the item count. */
  figures(): unknown;
  /** In place of opening the stock search. */
  addStock?(): unknown;
  /** Before the other buttons below. */
  action?(): unknown;
  /** A question that comes before the completion; false stays in the editor. */
  mayComplete?(): Promise<boolean>;
}

/** The screen in which a document gets its lines: a list that scans, searches and taps fill. */
export const listEditor =
  (partsOf: (editor: Editor) => EditorParts): Screen =>
  (page) => {
    // Both are read once and held, so the handlers below keep to this document even after
    // openDocument has been cleared.
    const document = glb_document;
    const open = openDocument;
    // With no document open there is nothing to fill, so only an empty title bar is drawn and no
    // handler is registered.
    if (!document || !open) return () => navbar({ title: '' });

    const modes = scanModesOf(document);
    const field = barcodeField(page, barkod_okut);
    // The switch writes straight into the modes of this document. Focus then goes back to the
    // barcode field, as the tap has taken it away and the next scan would miss the field.
    const scanMode: Editor['scanMode'] = (name, text) => html`
      <label class="scan-mode">
        <input
          type="checkbox"
          .checked=${modes[name]}
          @change=${({ target }: Event) => {
            modes[name] = (target as HTMLInputElement).checked;
            void field.focus();
          }}
        />
        <span>${text}</span>
      </label>
    `;
    // Called once for each opening, so partsOf may register handlers. What has to follow the
    // document must be read inside the functions it returns.
    const parts = partsOf({ page, open, document, scanMode });
    // The spread comes first, so the document and redraw given here win over parts of the same
    // name.
    const lines = lineList({ ...parts, document, redraw: page.redraw });

    const { next } = open.kind.editor;
    // Shared by the main button and by saving on leaving, so the two can't complete the document
    // side by side. The button is disabled while it runs.
    const proceed = oneAtATime(async (step: (open: OpenDocument) => Promise<void>) => {
      // Scans are queued. Going on before the queue is empty could complete the document without a
      // line that was just scanned.
      await scans.idle();
      // The last scan may still be in its popup.
      if (addPopupInView()) return;
      // A kind without mayComplete goes straight on; an answer of false leaves the document open
      // in the editor.
      if (!parts.mayComplete || (await parts.mayComplete())) await step(open);
    }, page.redraw);
    // Saving here completes the document directly, even for a kind whose main button leads to a
    // further step first. Any answer but these two stays in the editor.
    const leave = async () => {
      const answer = await askLeave();
      if (answer === 'exit') evrakIptal(open);
      if (answer === 'save') await proceed(evrakTamamla);
    };
    const scan = async () => {
      // Without a barcode from the camera nothing is looked up.
      const barkod = await scanWithCamera();
      if (barkod) await barkod_okut(barkod);
    };
    const addStock = parts.addStock ?? (() => navigate('/zpages/document_stokekle'));

    // The list follows the last changed line, and the field gets the focus back for the next scan.
    // The page's signal is passed along because the document can outlive this screen.
    document.onDipToplamChanged.subscribe(({ satirlar }) => {
      lines.follow(satirlar?.at(-1));
      void field.focus();
    }, page.signal);
    page.onBackKey(leave);
    // Passed on without its object, so focus must not depend on this.
    page.onShow(field.focus);

    const scanRow = () => html`
      <div class="editor-scan">
        ${field.draw()} ${scanMode('hizli_stok_ekle', 'Hızlı Stok Ekle')} ${parts.tools?.()}
      </div>
    `;
    // Where a registered scanner replaces the field, the whole row goes, with the quick-add switch
    // and the kind's own tools in it.
    const head = () => html`
      <div class="editor-head">
        <div class="editor-facts">${parts.facts()}</div>
        ${parts.needsNoField && registeredScanner() ? nothing : scanRow()}
        ${parts.notice?.()}
      </div>
    `;
    // The details open only when there are items: at a count of 0 the button is disabled and the
    // word DETAY is left out.
    const count = ({ kalem_bilgileri: { kalem_sayisi } }: BaseDocument) => html`
      <button
        type="button"
        class="count"
        ?disabled=${kalem_sayisi <= 0}
        @click=${() => kalemDetaylarGoster(document)}
      >
        <span class="quiet">Kalem Sayısı</span>
        <b>${formatNumeric(kalem_sayisi)}</b> ${kalem_sayisi > 0 ? 'DETAY' : nothing}
      </button>
    `;
    // The main button runs the kind's next step if it has one, and otherwise evrakTamamla. Its
    // icon and text fall back in the same way, each by itself.
    const foot = () => html`
      <div class="editor-foot">
        ${
          parts.totals
            ? html`<div class="grand">${count(document)}${parts.totals()}</div>
                <div class="grand">${parts.figures()}</div>`
            : html`<div class="grand">${count(document)}${parts.figures()}</div>`
        }
        <div class="editor-actions">
          ${parts.action?.()}
          ${
            userNumber('yetki_sadece_barkodla_stok') === 1
              ? nothing
              : html`<button type="button" class="button button-outline stacked" @click=${addStock}>
                  ${icon('plus')}Stok Ekle
                </button>`
          }
          <button type="button" class="button button-outline stacked" @click=${scan}>
            ${icon('camera')}Barkod Kullan
          </button>
          <button
            type="button"
            class="button button-fill button-large"
            ?disabled=${proceed.running}
            @click=${() => proceed(next?.run ?? evrakTamamla)}
          >
            ${icon(next?.icon ?? 'check')}${ceviriGetir(next?.text ?? 'Tamamla')}
          </button>
        </div>
      </div>
    `;

    // Reads the parts and the document afresh at each call, so a change shows only after a redraw.
    return () => html`
      ${navbar({
        title: ceviriGetir(open.kind.editor.title(document)),
        subtitle: documentCustomer(document),
        right: parts.titleButton?.(),
      })}
      <div class="page-content editor">
        ${head()}
        <div class="editor-lines" tabindex="0">
          ${lines.draw()}
          ${document.stok_listesi.length === 0 ? html`<p class="no-rows">${ceviriGetir(texts.noLines)}</p>` : nothing}
        </div>
        ${foot()}
      </div>
    `;
  };
