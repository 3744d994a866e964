/*
 * Builds the body of the price dialog from a stock, its list prices and a quantity, all read
 * beforehand by the caller. For each price it shows the price itself and what it comes to in the
 * stock's further units. The quantity line depends on the user's rights.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import type { Numeral } from '../../../base/numbers';
import { fixed } from '../../../base/numbers';
import { unitPrice } from '../../../document/totals';
import { userNumber } from '../../../domain/user';
import { renk_beden_bilgileri_getir } from '../../../entry/line/variants';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import { cachedData } from '../../../store/referenceCache';
import {
  ana_doviz_fiyat_getir,
  type CheckedStock,
  type ListPrice,
} from '../../../store/stock/priceCheck';
import { birimlerGetir } from '../../../store/stock/units';
import { texts } from './texts';

/**
 * One of these rights at 1 is enough to see the quantity. Without them the line is left out, and
 * so is the message that the quantity couldn't be had.
 */
const QUANTITY_RIGHTS = [
  'yetki_depomiktar_deposayim',
  'yetki_depomiktar_satis',
  'yetki_depomiktar_siparis',
  'yetki_depomiktar_aracyuklebosalt',
] as const;

/**
 * Writes a price in its own currency and, if ana_doviz_fiyat_getir gives more than 0, the
 * equivalent behind it in brackets. Both are rounded to the user's number of price decimals.
 */
function amount(tutar: number, sembol: string): TemplateResult {
  const places = userNumber('ondalik_basamak_fiyat');
  const main = ana_doviz_fiyat_getir(sembol, tutar);
  return html`<b>${fixed(tutar, places)} ${sembol}</b>
    ${main > 0 ? html`<span class="equivalent">(${fixed(main, places)} ${cachedData.ANA_DOVIZ?.sembol})</span>` : nothing}`;
}

/** What the price checker tells of a stock, below its name. `miktar` is undefined if it can't be had. */
export function priceResult(
  stok: CheckedStock,
  prices: readonly ListPrice[],
  miktar: Numeral | undefined,
): TemplateResult {
  const unit = ceviriGetir(words.unit);
  const { renk_label, beden_label } = renk_beden_bilgileri_getir(
    stok.stok_renk_kodu,
    stok.stok_beden_kodu,
    stok.renk ?? 0,
    stok.beden ?? 0,
  );
  // A unit whose factor can't be read has no price.
  const others = birimlerGetir(stok).filter(({ pntr }) => pntr > 1);
  // One block per list price: a price with two further units gives three lines, each unit's amount
  // worked out from the same fiyat by its own factor.
  const block = ({ fiyat, sembol }: ListPrice) => html`
    <p class="price">${ceviriGetir(words.price)} : ${amount(fiyat, sembol)}</p>
    ${others.map(({ adi, katsayi }) => html`<p>${unit} : ${adi}; ${amount(unitPrice(fiyat, katsayi), sembol)}</p>`)}
  `;
  const baseUnit = stok.birim1_adi ? `${unit} : ${stok.birim1_adi};` : 'Birim : ADET;';
  // Tested against undefined and not for truth, because 0 is a real quantity and has to be shown
  // as such.
  const quantity =
    miktar === undefined
      ? html`<p class="bad">Depodaki miktar bilgisi alınamadı!</p>`
      : html`<p><b>${ceviriGetir(texts.inWarehouse)}</b> : ${miktar}</p>`;
  return html`
    <div class="price-result" tabindex="0">
      ${prices.length > 0 ? html`<p class="unit">${baseUnit}</p>` : nothing}
      ${renk_label ? html`<p>Renk : ${renk_label};</p>` : nothing}
      ${beden_label ? html`<p>Beden : ${beden_label};</p>` : nothing}
      ${prices.length > 0 ? prices.map(block) : html`<p class="bad">${ceviriGetir(texts.noPrice)}</p>`}
      ${QUANTITY_RIGHTS.some((right) => userNumber(right) === 1) ? quantity : nothing}
    </div>
  `;
}
