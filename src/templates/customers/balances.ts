import { html, nothing } from 'lit-html';
import { padStr, readDate } from '../../base/dates';
import { toDecimal } from '../../base/numbers';
import { userNumber } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { type Risk, riskOf } from '../../store/customers/lookups';
import { cari_stok_bakiyesi_indir, type TarihliDepozitoHareket } from '../../sync/online/balances';
import { actionBar } from '../../ui/actionBar';
import { dbErrorHandler, hidePreloader, showAlert, showPreloader } from '../../ui/dialogs';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { texts } from './texts';
import './balances.less';

/** What a customer owes, as this device knows it, and how much more it may. */
export async function cari_bakiye_getir(cari_kodu: string, cari_adi: string): Promise<void> {
  try {
    const row = await riskOf(cari_kodu);
    const text = row
      ? [cari_adi, ...limitLines(row)].join('\n')
      : ceviriGetir(texts.customerUnknown);
    await showAlert(text);
  } catch (error) {
    await dbErrorHandler(error);
  }
}

function limitLines({ bakiye, risklimiti }: Risk): string[] {
  const line = (label: Text, value: number | null, decimals = 2) => {
    const amount = value === null ? '0' : toDecimal(value, decimals).toFixed(decimals);
    return `${ceviriGetir(label)} : ${amount} TL`;
  };
  if (userNumber('yetki_risklimiti') !== 1) {
    return [line(texts.balance, bakiye), ceviriGetir(texts.noRiskLimit)];
  }
  const remaining = (risklimiti ?? 0) > 0 && (bakiye ?? 0) > 0;
  return [
    line(texts.balance, bakiye),
    line(texts.riskLimit, risklimiti),
    line(
      texts.remainingLimit,
      remaining ? Number(risklimiti) - Number(bakiye) : null,
      userNumber('ondalik_basamak_fiyat'),
    ),
  ];
}

/** The company's containers at a customer, date by date. */
export async function cari_stok_bakiyesi_getir(cari_kodu: string, cari_adi: string): Promise<void> {
  showPreloader();
  let rows: TarihliDepozitoHareket[];
  try {
    rows = await cari_stok_bakiyesi_indir(cari_kodu, true);
  } catch (error) {
    console.error(error);
    hidePreloader();
    return showAlert('Depozito bakiyesi indirilirken bir hata oluştu!');
  }
  hidePreloader();
  await openPopup(
    (popup) => () =>
      html`
      <div class="page">
        ${navbar({ title: 'Depozito Bakiyesi' })}
        ${actionBar(html`
          <button type="button" class="button button-fill button-large" @click=${() => popup.close()}>
            Kapat
          </button>
        `)}
        <div class="page-content">
          <p class="deposit-customer">${ceviriGetir(words.customer)}: <strong>${cari_adi}</strong></p>
          <table class="deposits">
            <thead>
              <tr>
                <th>Tarih</th>
                <th>Stok Adı</th>
                <th class="number">Miktar</th>
                <th class="number">Bakiye</th>
              </tr>
            </thead>
            <tbody>
              ${rows.map(
                ({ evrak_tarihi, stok_adi, depozito_degisim, depozito_bakiye }) => html`<tr>
                  <td>${shortDate(evrak_tarihi)}</td>
                  <td>${stok_adi}</td>
                  <td class="number">${depozito_degisim}</td>
                  <td class="number">${depozito_bakiye}</td>
                </tr>`,
              )}
            </tbody>
          </table>
          ${rows.length === 0 ? html`<p class="no-rows">${ceviriGetir(words.noResult)}</p>` : nothing}
        </div>
      </div>
    `,
  );
}

/** 05.3.24 */
function shortDate(text: string): string {
  const date = readDate(text);
  return Number.isNaN(date.getTime())
    ? text
    : `${padStr(date.getDate())}.${date.getMonth() + 1}.${String(date.getFullYear()).slice(-2)}`;
}
