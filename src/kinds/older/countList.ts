/*
 * Draws the page of a stock count and turns scans, typed quantities and filters into redraws. A
 * barcode from the field or the camera is looked up and handed to the count popup, which changes
 * the document. The page does not touch its list itself: it listens to the document's totals
 * event, then drops the filter and follows the changed line. The filter text and its result live
 * in the screen's closure, and the lines, the banner and the clear button work from these two.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import type { BaseDocument } from '../../document/document';
import { glb_document } from '../../document/open';
import type { StokItem } from '../../document/types';
import { userNumber } from '../../domain/user';
import { addPopupInView } from '../../entry/line/addPopup';
import { barcodeField } from '../../entry/scan/barcodeField';
import { scanModesOf, scans } from '../../entry/scan/scanLine';
import { offerUnknownBarcode } from '../../entry/scan/unknownBarcode';
import { completeWhenIdle } from '../../flow/catalogue/completion';
import { openDocument } from '../../flow/editor';
import { fact } from '../../flow/editor/figures';
import { satirSil } from '../../flow/lines/lineDialogs';
import { type LineButton, lineList } from '../../flow/lines/lineList';
import { kaydedilsin_mi } from '../../flow/saveOrDiscard';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { lookUpBarcode } from '../../templates/stock/lookups';
import { createWarningVibration, dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { barButton, navbar } from '../../ui/navbar';
import { navigate, type Screen } from '../../ui/screen';
import { openFilterSheet } from '../warehouse/count/filterSheet';
import { stockFilter } from '../warehouse/count/stockFilter';
import { listedPrices } from './countedLines';
import { inStockText, stokeklepopup_deposayim } from './countPopup';
import { deposayim_stokmiktardegistir } from './lineDialogs';
import { barcodeNote, mainButton, scanInto, scanRow, stackedButton } from './pieces';
import { price } from './saleLines';
import { texts } from './texts';
import '../warehouse/count/countEditor.less';

/**
 * The price comes from the row remembered when the line was counted, not from line.fiyat. The map
 * is keyed by the line object, so a line that was never entered there shows '0 TL'.
 */
function fiyat_bilgisi(line: StokItem): string {
  const listed = listedPrices.get(line);
  return listed ? `${price(Number(listed.fiyat))} ${listed.sembol}` : '0 TL';
}

const face = (line: StokItem, { options }: BaseDocument): TemplateResult => html`
  <strong>${line.stok_adi}</strong>
  ${barcodeNote(line)}
  <span class="figures">
    <b>${line.miktar} ${line.birimadi}</b>
    ${options.fiyat_gosterilsin ? html`<span>${ceviriGetir(words.price)}: ${fiyat_bilgisi(line)}</span>` : nothing}
    ${options.depodaki_miktar_gosterilsin ? html`<span>${ceviriGetir(texts.inStock)}: ${inStockText(line.depodaki_miktar)}</span>` : nothing}
  </span>
`;

const buttons = (): LineButton[] => [
  { icon: 'calculator', text: ceviriGetir(words.quantity), run: deposayim_stokmiktardegistir },
  { icon: 'trash-can', text: ceviriGetir(words.remove), run: satirSil, color: 'red' },
];

/**
 * The callback's return value decides what follows. A lookup without a stock returns its result,
 * whose barkod is then offered as unknown; a counted stock, a closed document or an empty lookup
 * ends quietly at the check on found.
 */
async function barkodstokaraveekle_deposayim(
  document: BaseDocument,
  barkod: string,
): Promise<void> {
  const found = await scans.add(async () => {
    // An open add popup gets the barcode to refuse, so a scan can't start a second entry over an
    // unfinished one.
    const popup = addPopupInView();
    if (popup) return popup.refuseScan(barkod);
    // Checked inside the callback because the document may have been closed or replaced since the
    // barcode was read. Without it the count could go into a document that is no longer the open
    // one.
    if (document.isClosed || document !== glb_document) return createWarningVibration();
    const result = await lookUpBarcode({ barkod, dovizi_olmayanlar_da_gelsin: true });
    if (!result?.stok) return result;
    // The lookup's own quantity replaces any miktar on the stock, and the popup starts from it.
    const stok = { ...result.stok, miktar: result.miktar };
    // The quick mode is read after the lookup, so a switch flipped while the lookup runs already
    // counts for this barcode.
    return stokeklepopup_deposayim(stok, document, scanModesOf(document).hizli_stok_ekle);
  });
  if (!found) return;
  createWarningVibration();
  await offerUnknownBarcode(found.barkod);
}

/** The older list of counted lines. Its filter lasts until the lines change. */
export const countList: Screen = (page) => {
  // Both are taken once, so every handler below keeps to the document the page was opened with.
  // Without one the screen draws an empty bar and subscribes to nothing.
  const document = glb_document;
  const open = openDocument;
  if (!document || !open) return () => navbar({ title: '' });

  // One object for the life of the page: the filter sheet gets it and applyFilter reads it.
  // Resetting must empty its text, not replace the object.
  const filter = { text: '' };
  let result: ReturnType<typeof stockFilter.doFilter<StokItem>> | undefined;
  // Passed on as a function so that the list asks for the current lines at each use; an undefined
  // result means the whole document.
  const shown = () => result?.filtered_stok_listesi ?? document.stok_listesi;
  const lines = lineList({ document, face, buttons, lines: shown, redraw: page.redraw });
  const read = (barkod: string) =>
    barkodstokaraveekle_deposayim(document, barkod).catch(dbErrorHandler);
  const field = barcodeField(page, read);
  const modes = scanModesOf(document);

  const depoSayimFilterInfoTemizle = () => {
    filter.text = '';
    result = undefined;
  };
  // The way back to the full list: it forgets the filter before following the line, as a line
  // outside the filtered result could not be shown.
  const deposayimlistesigoruntule = (changed?: StokItem) => {
    depoSayimFilterInfoTemizle();
    lines.follow(changed);
    void field.focus();
  };
  // An undefined result leads to the full list, so clearing and filtering share this one path.
  const depoSayimFiltrelenmisSonuclarGoster = (filter_result?: typeof result) => {
    result = filter_result;
    if (result) page.redraw();
    else deposayimlistesigoruntule();
  };
  const depoSayimStockFilterTemizle = () => {
    stockFilter.clearFilter();
    depoSayimFiltrelenmisSonuclarGoster();
  };
  // An empty text counts as clearing. It runs through depoSayimStockFilterTemizle, which also
  // resets stockFilter and not just the text and result kept here.
  const applyFilter = () =>
    filter.text
      ? depoSayimFiltrelenmisSonuclarGoster(
          stockFilter.doFilter(document.stok_listesi, filter.text),
        )
      : depoSayimStockFilterTemizle();
  const openFilter = oneAtATime(() => openFilterSheet(filter, applyFilter));
  const switchQuick = () => {
    modes.hizli_stok_ekle = !modes.hizli_stok_ekle;
    void field.focus();
  };
  const addStock = () => navigate('/zpages/deposayim/deposayimstokekle/');
  // The same function serves the main button and the question asked on leaving, so both complete
  // the count in one way.
  const complete = completeWhenIdle(open);
  const depo_sayim_kaydedilsin_mi = oneAtATime(() => kaydedilsin_mi(open, complete));

  // Counting, changing a quantity and removing end in new totals, which is why no handler here
  // redraws for them. Of several changed lines the last is followed; with none, the list is just
  // shown in full. The page's signal ties the subscription to the page.
  document.onDipToplamChanged.subscribe(
    ({ satirlar }) => deposayimlistesigoruntule(satirlar?.at(-1)),
    page.signal,
  );
  page.onBackKey(depo_sayim_kaydedilsin_mi);
  page.onShow(field.focus);

  const quick = () => html`
    <label class="scan-mode">
      <input type="checkbox" .checked=${modes.hizli_stok_ekle} @change=${switchQuick} />
      <span>Hızlı Stok Ekle</span>
    </label>
  `;
  // Without a result this gives undefined, which lit-html renders as nothing.
  const filterInfo = () =>
    result &&
    html`
      <div class="filter-info">
        <span>Filtreleme Sonucunda ${result.filtered_total}\\${result.total} Stok Listeleniyor</span>
        <button type="button" class="button button-outline red" @click=${depoSayimStockFilterTemizle}>Filtre Temizle</button>
      </div>
    `;

  // The line count in the head is that of the whole document, even while a filter is on. A user
  // with yetki_sadece_barkodla_stok at 1 gets no button for adding stock by hand, but keeps the
  // camera.
  return () => html`
    ${navbar({
      title: ceviriGetir(open.kind.editor.title(document)),
      right: barButton('filter', 'Filtre Uygula', openFilter),
    })}
    <div class="page-content editor">
      <div class="editor-head">
        <div class="editor-facts">
          ${fact(words.warehouse, document.evrak.depoadi)}
          ${fact('Satır Sayısı', String(document.stok_listesi.length))}
        </div>
        ${scanRow(field, quick())} ${filterInfo()}
      </div>
      <div class="editor-lines" tabindex="0">${lines.draw()}</div>
      <div class="editor-foot">
        <div class="editor-actions">
          ${userNumber('yetki_sadece_barkodla_stok') === 1 ? nothing : stackedButton('plus', texts.addStock, addStock)}
          ${stackedButton('camera', texts.useBarcode, scanInto(read))}
          ${mainButton(texts.complete, complete)}
        </div>
      </div>
    </div>
  `;
};
