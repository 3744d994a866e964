/*
 * Editor for a marketplace return whose lines are accepted or declined. Decisions come from the
 * row buttons, from a scanned barcode or for all lines at once, and each goes through
 * `draft.decide`. Scans run through the shared `scans`, and completing waits until those are idle.
 * The draft's `onDipToplamChanged` event redraws the page and puts the focus back into the barcode
 * field.
 */
import { html, nothing } from 'lit-html';
import { PazaryeriDocument, type PazaryeriSatir } from '../document/marketplace';
import { barcodeField } from '../entry/scan/barcodeField';
import { scanWithCamera } from '../entry/scan/barcodes';
import { registeredScanner } from '../entry/scan/hardwareScanners';
import { scans } from '../entry/scan/scanLine';
import { leave } from '../flow/complete';
import { evrakIptal, openDocument } from '../flow/editor';
import { fact, grandTotal } from '../flow/editor/figures';
import { showFailure, showRefusal } from '../flow/failures';
import { isRefusal } from '../flow/kind';
import { actionsButton, orderedItem, subtotalAndVat } from '../kinds/marketplace/pieces';
import { iadepazaryeritamamla } from '../kinds/marketplace/return';
import { fetchLines } from '../kinds/marketplace/start';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { lookUpBarcode } from '../templates/stock/lookups';
import { choose } from '../ui/choose';
import { askConfirm, confirmationDialog, createWarningVibration, showAlert } from '../ui/dialogs';
import { oneAtATime } from '../ui/guard';
import { icon } from '../ui/icon';
import { askLeave } from '../ui/leave';
import { barButton, navbar } from '../ui/navbar';
import type { Screen } from '../ui/screen';
import { covered } from '../ui/waiting';
import './document_body_ps_iade.less';

/** Asks about the first undecided line of a scanned item. */
async function decideScanned(draft: PazaryeriDocument, barkod: string): Promise<void> {
  const found = await lookUpBarcode({ barkod, dovizi_olmayanlar_da_gelsin: true });
  if (!found) return;
  // Lines already decided are passed over. With two lines of the same stock, the first scan asks
  // about the first line and, once that is decided, the next scan asks about the second. A third
  // scan finds no line and ends in the warning below, as does a stock that is not part of this
  // return.
  const line = draft.stok_listesi.find(
    ({ stok_kodu, is_accepted }) =>
      stok_kodu === found.stok?.stok_kodu && is_accepted === undefined,
  );
  // The answer goes to `decide` as it is, so a no declines the line and does not leave it open.
  if (line)
    return draft.decide(
      line,
      await confirmationDialog(`${line.stok_adi} iadesi kabul edilsin mi?`),
    );
  createWarningVibration();
  await showAlert(ceviriGetir(words.stockNotFound), barkod);
}

/**
 * `is_accepted` has three states: undefined is still open, true and false are decisions. The
 * strict comparison leaves both buttons unpressed while a line is open. Both stay clickable
 * afterwards, so a decision can be changed.
 */
function row(draft: PazaryeriDocument, line: PazaryeriSatir) {
  const option = (accepts: boolean, text: string) => html`
    <button
      type="button"
      class=${`button button-outline ${accepts ? 'accept' : 'decline'}`}
      aria-pressed=${line.is_accepted === accepts}
      @click=${() => draft.decide(line, accepts)}
    >
      ${text}
    </button>
  `;
  return html`
    <li class=${`line claimed-item ${line.is_accepted === undefined ? 'short' : 'decided'}`}>
      <div class="line-face">${orderedItem(line)}</div>
      <div class="line-buttons">${option(false, 'REDDET')} ${option(true, 'KABUL ET')}</div>
    </li>
  `;
}

/** A return of the marketplace: each of its items is accepted or declined. */
const screen: Screen = (page) => {
  // Held in a constant, so that the handlers below keep working on this document even if
  // `openDocument` changes later. Without an open marketplace document just an empty bar is drawn.
  const open = openDocument;
  const draft = open?.draft;
  if (!open || !(draft instanceof PazaryeriDocument)) return () => navbar({ title: '' });

  // Going through `scans` lets `complete` wait for a question that is still open.
  const barkod_okut = (barkod: string) => scans.add(() => decideScanned(draft, barkod));
  const field = barcodeField(page, barkod_okut);
  const scan = async () => {
    const barkod = await scanWithCamera();
    if (barkod) await barkod_okut(barkod);
  };

  // Waits for the scans first, because an unanswered question could still change a line. A refusal
  // comes back as a value and an error is thrown; both are shown and the editor stays. Leaving
  // happens just when neither occurs. `page.redraw` is passed along so that the button can follow
  // `complete.running`.
  const complete = oneAtATime(async () => {
    await scans.idle();
    try {
      const refusal = await covered(
        () => iadepazaryeritamamla(draft),
        'İade Durumu Kontrol Ediliyor...',
      );
      if (refusal) await showRefusal(refusal);
      else leave(open);
    } catch (error) {
      await showFailure(error, open.kind.failedText);
    }
  }, page.redraw);

  const decideAll = oneAtATime(async () => {
    const accepts = await choose([
      { icon: 'check', text: 'Tüm İade Kabul Et', answer: true },
      { icon: 'xmark', text: 'Tüm İade Reddet', answer: false },
    ]);
    // `false` is a real answer here, declining everything, so a dialog closed without a choice has
    // to be told apart by undefined.
    if (accepts === undefined) return;
    const verb = accepts ? 'Kabul Etmek' : 'Reddetmek';
    if (!(await askConfirm(`İadenin Tamamını ${verb} İstediğinize Emin Misiniz?`))) return;
    // This also overwrites decisions made line by line. The lines are handled one after the other,
    // and completing starts after the last of them.
    for (const line of draft.stok_listesi) await draft.decide(line, accepts);
    await complete();
  });

  const iadepazaryeriyenile = oneAtATime(async () => {
    // The two number lists may be absent on the document; the defaults make sure that the claim
    // has both, if only as empty lists.
    const { siparis_seri_no = [], siparis_sira_no = [], ...order } = draft.evrak;
    const claim = { ...order, siparis_seri_no, siparis_sira_no, is_iade: true };
    const lines = await covered(() => fetchLines(claim));
    // On a refusal `evrakIptal` is called for the document before the message is shown, unlike in
    // `complete`, where a refusal leaves it open.
    if (isRefusal(lines)) {
      evrakIptal(open);
      return showRefusal(lines);
    }
    // Merging into the existing object keeps fields that the answer lacks and leaves references to
    // `draft.evrak` valid. The totals are worked out after the merge, so that they rest on the
    // fetched data.
    Object.assign(draft.evrak, lines);
    draft.dipToplamHesapla();
  });

  draft.onDipToplamChanged.subscribe(() => {
    page.redraw();
    void field.focus();
  }, page.signal);
  page.onShow(field.focus);
  // Saving runs the same completion as the button, with its wait for scans. With any answer other
  // than these two the user stays on the page.
  page.onBackKey(async () => {
    const answer = await askLeave();
    if (answer === 'exit') evrakIptal(open);
    if (answer === 'save') await complete();
  });

  return () => html`
    ${navbar({
      title: ceviriGetir(open.kind.editor.title(draft)),
      subtitle: draft.evrak.cari_adi ?? '',
      right: barButton('rotate', 'İadeyi Yenile', iadepazaryeriyenile),
    })}
    <div class="page-content editor">
      <div class="editor-head">
        <div class="editor-facts">${fact('Sipariş NO', draft.evrak.sip_no)}</div>
        ${registeredScanner() ? nothing : html`<div class="editor-scan">${field.draw()}</div>`}
      </div>
      <div class="editor-lines"><ol class="lines">${draft.stok_listesi.map((line) => row(draft, line))}</ol></div>
      <div class="editor-foot">
        ${subtotalAndVat(draft)}
        <div class="grand">${grandTotal(draft)}</div>
        <div class="editor-actions">
          ${actionsButton(decideAll)}
          <button type="button" class="button button-outline stacked" @click=${scan}>
            ${icon('camera')}Barkod Kullan
          </button>
          <button type="button" class="button button-fill button-large" ?disabled=${complete.running} @click=${complete}>
            ${icon('check')}Tamamla
          </button>
        </div>
      </div>
    </div>
  `;
};

export default screen;
