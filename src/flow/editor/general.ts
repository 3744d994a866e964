import { html, nothing } from 'lit-html';
import type { BaseDocument } from '../../document/document';
import { SaleDocument } from '../../document/sale';
import { userNumber } from '../../domain/user';
import { popupHandler } from '../../entry/line/addLine';
import { addPopupInView } from '../../entry/line/addPopup';
import { rangeOf, scans } from '../../entry/scan/scanLine';
import { cachedData } from '../../store/referenceCache';
import { listStocks } from '../../templates/stock/lookups';
import { dbErrorHandler, hidePreloader, showPreloader } from '../../ui/dialogs';
import { documentButtons, documentLine, lineRights } from '../lines/documentLine';
import { fiyatDegistir } from '../lines/lineDialogs';
import { discountFigure, fact, grandTotal, totals } from './figures';
import type { Editor, EditorParts } from './listEditor';

/** New documents that have got the one stock of a company that has no other. */
const begun = new WeakSet<BaseDocument>();

/** Adds the one stock there is and asks for its price. */
async function tekStokEkle(document: BaseDocument): Promise<void> {
  showPreloader();
  const rows = await listStocks({ stok_kodlari: [cachedData.TEK_STOK_KOD] });
  hidePreloader();
  const stok = rows?.[0];
  if (!stok) return;
  const before = new Map(document.stok_listesi.map((line) => [line, line.miktar]));
  const askPrice = () => {
    const added = document.stok_listesi.find((line) => before.get(line) !== line.miktar);
    if (!added) return;
    stop();
    if (lineRights(added, document).price) void fiyatDegistir(document, added);
  };
  const stop = () => document.onDipToplamChanged.unsubscribe(askPrice);
  document.onDipToplamChanged.subscribe(askPrice);
  await popupHandler({ ...stok, miktar: 1 });
  // Refused, or left to the popup, it may not be added at all.
  const popup = addPopupInView();
  if (popup) popup.signal.addEventListener('abort', stop);
  else stop();
}

const fiyat_tanimlari_getir = (chosen: string) =>
  cachedData.FIYAT_TANIMLARI.map(
    ({ id, adi }) => html`<option value=${id} ?selected=${String(id) === chosen}>${adi}</option>`,
  );

/** The price lists to choose from. The document's own customer says which one is in use. */
function priceLists(document: SaleDocument) {
  const chosen = String(document.context.cari?.fiyat_liste_no ?? '');
  const mayChoose =
    document.options.fiyat_degistirebilsin || userNumber('yetki_stok_fliste_degistir') === 1;
  const choose = ({ target }: Event) => {
    const { value } = target as HTMLSelectElement;
    scans.add(() => document.fiyatTanimDegistir(value)).catch(dbErrorHandler);
  };
  return html`
    <label class="price-list">
      <span class="quiet">Seçili Fiyat Tanımı</span>
      <select ?disabled=${!mayChoose} @change=${choose}>
        <option hidden></option>
        ${fiyat_tanimlari_getir(chosen)}
      </select>
    </label>
  `;
}

/** The editor of documents for a customer or a supplier: prices, discounts and all totals. */
export function generalEditor({ page, open, document, scanMode }: Editor): EditorParts {
  const { evrak, rules } = document;
  const addOnlyStock = () => tekStokEkle(document).catch(dbErrorHandler);
  // Known before the first drawing: a switch that came later would move the one beside it.
  const takesContainersBack = document instanceof SaleDocument && cachedData.DEPOZITO_VAR;

  // The first scan finds it ready.
  void rangeOf(document);
  page.onShow(() => {
    if (open.id !== undefined || begun.has(document)) return;
    begun.add(document);
    // An interrupted document that goes on has got it already.
    if (document.stok_listesi.some(({ miktar }) => miktar !== 0)) return;
    if (cachedData.TEK_STOK_VAR) void addOnlyStock();
  });

  return {
    facts: () => [
      fact('Depo', evrak.depoadi),
      document instanceof SaleDocument &&
      rules.switchesPriceList &&
      cachedData.SATIS_FIYAT_ONCELIK_TERCIH.length === 0
        ? priceLists(document)
        : nothing,
    ],
    tools: () => (takesContainersBack ? scanMode('depozito_iade', 'D.İade') : nothing),
    face: documentLine,
    buttons: (line) => documentButtons(line, document),
    totals: () => totals(document),
    figures: () => [discountFigure(document), grandTotal(document)],
    ...(cachedData.TEK_STOK_VAR && { addStock: addOnlyStock }),
  };
}
