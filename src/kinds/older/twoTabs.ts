/*
 * Runs a sale with collection as one page that switches between its lines and its payments. The
 * variable `tab` steers everything: what is drawn, which buttons stand below, and whether a
 * scanned barcode adds a line or just vibrates. Going to the payments loads prices by payment
 * kind; going back drops the payments and restores the default prices. Both the document and the
 * payment list are shared with the helpers, which change them in place.
 */
import { html, nothing } from 'lit-html';
import { formatNumeric } from '../../base/numbers';
import { CollectedSaleDocument } from '../../document/collectedSale';
import { inLira, KURUS } from '../../domain/money';
import { userNumber } from '../../domain/user';
import { addPopupInView } from '../../entry/line/addPopup';
import { barcodeField } from '../../entry/scan/barcodeField';
import { barkod_okut, scans } from '../../entry/scan/scanLine';
import { completeWhenIdle } from '../../flow/catalogue/completion';
import { noteChange } from '../../flow/draftBackup';
import { evrakIptal, openDocument } from '../../flow/editor';
import { discountFigure, fact, figure, totals } from '../../flow/editor/figures';
import { texts as totalTexts } from '../../flow/editor/texts';
import { documentMarks } from '../../flow/lines/edocBadge';
import { kaydedilsin_mi } from '../../flow/saveOrDiscard';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { entryList } from '../../templates/payments/entryList';
import { askConfirm, createWarningVibration, showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { oneAtATime } from '../../ui/guard';
import { askLeave } from '../../ui/leave';
import { backButton, navbar } from '../../ui/navbar';
import { navigate, type Screen } from '../../ui/screen';
import { tabs } from '../../ui/tabs';
import { isForTerminal, meblag_getir } from '../sales/collectionPopup';
import { paysByHand } from '../terminal/payment';
import { pricesOf } from './paymentPrices';
import { loadPaymentPrices, satis_tahsilat_hareket_ekle } from './payments';
import { mainButton, scanInto, scanRow, stackedButton } from './pieces';
import { satislistesigoruntule, shortTotal } from './saleLines';
import { texts } from './texts';

type Tab = 'sale' | 'collection';

const TABS = [
  ['sale', 'Satış'],
  ['collection', 'Tahsilat'],
] as const;

const DROPS_PAYMENTS =
  'Satış ekranına döndüğünüzde tahsilatta tanımlamış olduğunuz ödemeler silinecektir. Satış Ekranına Geçmek İstiyor musunuz?';

/** A sale with collection on one page: its lines on one tab, its payments on the other. */
export const twoTabs: Screen = (page) => {
  // Taken once, so the handlers below keep working on this document even if another one is opened
  // later.
  const open = openDocument;
  const draft = open?.draft;
  if (!open || !(draft instanceof CollectedSaleDocument)) return () => navbar({ title: '' });

  let tab: Tab = 'sale';
  const prices = pricesOf(draft);
  const lines = satislistesigoruntule(draft, page.redraw);
  // Removing a payment withdraws its kind from the prices first, then notes the change for the
  // backup, then redraws, so that what is noted and drawn already has the new amounts.
  const satistahsilatodemelistegoruntule = entryList(draft.islem_listesi, ({ cinsi }) => {
    prices.kasa_hareket_vazgec(cinsi);
    noteChange(draft);
    page.redraw();
  });
  // The payments and their prices are for the lines as they stand.
  const barkodstokaraveekle_satis = (barkod: string) =>
    tab === 'sale' ? barkod_okut(barkod) : createWarningVibration();
  const field = barcodeField(page, barkodstokaraveekle_satis);
  const scanbarcodeekle_satis = scanInto(barkodstokaraveekle_satis);

  const showCollection = async () => {
    // Scans still under way may add lines or open the popup for one. The checks below make sense
    // only after they have ended.
    await scans.idle();
    if (addPopupInView()) return;
    const fault = draft.tahsilat_yapilabilir_mi();
    if (fault) return showAlert(fault);
    // From here on no scan adds a line.
    tab = 'collection';
    // The tab has already turned when this question is asked, so scans are held off while it is
    // open. If payment by hand is declined, the tab turns back and no prices are loaded.
    if (isOnTerminal || (await paysByHand(open))) await loadPaymentPrices(draft);
    else tab = 'sale';
  };
  const showSale = async () => {
    // With no payments entered there is nothing to lose, so the tab turns without a question. A
    // refusal returns before anything is changed and leaves the user on the payments.
    if (draft.islem_listesi.length > 0) {
      if (!(await askConfirm(DROPS_PAYMENTS))) return;
      // Emptied in place: the payment list above was given this very array, and a new one would
      // leave it drawing the old payments.
      draft.islem_listesi.splice(0);
      prices.stok_fiyatlari_tanima_gore_guncelle('default');
    }
    tab = 'sale';
    void field.focus();
  };
  // Both directions share one guard, so a quick second press cannot start the way back while the
  // way there is still waiting.
  const show = oneAtATime(
    (next: Tab) => (next === 'sale' ? showSale() : showCollection()),
    page.redraw,
  );
  const addEntry = oneAtATime(() => satis_tahsilat_hareket_ekle(draft), page.redraw);
  const addStock = () => navigate('/zpages/pelmor_satis/tahsilatlisatis/tahsilatlisatisstokekle/');
  // `showCollection` above reads this constant too. That works because it runs on a press, after
  // this function has finished.
  const isOnTerminal = isForTerminal(open);
  // On a terminal the next step of the editor is passed along; elsewhere completion gets none.
  const complete = completeWhenIdle(open, isOnTerminal ? open.kind.editor.next?.run : undefined);
  const tahsilatli_satis_kaydedilsin_mi = oneAtATime(() => kaydedilsin_mi(open, complete));

  // A sale without lines is left without a question. Otherwise 'exit' cancels it, 'save' completes
  // it, and another answer keeps the page open.
  page.onBackKey(async () => {
    const answer = draft.stok_listesi.length > 0 ? await askLeave() : 'exit';
    if (answer === 'exit') evrakIptal(open);
    if (answer === 'save') await complete();
  });
  // After a change of the totals the list follows the last line, and the focus returns to the
  // barcode field for the next scan.
  draft.onDipToplamChanged.subscribe(({ satirlar }) => {
    lines.follow(satirlar?.at(-1));
    void field.focus();
  }, page.signal);
  page.onShow(field.focus);

  // Copied once when the page opens, unlike the totals, which are worked out again at each
  // drawing.
  const { cari_kodu, cari_adi, depoadi, doviz_sembol } = draft.evrak;
  const saleTab = () => html`
    <div class="editor-head">
      <div class="editor-facts">
        <div><span class="quiet">${ceviriGetir(words.customer)}</span> ${documentMarks(draft.evrak)}${cari_kodu}</div>
        ${fact(words.warehouse, depoadi)}
      </div>
      ${scanRow(field)}
    </div>
    <div class="editor-lines" tabindex="0">${lines.draw()}</div>
  `;
  const sums = () => html`
    ${totals(draft, shortTotal)}
    <div class="grand">
      ${discountFigure(draft, figure(words.discount, shortTotal(draft, 'iskonto')))}
      <dl class="sum">${figure(totalTexts.sum, shortTotal(draft, 'yekun'))}</dl>
    </div>
  `;
  // Like the payments below them.
  const collectionTab = () => html`
    <div class="editor-lines sale-collection" tabindex="0">
      ${facts([
        { label: ceviriGetir(words.customer), value: `${cari_kodu} - ${cari_adi}` },
        {
          label: ceviriGetir(texts.total),
          value: `${formatNumeric(draft.total, KURUS)} ${doviz_sembol}`,
          look: 'number total',
        },
        {
          label: 'Tahsil Edilecek Tutar',
          value: inLira(meblag_getir(draft)),
          look: 'number due',
        },
      ])}
      ${satistahsilatodemelistegoruntule()}
    </div>
  `;
  // A user who is limited to barcodes loses the way to the stock page but keeps the camera.
  const saleButtons = () => [
    userNumber('yetki_sadece_barkodla_stok') === 1
      ? nothing
      : stackedButton('plus', texts.addStock, addStock),
    stackedButton('camera', texts.useBarcode, scanbarcodeekle_satis),
  ];

  return () => html`
    ${navbar({
      title: `${ceviriGetir(texts.new)} Tahsilatlı Satış`,
      left: backButton(tahsilatli_satis_kaydedilsin_mi),
    })}
    <div class="page-content editor">
      ${tabs(TABS, tab, show)} ${tab === 'sale' ? saleTab() : collectionTab()}
      <div class="editor-foot">
        ${tab === 'sale' ? sums() : nothing}
        <div class="editor-actions">
          ${tab === 'sale' ? saleButtons() : nothing}
          ${tab === 'sale' || isOnTerminal ? nothing : stackedButton('plus', 'Hareket Ekle', addEntry)}
          ${mainButton(texts.complete, complete)}
        </div>
      </div>
    </div>
  `;
};
