/*
 * Fetches the day's cash box totals and shows them in a popup, one folding row per box with its
 * single movements inside. The data is loaded once before the popup opens, so the figures stand
 * still while it is open. A failure and an empty result each end in their own message, without a
 * popup.
 */
import { html } from 'lit-html';
import { fixed } from '../../base/numbers';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { type BoxStatement, cashStatement } from '../../store/documents/cashStatement';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { facts } from '../../ui/facts';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { covered } from '../../ui/waiting';
import { foldingRow } from './foldingRow';

/**
 * The number of decimals is the user's own setting for prices, not a fixed two.
 */
const total = (amount: number): string =>
  `Toplam: ${fixed(amount, userNumber('ondalik_basamak_fiyat'))} ₺`;

const boxRow = ({ kasa_adi, kasa_kodu, toplam_meblag, islemler }: BoxStatement) =>
  foldingRow(
    `${kasa_adi} (${kasa_kodu})`,
    total(toplam_meblag),
    facts(
      islemler.map(({ cari_adi, meblag }) => ({
        label: cari_adi,
        value: total(meblag),
        look: 'number',
      })),
    ),
  );

/** Shows what went through each cash box today: collections, or else payments out. */
export async function kasa_hareket_detay_getir(tahsilat_mi: boolean): Promise<void> {
  const name = tahsilat_mi ? 'Tahsilat' : 'Tediye';
  // `console.error` returns undefined, so after a failure `boxes` is undefined. That keeps it
  // apart from an empty array, which means that there was nothing to show.
  const boxes = await covered(() => cashStatement(tahsilat_mi), 'Bekleyiniz...').catch(
    console.error,
  );
  if (!boxes) return showAlert('Tanımlanamayan Bir Hata Oluştu!');
  if (boxes.length === 0) {
    return showAlert(`${name} kasa dökümünde göstermeye uygun yapıda evrak bulunamadı!`);
  }
  await openPopup(
    (popup) => () =>
      html`
      <div class="page">
        ${navbar({ title: `${name} Kasa Dökümü` })}
        ${actionBar(html`
          <button type="button" class="button button-fill button-large color-red" @click=${() => popup.close()}>
            ${ceviriGetir(words.close)}
          </button>
        `)}
        <div class="page-content">${boxes.map(boxRow)}</div>
      </div>
    `,
  );
}
