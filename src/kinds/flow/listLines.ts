import { html, nothing, type TemplateResult } from 'lit-html';
import { toDecimal } from '../../base/numbers';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import type { ListedDocument } from '../../store/documents/documents';
import { edocBadge } from '../../templates/document/edocBadge';
import { suspendedAs } from '../sales/suspendedInvoice';
import { texts } from './texts';

/** What the lines of all lists are made from, besides the columns of a row. */
export const LISTED_FIELDS = [
  'cari_adi',
  'depoadi',
  'doviz_sembol',
  'edoc_type',
  'pavopay_sale_number',
  // Its column holds a number, without the zeros that a pre-printed form has in front.
  'sira_no',
  'siparis_seri_no',
  'siparis_sira_no',
] as const;

export type ListRow = ListedDocument<(typeof LISTED_FIELDS)[number]>;

/** One line of a row; nothing where the document has none of it. */
export type ListLine = (row: ListRow) => TemplateResult | typeof nothing;

export const cariAdi: ListLine = ({ evrak }) => html`
  <strong>${edocBadge(evrak.edoc_type)}${ceviriGetir(texts.companyName)} : ${evrak.cari_adi}</strong>
`;

/** As quotations have it: in Turkish, whatever language is chosen. */
export const firmaAdi: ListLine = ({ evrak }) =>
  html`<strong>Firma Adı : ${evrak.cari_adi}</strong>`;

const numbered = (tarih: string, { seri, evrak }: ListRow): TemplateResult => html`
  <span class="number-line">${tarih}&nbsp; Seri:${seri} Sira:${evrak.sira_no}</span>
`;

/** With the time, where one was stored: 9:5:3 reads 09:05:03. */
export const tarihSaat: ListLine = (row) =>
  numbered((row.tarih ?? '').replace(' 00:00:00', '').replace(/\b\d\b/g, '0$&'), row);

export const tarih: ListLine = (row) => numbered((row.tarih ?? '').split(' ', 1)[0] ?? '', row);

export const depoCari: ListLine = ({ evrak, cari_kodu }) =>
  html`<span class="quiet">D:${evrak.depoadi} C:${cari_kodu}</span>`;

/** 1234,50 TL */
export const genelToplam: ListLine = ({ yekun, evrak }) => {
  const places = userNumber('ondalik_basamak_fiyat');
  const tutar = toDecimal(yekun ?? 0, places)
    .toFixed(places)
    .replace('.', ',');
  return html`
    <span class="total-line">
      Genel Toplam : <span class="number">${tutar} ${evrak.doviz_sembol || 'TL'}</span>
    </span>
  `;
};

/** The quotations or orders that a document was made from. */
export const siparisIcerigi: ListLine = ({ evrak }) => {
  const { siparis_seri_no: seriler, siparis_sira_no: siralar } = evrak;
  if (!Array.isArray(seriler) || !Array.isArray(siralar)) return nothing;
  const siparisler = seriler.map((seri, n) => `${seri}-${siralar[n]}`);
  return html`<span class="quiet">Siparis İçeriği:${siparisler.join('  ')}</span>`;
};

/** The suspended invoice, as long as it has to be collected. */
export const askidaFatura: ListLine = ({ seri, evrak }) => {
  const fatura = suspendedAs(seri, evrak.sira_no);
  return fatura && !fatura.tahsil_edildi
    ? html`<strong class="bad to-collect">ASKIDA FATURA</strong>`
    : nothing;
};
