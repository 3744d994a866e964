import { html, nothing } from 'lit-html';
import { formatNumeric } from '../base/numbers';
import type { BaseDocument } from '../document/document';
import { glb_document } from '../document/open';
import { SaleDocument } from '../document/sale';
import { userNumber } from '../domain/user';
import { popupHandler } from '../entry/line/addLine';
import { addPopupInView } from '../entry/line/addPopup';
import { barcodeField } from '../entry/scan/barcodeField';
import { scanWithCamera } from '../entry/scan/barcodes';
import { barkod_okut, rangeOf, type ScanModes, scanModesOf, scans } from '../entry/scan/scanLine';
import { evrakTamamla } from '../kinds/flow/complete';
import { evrakIptal, openDocument } from '../kinds/flow/editor';
import { ceviriGetir, type Text } from '../languages';
import { depozito_var_mi } from '../store/customers/lookups';
import { cachedData } from '../store/referenceCache';
import { documentButtons, documentLine } from '../templates/document/documentLine';
import { edocBadge } from '../templates/document/edocBadge';
import {
  araToplamIskontoDegistir,
  fiyatDegistir,
  kalemDetaylarGoster,
} from '../templates/document/lineDialogs';
import { lineList } from '../templates/document/lineList';
import { listStocks } from '../templates/stock/lookups';
import { dbErrorHandler, hidePreloader, showPreloader } from '../ui/dialogs';
import { oneAtATime } from '../ui/guard';
import { icon } from '../ui/icon';
import { askLeave } from '../ui/leave';
import { navbar } from '../ui/navbar';
import { navigate, type Screen } from '../ui/screen';
import { texts } from './texts';
import './document_body.less';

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
    if (userNumber('yetki_fiyat_degistirme') !== 0) void fiyatDegistir(document, added);
  };
  const stop = () => document.onDipToplamChanged.unsubscribe(askPrice);
  document.onDipToplamChanged.subscribe(askPrice);
  await popupHandler({ ...stok, miktar: 1 });
  // Refused, or left to the popup, it may not be added at all.
  const popup = addPopupInView();
  if (popup) popup.signal.addEventListener('abort', stop);
  else stop();
}

/** The price lists to choose from. The document's own customer says which one is in use. */
function priceLists(document: SaleDocument) {
  const chosen = String(document.context.cari?.fiyat_liste_no ?? '');
  const choose = ({ target }: Event) => {
    const { value } = target as HTMLSelectElement;
    scans.add(() => document.fiyatTanimDegistir(value)).catch(dbErrorHandler);
  };
  return html`
    <label class="price-list">
      <span class="quiet">Seçili Fiyat Tanımı</span>
      <select @change=${choose}>
        <option hidden></option>
        ${cachedData.FIYAT_TANIMLARI.map(
          ({ id, adi }) =>
            html`<option value=${id} ?selected=${String(id) === chosen}>${adi}</option>`,
        )}
      </select>
    </label>
  `;
}

/** The editor in which most documents get their lines: a list that scans, searches and taps fill. */
const screen: Screen = (page) => {
  const document = glb_document;
  const open = openDocument;
  if (!document || !open) return () => navbar({ title: '' });

  const { evrak, rules, options } = document;
  const modes = scanModesOf(document);
  const field = barcodeField(page, (barkod) => void barkod_okut(barkod));
  const lines = lineList({
    document,
    face: documentLine,
    buttons: (line) => documentButtons(line, document),
    redraw: page.redraw,
  });
  let takesContainersBack = false;

  const complete = oneAtATime(async () => {
    await scans.idle();
    // The last scan may still be in its popup.
    if (!addPopupInView()) await evrakTamamla(open);
  }, page.redraw);
  const leave = async () => {
    const answer = await askLeave();
    if (answer === 'exit') evrakIptal(open);
    if (answer === 'save') await complete();
  };
  const scan = async () => {
    const barkod = await scanWithCamera();
    if (barkod) await barkod_okut(barkod);
  };
  const addStock = () => {
    if (cachedData.TEK_STOK_VAR) tekStokEkle(document).catch(dbErrorHandler);
    else navigate('/zpages/document_stokekle');
  };

  const follow = () => {
    lines.follow();
    void field.focus();
  };
  document.onDipToplamChanged.subscribe(follow, page.signal);
  page.onBackKey(leave);
  // The first scan finds it ready.
  void rangeOf(document);
  page.onShow(() => {
    void field.focus();
    if (open.id !== undefined || begun.has(document)) return;
    begun.add(document);
    if (cachedData.TEK_STOK_VAR) addStock();
  });
  if (document instanceof SaleDocument) {
    void depozito_var_mi().then((isOffered) => {
      takesContainersBack = isOffered;
      page.redraw();
    });
  }

  const mode = (name: keyof ScanModes, text: string) => html`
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
  const amount = (label: Text, value: number) => html`
    <div>
      <dt>${ceviriGetir(label)}</dt>
      <dd class="number">${formatNumeric(value)} ${evrak.doviz_sembol}</dd>
    </div>
  `;

  const head = () => html`
    <div class="editor-head">
      <div class="editor-facts">
        <div><span class="quiet">Depo</span> ${evrak.depoadi}</div>
        ${
          document instanceof SaleDocument &&
          rules.switchesPriceList &&
          cachedData.SATIS_FIYAT_ONCELIK_TERCIH.length === 0
            ? priceLists(document)
            : nothing
        }
      </div>
      <div class="editor-scan">
        ${field.draw()} ${mode('hizli_stok_ekle', 'Hızlı Stok Ekle')}
        ${takesContainersBack ? mode('depozito_iade', 'D.İade') : nothing}
      </div>
    </div>
  `;
  const foot = ({ dip_toplam, kalem_bilgileri: { kalem_sayisi } }: BaseDocument) => html`
    <div class="editor-foot">
      <dl class="totals">
        ${amount(texts.subtotal, dip_toplam.ara_toplam)} ${amount(texts.discount, dip_toplam.iskonto)}
        ${amount(texts.vat, dip_toplam.kdv)}
      </dl>
      <div class="grand">
        <button
          type="button"
          class="count"
          ?disabled=${kalem_sayisi <= 0}
          @click=${() => kalemDetaylarGoster(document)}
        >
          <span class="quiet">Kalem Sayısı</span>
          <b>${formatNumeric(kalem_sayisi)}</b> ${kalem_sayisi > 0 ? 'DETAY' : nothing}
        </button>
        ${
          options.alt_iskonto_uygulanabilsin
            ? html`<button
                type="button"
                class="give-discount"
                @click=${() => araToplamIskontoDegistir(document)}
              >
                ${ceviriGetir(texts.giveSubtotalDiscount)}
              </button>`
            : nothing
        }
        <dl class=${Math.abs(dip_toplam.yekun) < 100_000 ? 'sum' : 'sum long'}>${amount(texts.sum, dip_toplam.yekun)}</dl>
      </div>
      <div class="editor-actions">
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
          ?disabled=${complete.running}
          @click=${complete}
        >
          ${icon('check')}Tamamla
        </button>
      </div>
    </div>
  `;

  return () => html`
    ${navbar({
      title: html`${ceviriGetir(open.kind.editor.title(document))}<span class="subtitle">${edocBadge(evrak.edoc_type)}${evrak.cari_adi}</span>`,
    })}
    <div class="page-content editor">
      ${head()}
      <div class="editor-lines">
        ${lines.draw()}
        ${document.stok_listesi.length === 0 ? html`<p class="no-rows">${ceviriGetir(texts.noLines)}</p>` : nothing}
      </div>
      ${foot(document)}
    </div>
  `;
};

export default screen;
