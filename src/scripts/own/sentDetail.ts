import { html } from 'lit-html';
import { fixed, short } from '../../base/numbers';
import { roundedSums, Sums } from '../../document/totals';
import { TICARET_TURU } from '../../document/types';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { type Line, type Printed, readPrinted } from '../../print/record/stored';
import { actionBar } from '../../ui/actionBar';
import { facts } from '../../ui/facts';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { texts } from './sentDetail.texts';
import './sentDetail.less';

const price = (value: number): string => fixed(value, userNumber('ondalik_basamak_fiyat'));

function drawLine({ stok_adi, barkod, miktar, birimadi, fiyat, doviz_sembol }: Line) {
  const quantity = fixed(miktar, userNumber('ondalik_basamak_miktar'));
  return html`
    <li>
      <strong>${stok_adi}</strong>
      <strong>[${ceviriGetir(texts.barcode)} : ${barkod || ceviriGetir(texts.noBarcode)}]</strong>
      <span>${quantity} ${birimadi}</span>
      <span>
        ${quantity}X${price(fiyat)} ${doviz_sembol} = ${price(fiyat * miktar)} ${doviz_sembol}
      </span>
    </li>
  `;
}

/** In the document's currency. The subtotal of a wholesale document stands before its discounts. */
function totals(evrak: Printed) {
  const { ara_toplam, iskonto, kdv, yekun } = roundedSums(new Sums(evrak).dip_toplam);
  const retail = evrak.ticaret_turu === TICARET_TURU.PERAKENDE;
  const sums = [
    [texts.subtotal, retail ? ara_toplam : ara_toplam + iskonto],
    [words.discount, iskonto],
    [texts.vat, kdv],
    [texts.sum, yekun],
  ] as const;
  return sums.map(([label, sum]) => ({
    label: ceviriGetir(label),
    value: `${short(sum, 2)} ${evrak.doviz_sembol || 'TL'}`,
    look: 'number',
  }));
}

/** Shows a sale to be read, last line first. */
export async function satis_evrak_gonderilen_detay_getir(stored: object): Promise<void> {
  const evrak = readPrinted(stored);
  const header = [
    [texts.documentNo, evrak.belge_no],
    [texts.series, evrak.seri_no],
    [texts.number, evrak.sira_no],
    [words.customer, evrak.cari_adi],
    [words.warehouse, evrak.depoadi],
  ] as const;
  await openPopup(
    (popup) => () =>
      html`
      <div class="page">
        ${navbar({ title: 'EVRAK DETAYLARI' })}
        ${actionBar(html`
          <button type="button" class="button button-fill button-large" @click=${() => popup.close()}>
            ${ceviriGetir(words.close)}
          </button>
        `)}
        <div class="page-content">
          ${facts(header.map(([label, value]) => ({ label: ceviriGetir(label), value })))}
          <ul class="sent-lines">${evrak.stok_listesi.toReversed().map(drawLine)}</ul>
          ${facts(totals(evrak))}
        </div>
      </div>
    `,
  );
}
