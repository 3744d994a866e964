import { drawingSVG, qrcode } from 'bwip-js/browser';
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatTimeString, formatTurkishDateString } from '../../base/dates';
import { EVRAK_TURU } from '../../document/types';
import { type UserKey, userText } from '../../domain/user';
import { sirket_images_get } from '../../store/companyImages';
import { prepareQrData } from '../qr';
import type { getTmpTax } from '../record/builders';

export type SaleRecord = Awaited<ReturnType<typeof getTmpTax>>;

/** By `edoc_type`. */
export const E_DOCUMENTS: Readonly<Record<number, { name: string; type: string; note: UserKey }>> =
  {
    1: { name: 'E-Arşiv', type: 'Satış Faturası', note: 'sirket_notlar_earsiv' },
    2: { name: 'E-Fatura', type: 'Satış Faturası', note: 'sirket_notlar_efatura' },
    3: { name: 'E-İrsaliye', type: 'Sevk', note: 'sirket_notlar_eirsaliye' },
  };

const COMPANY: readonly [string, UserKey][] = [
  ['Adres', 'sirket_adres'],
  ['Telefon', 'sirket_tel'],
  ['Mail', 'sirket_mail'],
  ['Vergi Dairesi', 'sirket_vergi_dairesi'],
  ['VKN', 'sirket_vkn'],
  ['Mersis No', 'sirket_mersis_no'],
  ['Ticaret Sicil No', 'sirket_ticaret_sicil_no'],
];

function generatePdfQrImage(record: SaleRecord): string | undefined {
  const data = prepareQrData(record);
  if (!data) return undefined;
  const svg = qrcode({ bcid: 'qrcode', text: JSON.stringify(data), scale: 4 }, drawingSVG());
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

const image = (look: string, source?: string | null) =>
  source ? html`<img class=${look} src=${source} alt="" />` : nothing;

function dataLines(record: SaleRecord): [string, string][] {
  const eDocument = E_DOCUMENTS[record.edoc_type];
  const turu = Number(record.evrak_turu);
  const word = turu === EVRAK_TURU.FATURA ? 'Fatura' : 'İrsaliye';
  const lines: [string, string][] = [
    [`${word} Tipi`, eDocument?.type ?? (turu === EVRAK_TURU.IRSALIYE ? 'Sevk' : 'Satış Faturası')],
    [`${word} No`, record.documentno],
    [`${word} Tarihi`, formatTurkishDateString(record.invoicedate)],
    [`${word} Saati`, formatTimeString(record.invoicetime || new Date().toTimeString())],
  ];
  return eDocument ? [['Senaryo', eDocument.name], ...lines] : lines;
}

/** Who sells to whom, and which document it is: the top of every page with lines. */
export async function getHeader(record: SaleRecord): Promise<TemplateResult> {
  const { sirket_logo, sirket_kase } = (await sirket_images_get()) ?? {};
  const eDocument = E_DOCUMENTS[record.edoc_type];
  return html`<header>
    <div class="parties">
      <div class=${sirket_logo ? 'company-logo ruled' : 'company-logo'}>${image('', sirket_logo)}</div>
      <div>${userText('sirket_adi')}</div>
      ${COMPANY.map(([label, key]) => html`<div>${label}: ${userText(key)}</div>`)}
      <div class="buyer">
        <b>SAYIN, ${record.customername}</b>
        <div>${record.address}</div>
        <div>V.D.:${record.taxoffice} ${record.taxnumber}</div>
      </div>
      ${eDocument && html`<div class="ettn"><b>ETTN :</b> ${record.ettn}</div>`}
    </div>
    <div class="identity">
      ${
        eDocument &&
        html`<div class="marks">
          <div>
            <div class="authority"><b>GİB</b>${eDocument.name}</div>
            ${image('stamp', sirket_kase)}
          </div>
          ${image('code', generatePdfQrImage(record))}
        </div>`
      }
      <div class="data">
        ${dataLines(record).map(([label, value]) => html`<b>${label}</b><span>: ${value}</span>`)}
      </div>
    </div>
  </header>`;
}
