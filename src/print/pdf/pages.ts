import { html, nothing } from 'lit-html';
import type { DipToplam, Evrak } from '../../document/types';
import { userText } from '../../domain/user';
import type { Pages } from '../../platform/pdf';
import { getTmpTax } from '../record/builders';
import { readPrinted } from '../record/stored';
import { E_DOCUMENTS, getHeader, type SaleRecord } from './header';
import styles from './pages.less?inline';
import { currencyOf, footerNextPage, type LinePage, linePages, money, shortNote } from './rows';

const TITLES = ['S.NO', 'STOK ADI', 'MİKTAR', 'BİRİM', 'BİRİM FİYAT', 'İSK.%', 'KDV', 'TOPLAM'];

const getTable = ({ rows }: LinePage) => html`<table class="sold">
  <tr>${TITLES.map((title) => html`<th>${title}</th>`)}</tr>
  ${rows.map(
    (row) => html`<tr>
      <td>${row.no}</td>
      <td class="name">${row.stok_adi}</td>
      <td>${row.miktar}</td>
      <td>${row.birimadi}</td>
      <td class="money">${row.fiyat}</td>
      <td class="money">${row.iskonto}<br />${row.iskonto_oran}</td>
      <td class="money">${row.kdv}<br />${row.kdv_oran}</td>
      <td class="money">${row.toplam}<br />${row.kur}</td>
    </tr>`,
  )}
</table>`;

function getLastTables({ kdv_bilgileri = {} }: SaleRecord, totals: DipToplam, symbol: string) {
  const rates = Object.entries(kdv_bilgileri).sort(([a], [b]) => Number(a) - Number(b));
  const sums: [string, number][] = [
    ['Toplam:', totals.yekun],
    ['İskonto Toplamı', totals.iskonto],
    ['Ara Toplam', totals.ara_toplam],
    ['Kdv Toplam', totals.kdv],
    ['Genel', totals.yekun],
  ];
  return html`<div class="last-tables">
    <table class="vat">
      <tr><th>KDV Oranı</th><th class="money">KDV Tutarı</th><th class="money">KDV Matrahı</th></tr>
      ${rates.map(
        ([rate, { kdv_toplam, kdv_matrah }]) => html`<tr>
          <td>Kdv %${rate}</td>
          <td class="money">${money(kdv_toplam, symbol)}</td>
          <td class="money">${money(kdv_matrah, symbol)}</td>
        </tr>`,
      )}
    </table>
    <table class="final-sums">
      ${sums.map(([label, sum]) => html`<tr><td>${label}</td><td class="money">${money(sum, symbol)}</td></tr>`)}
    </table>
  </div>`;
}

function getFooter({ edoc_type, invoicetotaltext }: SaleRecord) {
  const note = E_DOCUMENTS[edoc_type]?.note;
  const accounts = userText('sirket_hesap_bilgileri');
  return html`<footer>
    <section>
      <div>YAZIYLA : ${invoicetotaltext}</div>
      <div>NOT : ${note && shortNote(userText(note))}</div>
    </section>
    ${accounts && html`<section><h3>Banka Bilgilerimiz</h3><div>${accounts}</div></section>`}
  </footer>`;
}

/** A sale on A4 pages. Fails with `PrintRefused` when its customer is not on the device. */
export async function createPages(evrak: Evrak, totals: DipToplam): Promise<Pages> {
  const record = await getTmpTax(readPrinted(evrak));
  const header = await getHeader(record);
  const footer = getFooter(record);
  const ending = html`${getLastTables(record, totals, currencyOf(evrak))}${footerNextPage(evrak) ? nothing : footer}`;
  const pages = linePages(evrak).map(
    (page, n, { length }) => html`<div class="a4">
      ${header}
      <div class="carried">${n > 0 ? `Devreden Yekün: ${page.devreden}` : nothing}</div>
      ${getTable(page)}
      ${length > 1 ? html`<div class="carried">Nakli Yekün: ${page.nakli}</div>` : nothing}
      ${n === length - 1 ? ending : nothing}
    </div>`,
  );
  if (footerNextPage(evrak)) pages.push(html`<div class="a4">${footer}</div>`);
  return { pages, styles };
}
