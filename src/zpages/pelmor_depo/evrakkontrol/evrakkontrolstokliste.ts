/*
 * Counts goods against the lines of a fetched document. Barcodes from the collector, the built-in
 * scanner and the camera all pass through `count`, which queues them, then scrolls to the counted
 * line or warns. Stock picked by hand is counted on another page and shows up here when this one
 * is shown again. The check button compares the result and leaves only if it is right.
 */
import { html } from 'lit-html';
import { toField } from '../../../base/numbers';
import { exact } from '../../../base/rounding';
import { collectBarcodes, hearBuiltInScanner, scanWithCamera } from '../../../entry/scan/barcodes';
import { scans } from '../../../entry/scan/scanLine';
import { fact } from '../../../flow/editor/figures';
import { type ControlLine, glb_evrak_kontrol } from '../../../kinds/warehouse/count/controlCount';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import { createWarningVibration, dbErrorHandler, showAlert } from '../../../ui/dialogs';
import { oneAtATime } from '../../../ui/guard';
import { icon } from '../../../ui/icon';
import { askDiscard } from '../../../ui/leave';
import { navbar } from '../../../ui/navbar';
import { goBack, navigate, type Screen } from '../../../ui/screen';
import { texts } from './texts';
import '../../../flow/editor/listEditor.less';
import '../../../flow/lines/lineList.less';

/**
 * Names the CSS class of a line. For a quantity of 10, a count of 10 is met, 7 is short and 12 is
 * beside.
 */
function stateOf({ miktar, sayilan_miktar }: ControlLine): string {
  if (sayilan_miktar === miktar) return 'met';
  return sayilan_miktar < miktar ? 'short' : 'beside';
}

function row(line: ControlLine) {
  // Both figures are kept in base units: 36 with a `katsayi` of 12 is shown as 3.
  const inUnit = (base: number) => toField(exact(base / line.katsayi));
  return html`
    <li class=${`line ${stateOf(line)}`}>
      <div class="line-face">
        <strong>${line.stok_adi}</strong>
        <span class="figures">
          <span>${line.stok_kodu} : ${inUnit(line.miktar)} ${line.birim_adi}</span>
          <b>${ceviriGetir(texts.counted)}: ${inUnit(line.sayilan_miktar)}</b>
        </span>
      </div>
    </li>
  `;
}

/** The lines of the document under control, with what has been counted of each. */
const screen: Screen = (page) => {
  const control = glb_evrak_kontrol;
  // No control count has been started, so there is nothing to draw or listen for.
  if (!control) return () => navbar({ title: '' });

  const showLatest = () => {
    page.redraw();
    // The template draws one item per line in the order of `control.lines`, so a line's index
    // finds its element. `children` holds elements only, so lit's comment markers don't shift it.
    // A line that isn't found gives no element, and nothing scrolls.
    const rows = page.el.querySelector('.lines')?.children;
    if (control.latest)
      rows?.[control.lines.indexOf(control.latest)]?.scrollIntoView({ block: 'nearest' });
  };
  const count = async (barkod: string | undefined) => {
    // Covers a scan that brought no barcode.
    if (!barkod) return;
    // Going through `scans` lets the check and the back key wait for a count that is still
    // running.
    const outcome = await scans.add(() => control.countBarcode(barkod)).catch(dbErrorHandler);
    if (outcome === 'counted') return showLatest();
    createWarningVibration();
    // An error has already been dealt with by `dbErrorHandler`, so only the vibration is added and
    // no second message.
    if (!outcome) return;
    const why = outcome === 'notFound' ? words.stockNotFound : texts.unitUnknown;
    await showAlert(ceviriGetir(why), barkod);
  };
  const evrakkontrolsonuc = oneAtATime(async () => {
    // A barcode read just before the tap must be in the count before `isRight` is read.
    await scans.idle();
    const { isRight } = control;
    await showAlert(ceviriGetir(isRight ? texts.right : texts.wrong));
    if (isRight) goBack();
  });
  collectBarcodes(page.signal, count);
  hearBuiltInScanner(page.signal, count);
  page.onBackKey(async () => {
    await scans.idle();
    // Nothing counted means nothing to lose, so the question is skipped. Waiting first matters
    // here too: a running scan may be the one that sets `latest`.
    if (!control.latest || (await askDiscard())) goBack();
  });
  // Returning from the stock picker lands here, which brings the line counted there into view.
  page.onShow(showLatest);

  return () => html`
    ${navbar({ title: ceviriGetir(texts.title) })}
    <div class="page-content editor">
      <div class="editor-head">
        <div class="editor-facts">${fact(texts.series, control.seri)}${fact(texts.number, control.sira)}</div>
      </div>
      <div class="editor-lines"><ol class="lines">${control.lines.map(row)}</ol></div>
      <div class="editor-foot">
        <div class="editor-actions">
          <button
            type="button"
            class="button button-outline stacked"
            @click=${() => navigate('/zpages/pelmor_depo/evrakkontrol/evrakkontrolstokekle/')}
          >
            ${icon('plus')}Stok Ekle
          </button>
          <button type="button" class="button button-outline stacked" @click=${async () => count(await scanWithCamera())}>
            ${icon('camera')}Barkod Kullan
          </button>
          <button type="button" class="button button-fill button-large" @click=${evrakkontrolsonuc}>
            ${ceviriGetir(texts.check)}
          </button>
        </div>
      </div>
    </div>
  `;
};

export default screen;
