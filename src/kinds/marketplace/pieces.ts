/*
 * Holds the small templates and texts that the marketplace's screens have in common, so that an
 * item, its quantity and its platform look the same everywhere. They keep no state: each is built
 * from the line, document or code passed in. The one for an ordered item is composed of the
 * picture and the quantity text.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { formatNumeric } from '../../base/numbers';
import type { PazaryeriDocument, PazaryeriSatir } from '../../document/marketplace';
import { SIP_KAYNAK } from '../../domain/enums';
import { amount } from '../../flow/editor/figures';
import { texts } from '../../flow/editor/texts';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import './pieces.less';

/* What the marketplace's screens share. */

export const PLATFORMS: ReadonlyMap<number, string> = new Map([
  [SIP_KAYNAK.TRENDYOL_HM, 'Trendyol Hızlı Market'],
  [SIP_KAYNAK.TRENDYOL_MP, 'Trendyol Pazaryeri'],
  [SIP_KAYNAK.GETIR, 'Getir'],
]);

/**
 * A code that is not in PLATFORMS draws nothing, so a new source stays without a mark until it is
 * added to the map.
 */
export const platformMark = (sip_kaynak: number): TemplateResult | typeof nothing =>
  PLATFORMS.has(sip_kaynak)
    ? html`<span class="platform" data-source=${sip_kaynak}>${PLATFORMS.get(sip_kaynak)}</span>`
    : nothing;

export const actionsButton = (run: () => unknown): TemplateResult => html`
  <button type="button" class="button button-outline stacked order-actions" @click=${run}>
    ${icon('ellipsis')}İşlemler
  </button>
`;

export const subtotalAndVat = (document: PazaryeriDocument): TemplateResult => html`
  <dl class="totals">
    <div></div>
    ${amount(document, texts.subtotal, 'ara_toplam')} ${amount(document, texts.vat, 'kdv')}
  </dl>
`;

/** A placeholder lies under the picture, and shows where that does not load. */
function picture({ resim_yolu, stok_adi }: PazaryeriSatir): TemplateResult {
  // The click stops here, so that enlarging the picture does not also trigger a handler on an
  // element around it.
  const enlarge = (event: Event) => {
    event.stopPropagation();
    void openPopup(
      () => () =>
        html`
        <div class="page">
          ${navbar({ title: stok_adi })}
          <div class="page-content"><img class="enlarged" src=${resim_yolu} alt=${stok_adi} /></div>
        </div>
      `,
    );
  };
  // Sets the attribute by force, so a second error does not show the image again. It is set
  // outside the template, and lit-html would not remove it; keyed therefore makes a new img when
  // the path changes, and a failed picture does not hide the next one.
  const hide = ({ target }: Event) => (target as HTMLElement).toggleAttribute('hidden', true);
  return html`
    <span class="picture">
      ${icon('image')}
      ${resim_yolu ? keyed(resim_yolu, html`<img src=${resim_yolu} alt="" @click=${enlarge} @error=${hide} />`) : nothing}
    </span>
  `;
}

/**
 * The quantity is passed separately, so that picked, remaining, cancelled and ordered amounts all
 * get the unit of the same line. A 0 is written out; callers that want none leave it out
 * themselves.
 */
export const quantityOf = ({ birimadi }: PazaryeriSatir, miktar: number): string =>
  `${formatNumeric(miktar)} ${birimadi}`;

/** What a picker looks for on the shelf. */
export const orderedItem = (line: PazaryeriSatir): TemplateResult => html`
  <span class="ordered-item">
    ${picture(line)}
    <span>
      <strong>${line.stok_adi}</strong>
      <span class="quiet">${[line.kategori_adi, line.barkod].filter(Boolean).join(' · ')}</span>
      ${line.sip_miktar ? html`<span>Sip Miktar: ${quantityOf(line, line.sip_miktar)}</span>` : nothing}
    </span>
  </span>
`;
