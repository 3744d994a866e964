/*
 * Draws a line of a document and decides what its user may do to it. documentLine puts together
 * the badge, the variant, the amount and, for a line with a sip_id, the figures of its order.
 * documentButtons turns the answers of lineRights into buttons for a list row, each carrying the
 * dialog that it runs. Nothing here changes a line: everything is worked out from the line and its
 * document when asked.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatNumeric } from '../../base/numbers';
import { exact } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import { DEPOZITO_CINS_ID, isDeposit } from '../../document/lines';
import { SaleDocument } from '../../document/sale';
import type { StokItem } from '../../document/types';
import { SATIR_TIP } from '../../domain/enums';
import { userNumber } from '../../domain/user';
import {
  aciklamaDegistir,
  fiyatDegistir,
  iskontoDegistir,
  miktarDegistir,
  satirSil,
} from './lineDialogs';
import type { LineButton } from './lineList';

/** Badges for return and deposit lines. Only sales have them. */
export function stockItemLabel(
  { satir_tip, stok_cins_id }: StokItem,
  document: BaseDocument,
): TemplateResult | typeof nothing {
  if (!(document instanceof SaleDocument)) return nothing;
  if (satir_tip === SATIR_TIP.DEPOZITO) return html`<span class="mark blue">DEPOZİTO</span> `;
  // DEPOZITO has to be ruled out before this: by a matching stok_cins_id alone, such a line would
  // get the badge of a deposit that comes back.
  if (satir_tip === SATIR_TIP.DEPOZITO_IADE || stok_cins_id === DEPOZITO_CINS_ID) {
    return html`<span class="mark red">DEPOZİTO İADE</span> `;
  }
  return satir_tip === SATIR_TIP.IADE ? html`<span class="mark orange">İADE</span> ` : nothing;
}

export function variantOf({ beden_label, renk_label }: StokItem): TemplateResult | typeof nothing {
  const labels = [beden_label && `(BEDEN: ${beden_label})`, renk_label && `(RENK: ${renk_label})`];
  // Without the filter two missing labels would join to a single space, which counts as text and
  // would draw an empty span.
  const text = labels.filter(Boolean).join(' ');
  return text ? html`<span>${text}</span>` : nothing;
}

/** The quantities of a line's order, by their labels. */
export type OrderFigures = (line: StokItem) => Record<string, number | null | undefined>;

/**
 * Each entry becomes a figure of its own. Kalan doesn't belong here: documentLine works it out
 * from sip_miktar, whatever this returns.
 */
const onOrder: OrderFigures = (line) => ({ Sipariş: line.sip_miktar });

/** A line with its price, and what is open of its order. */
export function documentLine(
  line: StokItem,
  document: BaseDocument,
  ordered = onOrder,
): TemplateResult {
  const { miktar, birimadi, fiyat, doviz_sembol, stok_sayac, sip_miktar } = line;
  const quantity = formatNumeric(miktar);
  // Kalan isn't held at 0: a quantity of 6 against an order of 5 gives -1. Products and
  // differences go through exact because binary fractions leave a remainder, as in 0.1 * 3 =
  // 0.30000000000000004.
  return html`
    <strong>${stockItemLabel(line, document)}${line.stok_adi}</strong>
    ${line.barkod ? html`<strong class="quiet">(BARKOD NO: ${line.barkod})</strong>` : nothing}
    ${variantOf(line)}
    <span class="figures">
      <b>${stok_sayac ? `(${stok_sayac}) ` : ''}${quantity} ${birimadi}</b>
      <span class="number">
        ${quantity}X${formatNumeric(fiyat)} ${doviz_sembol} =
        <b>${formatNumeric(exact(fiyat * miktar))} ${doviz_sembol}</b>
      </span>
    </span>
    ${
      line.sip_id
        ? html`<span class="figures">
            ${Object.entries(ordered(line)).map(
              ([label, value]) =>
                html`<span>${label} : ${formatNumeric(Number(value))} ${birimadi}</span>`,
            )}
            <b>Kalan : ${formatNumeric(exact(Number(sip_miktar) - miktar))} ${birimadi}</b>
          </span>`
        : nothing
    }
  `;
}

/** What the user may change about a line, in every editor. Who may change its quantity may delete it. */
export function lineRights(
  line: StokItem,
  document: BaseDocument,
): Record<'quantity' | 'price' | 'discount', boolean> {
  // For discounts only a right of exactly 0 says no; any other number leaves them to
  // takesDiscounts.
  return {
    // Containers follow the line of their item, unless they were added by themselves.
    quantity: line.satir_tip !== SATIR_TIP.DEPOZITO || !document.comesAlong(line),
    price: !isDeposit(line) && document.takesPrice(line),
    discount: document.takesDiscounts(line) && userNumber('yetki_iskonto_degistirme') !== 0,
  };
}

export function documentButtons(line: StokItem, document: BaseDocument): LineButton[] {
  const may = lineRights(line, document);
  // Both must hold: a line at 0 that doesn't stay ordered can still be deleted, and so can an
  // ordered one with a quantity.
  const isEmpty = line.miktar === 0 && document.staysOrdered(line);
  // The order here is the order on the screen, as filter and map keep it. Açıklama is offered
  // without a condition, so the result is never empty.
  const buttons: [boolean, LineButton][] = [
    [may.quantity, { icon: 'calculator', text: 'Miktar', run: miktarDegistir }],
    [may.price, { icon: 'tag', text: 'Fiyat', run: fiyatDegistir }],
    [may.discount, { icon: 'percent', text: 'İskonto', run: iskontoDegistir }],
    [true, { icon: 'comment', text: 'Açıklama', run: aciklamaDegistir }],
    [may.quantity && !isEmpty, { icon: 'trash-can', text: 'Sil', run: satirSil, color: 'red' }],
  ];
  return buttons.filter(([isOffered]) => isOffered).map(([, button]) => button);
}
