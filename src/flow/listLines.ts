import { html, nothing, type TemplateResult } from 'lit-html';
import { fixed, toField } from '../base/numbers';
import { KURUS, payableInLira } from '../domain/money';
import { ceviriGetir } from '../languages';
import type { ListedDocument } from '../store/documents/listing';
import { edocBadge } from './lines/edocBadge';
import { texts } from './texts';

export type ListRow = ListedDocument<string>;

/** One line of a list row. A list reads only the header fields that its lines name. */
export interface ListLine {
  fields: readonly string[];
  draw(row: ListRow): TemplateResult | typeof nothing;
}

export const listLine = <const Field extends string>(
  fields: readonly Field[],
  draw: (row: ListedDocument<Field>) => TemplateResult | typeof nothing,
): ListLine => ({ fields, draw });

export const cariAdi = listLine(
  ['edoc_type', 'cari_adi'],
  ({ evrak }) => html`
    <strong>${edocBadge(evrak.edoc_type)}${ceviriGetir(texts.companyName)} : ${evrak.cari_adi}</strong>
  `,
);

/** In Turkish, whatever language is chosen. */
export const firmaAdi = listLine(
  ['cari_adi'],
  ({ evrak }) => html`<strong>Firma Adı : ${evrak.cari_adi}</strong>`,
);

// The column of the number has lost the leading zeros of a pre-printed form; the header has them.
const numbered = (date: (tarih: string) => string): ListLine =>
  listLine(
    ['sira_no'],
    ({ tarih, seri, evrak }) => html`
      <span class="number-line">${date(tarih ?? '')}&nbsp; Seri:${seri} Sira:${evrak.sira_no}</span>
    `,
  );

/** A date with its time, where one was stored: 9:5:3 reads 09:05:03. */
export const withTime = (tarih: string): string =>
  tarih.replace(' 00:00:00', '').replace(/\b\d\b/g, '0$&');

export const tarihSaat = numbered(withTime);

export const tarih = numbered((text) => text.split(' ', 1)[0] ?? '');

export const depoCari = listLine(
  ['depoadi'],
  ({ evrak, cari_kodu }) => html`<span class="quiet">D:${evrak.depoadi} C:${cari_kodu}</span>`,
);

const totalLine = (yekun: number | null, sembol = '') => {
  const tutar = toField(fixed(payableInLira(yekun ?? 0), KURUS));
  return html`
    <span class="total-line">Genel Toplam : <span class="number">${tutar} ${sembol}</span></span>
  `;
};

/** 1234,50 TL */
export const genelToplam = listLine(['doviz_sembol'], ({ yekun, evrak }) =>
  totalLine(yekun, String(evrak.doviz_sembol || 'TL')),
);

export const genelToplamSembolsuz = listLine([], ({ yekun }) => totalLine(yekun));

/** The quotations or orders that a document was made from. */
export const siparisIcerigi = listLine(['siparis_seri_no', 'siparis_sira_no'], ({ evrak }) => {
  const { siparis_seri_no: seriler, siparis_sira_no: siralar } = evrak;
  if (!Array.isArray(seriler) || !Array.isArray(siralar)) return nothing;
  const siparisler = seriler.map((seri, n) => `${seri}-${siralar[n]}`);
  return html`<span class="quiet">Siparis İçeriği:${siparisler.join('  ')}</span>`;
});
