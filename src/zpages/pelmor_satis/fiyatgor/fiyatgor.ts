/*
 * Looks up the prices and warehouse quantity of an item by barcode or by stock code, and shows
 * them in a dialog. A scan, the button and a code handed over by another page all go through
 * lookUpNext, which closes the dialog in view and queues the new lookup. lookUp then takes the
 * path of the current tab, and both paths end in showResult. The price list and warehouse chosen
 * are kept apart for each tab and are filled in when the page is shown.
 */
import { html } from 'lit-html';
import type { Numeral } from '../../../base/numbers';
import { fixed } from '../../../base/numbers';
import { refreshApp } from '../../../base/restart';
import { userNumber, userText } from '../../../domain/user';
import { barcodeField } from '../../../entry/scan/barcodeField';
import { scanWithCamera } from '../../../entry/scan/barcodes';
import { ceviriGetir, type Text } from '../../../languages';
import { words } from '../../../languages/words';
import { stockCardOf } from '../../../store/stock/cardRecord';
import {
  type CheckedStock,
  checkedStockOf,
  fiyat_getir,
  storedQuantity,
} from '../../../store/stock/priceCheck';
import { depo_listesi_getir, fiyat_tanim_listesi_getir } from '../../../store/stock/stockSearch';
import { online_depodaki_miktar_getir } from '../../../sync/online/stock';
import { codeToCheck } from '../../../templates/stock/cardPages';
import { texts as stockTexts } from '../../../templates/stock/texts';
import { actionBar } from '../../../ui/actionBar';
import { ask, dbErrorHandler, showAlert } from '../../../ui/dialogs';
import { formFields, selectField, textField } from '../../../ui/fields';
import { formButton } from '../../../ui/formPage';
import { oneAtATime } from '../../../ui/guard';
import { navbar } from '../../../ui/navbar';
import { navigate, type Screen } from '../../../ui/screen';
import type { Option } from '../../../ui/select';
import { tabs } from '../../../ui/tabs';
import { covered } from '../../../ui/waiting';
import { priceResult } from './fiyatgor.result';
import { texts } from './texts';
import './fiyatgor.less';

/** Leaves the page on a device that stands in a shop with nothing but a scanner. */
const CONTROL_BARCODE = '4699500000007';
const NO_PRICE_LIST =
  'Kullanıcı Fiyat Tanım Listesi Bulunamadı. Fiyatgör İşlemleri İçin Lütfen Önce Fiyat Tanım Listesi Tanımlayınız';

/** Where a price is looked for. */
type Place = Record<'sira_no' | 'depo_kodu', string>;

async function showResult(
  stok: CheckedStock,
  place: Place,
  miktar: Numeral | undefined,
  signal: AbortSignal,
): Promise<void> {
  const prices = await fiyat_getir(stok.stok_kodu ?? '', place.sira_no, place.depo_kodu);
  // Reading the prices takes time, and a newer scan may have come in; its abort must keep this
  // dialog from opening. The signal is also handed to ask, for the time the dialog is open.
  if (signal.aborted) return;
  await ask({
    title: (stok.stok_adi?.trim() || stok.stok_kodu || '').replace("'", ' '),
    text: '',
    content: priceResult(stok, prices, miktar),
    buttons: [{ text: ceviriGetir(words.ok), answer: true, strong: true }],
    signal,
  });
}

/**
 * Looks up a scanned barcode. A stock without colour and size gets its quantity from the device's
 * store, others from the server.
 */
async function fiyatgor(scanned: string, place: Place, signal: AbortSignal): Promise<void> {
  const { barkod, stok } = await checkedStockOf(scanned);
  if (signal.aborted) return;
  if (!stok) return showAlert(ceviriGetir(words.stockNotFound), undefined, { signal });
  // Number turns a missing or unreadable value into NaN or 0, neither of which is above 0, so such
  // a stock counts as having no colour or size.
  if (!(Number(stok.renk) > 0 || Number(stok.beden) > 0)) {
    const miktar = await storedQuantity(stok.stok_kodu ?? '', place.depo_kodu);
    const places = userNumber('ondalik_basamak_miktar');
    // No stored quantity is shown as 0 here. Undefined would make the dialog say that the quantity
    // couldn't be read, which is kept for a failed server request.
    return showResult(stok, place, miktar === undefined ? 0 : fixed(miktar, places), signal);
  }
  // Only the server counts by colour and size. The price is known without it.
  const asked = covered(() => online_depodaki_miktar_getir(place.depo_kodu, barkod));
  // A failed request becomes undefined, so the price still appears, with a notice in place of the
  // quantity.
  await showResult(stok, place, await asked.catch(() => undefined), signal);
}

const screen: Screen = (page) => {
  // A code left by another page is taken once. It opens the code tab, and is looked up as soon as
  // the lists are loaded.
  let code = codeToCheck.take() ?? '';
  let tab: 'barcode' | 'code' = code ? 'code' : 'barcode';
  const options: Record<keyof Place, Option[]> = { sira_no: [], depo_kodu: [] };
  // Each tab has its own object, so a change of warehouse on the barcode tab leaves the code tab
  // as it was.
  const places = { barcode: { sira_no: '', depo_kodu: '' }, code: { sira_no: '', depo_kodu: '' } };
  const input = () => page.el.querySelector('input');

  // It runs until its dialog is closed.
  const lookUp = oneAtATime(async (text: string, signal: AbortSignal) => {
    // A copy, so that choosing another list or warehouse while the lookup runs doesn't mix two
    // places in one answer.
    const place = { ...places[tab] };
    // Stands before the checks below, so it works even while no price list is chosen.
    if (tab === 'barcode' && text === CONTROL_BARCODE) {
      return navigate('/workgroup/', { root: true });
    }
    input()?.blur();
    if (!text) return showAlert(ceviriGetir(tab === 'code' ? texts.enterCode : texts.enterBarcode));
    if (!place.sira_no) return showAlert('Lütfen fiyat listesi seçiniz!');
    await (tab === 'code' ? fiyatgorstokkodu : fiyatgor)(text, place, signal).catch(dbErrorHandler);
  });

  async function fiyatgorstokkodu(
    stok_kodu: string,
    place: Place,
    signal: AbortSignal,
  ): Promise<void> {
    const stok = await stockCardOf(stok_kodu);
    if (stok) {
      // This path asks the store and not the server, and takes a missing quantity as 0.
      const miktar = (await storedQuantity(stok_kodu, place.depo_kodu)) ?? 0;
      return showResult(stok, place, miktar, signal);
    }
    await showAlert(ceviriGetir(words.stockNotFound));
    // An unknown code is cleared, and the redraw comes before the focus so that the field is
    // already empty when it gets it.
    code = '';
    page.redraw();
    input()?.focus();
  }

  let newest = new AbortController();
  // The end of the newest queued lookup. The next one waits for it, because lookUp runs one at a
  // time and is still busy until the old dialog has closed.
  let ended = Promise.resolve<unknown>(undefined);
  /** Takes the place of the price in view, which would be read for the new item. */
  const lookUpNext = (text: string) => {
    // The old signal is aborted before the new one is made. With A in view and B and C scanned
    // quickly, B closes A and waits, C aborts B; once A has ended, B finds its signal aborted and
    // is skipped, and C is looked up.
    newest.abort();
    newest = new AbortController();
    const { signal } = newest;
    ended = ended.then(() => (signal.aborted ? undefined : lookUp(text, signal)));
    return ended;
  };
  // A scan on the code tab is ignored, since that tab expects a stock code.
  const field = barcodeField(page, (barkod) => {
    if (tab === 'barcode') void lookUpNext(barkod);
  });
  const submit = () => {
    const typed = input();
    const text = typed?.value.trim() ?? '';
    // The barcode field is emptied for the next scan. A stock code stays, so it can be corrected
    // or looked up in another warehouse.
    if (typed && tab === 'barcode') typed.value = '';
    return lookUpNext(text);
  };
  // Puts the barcode in the field without looking it up; the user still presses the button. A scan
  // without a result leaves the field alone.
  const scan = async () => {
    const barkod = await scanWithCamera();
    const typed = input();
    if (barkod && typed) typed.value = barkod;
  };

  // The two readings fail separately: undefined warehouses stand for a failed reading, while a
  // failed reading of price lists ends as an empty list and so in the same message as having none.
  page.onShow(async () => {
    const [depolar, lists = []] = await Promise.all([
      depo_listesi_getir(true).catch(() => undefined),
      fiyat_tanim_listesi_getir().catch(() => undefined),
    ]);
    // Without a warehouse or a price list the page can't work, so the app is refreshed once the
    // message is closed.
    const leave = (text: Text) => showAlert(ceviriGetir(text)).then(refreshApp);
    if (!depolar) return leave(texts.warehousesUnread);
    const own = userText('varsayilan_kaynak_depo_kodu');
    const depo = depolar.find(({ depo_kodu }) => depo_kodu === own) ?? depolar[0];
    // If several lists are marked as default the last one wins: with the second and fourth marked,
    // the fourth is taken. With none marked it is the first.
    const list = lists.findLast((it) => it.is_varsayilan_fiyat_tanim === 1) ?? lists[0];
    if (!depo) return leave(texts.noWarehouse);
    if (!list) return leave(NO_PRICE_LIST);

    options.depo_kodu = depolar.map((it) => ({ value: it.depo_kodu, text: it.depo_adi }));
    options.sira_no = lists.map((it) => ({ value: it.id, text: it.adi }));
    // Both tabs start from the same choice, and showing the page again sets them back to it.
    for (const place of Object.values(places)) {
      Object.assign(place, { sira_no: String(list.id), depo_kodu: depo.depo_kodu ?? '' });
    }
    page.redraw();
    // Comes after the places are filled in, as lookUp refuses to work without a price list.
    await (code ? lookUpNext(code) : field.focus());
  });

  const show = (name: typeof tab) => {
    tab = name;
    page.redraw();
    void field.focus();
  };
  const select = (key: keyof Place, label: Text) =>
    selectField({
      id: `fiyatgor_${key}`,
      label: ceviriGetir(label),
      options: options[key],
      value: places[tab][key],
      write: (value) => {
        places[tab][key] = value;
        // Focus goes back to the barcode field, so the next scan can follow without a tap.
        void field.focus();
      },
    });
  const codeField = () =>
    textField({
      id: 'fiyatgorstokarastok',
      label: ceviriGetir(words.stockCode),
      capitals: true,
      value: code,
      // Kept so that a redraw or a change of tab brings the typed code back. The lookup itself
      // reads the input element.
      write: (value) => {
        code = value;
      },
    });

  return () => html`
    ${navbar({ title: ceviriGetir(texts.title) })}
    ${actionBar(html`
      <button type="button" class="button button-fill button-large" @click=${submit}>
        ${ceviriGetir(texts.title)}
      </button>
    `)}
    <div class="page-content price-checker">
      ${tabs(
        [
          ['barcode', ceviriGetir(stockTexts.useBarcode)],
          ['code', ceviriGetir(texts.useCode)],
        ],
        tab,
        show,
      )}
      ${formFields(
        tab === 'barcode' ? html`<div class="form-field">${field.draw()}</div>` : codeField(),
        select('sira_no', 'Fiyat Listesi Seçiniz'),
        select('depo_kodu', texts.pickWarehouse),
        tab === 'barcode' ? formButton('camera', stockTexts.useCamera, scan) : '',
      )}
    </div>
  `;
};

export default screen;
