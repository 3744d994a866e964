/*
 * Lets the user step the quantity of each colour and size of one stock in a popup. `stok_rb_sec`
 * turns the stock's barcodes into variants and opens the popup; `picker` sets up its state once
 * and returns the function that draws it. Steps go through `inTurn` to `changeLine`, so quantities
 * live in the document, while the filter choices last only as long as the popup.
 */
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { dovizSembolGetir, formatNumeric, toField } from '../../base/numbers';
import { exact } from '../../base/rounding';
import { getlocalstorage } from '../../base/storage';
import type { BaseDocument } from '../../document/document';
import type { PreparedStock } from '../../document/types';
import { followCards } from '../../store/cards/following';
import { stokBarkodlariGetir } from '../../store/stock/stockFigures';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { formFields, selectField } from '../../ui/fields';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { openPopup, type Popup } from '../../ui/popup';
import { type Step, stepper } from '../../ui/stepper';
import { covered } from '../../ui/waiting';
import { changeLine, inTurn } from './quantities';
import { type Variant, variantsOf } from './variants';
import './variantPicker.less';

/**
 * Each id serves as the field's id, the key in `chosen` and the property of a variant's `stok`, so
 * it has to fit all three.
 */
const LABELS = [
  ['beden_label', 'Beden'],
  ['renk_label', 'Renk'],
] as const;

/** The colours and sizes of a stock in its first unit, each with a stepper. */
export async function stok_rb_sec(document: BaseDocument, stok: PreparedStock): Promise<void> {
  if (!getlocalstorage('cachedData')) {
    return showAlert('Renk/Beden tanımları bulunamadı! Lütfen sistem yöneticinize danışınız!');
  }
  const all = await covered(() => stokBarkodlariGetir(stok.stok_kodu));
  // Each variant is a copy of the card, unit included, so a barcode of another unit would be
  // counted in the wrong one.
  const barcodes = all.filter(({ birim_adi }) => birim_adi === stok.tmp_birim);
  if (barcodes.length === 0) {
    return showAlert('Renk/Beden bilgilerine bağlı barkod tanımları bulunamadı!');
  }
  // Built once. Outside an order `line` searches the document on each read, so a redraw finds a
  // line added since; on an order it stays the line found here.
  const variants = variantsOf(document, stok, barcodes);
  await openPopup<never>((popup) => picker(popup, document, stok, variants), { small: true });
}

function picker(
  popup: Popup<never>,
  document: BaseDocument,
  card: PreparedStock,
  variants: readonly Variant[],
) {
  followCards(() => variants, popup.signal);
  // `change` calls no redraw itself; this event does, and the signal ties the subscription to the
  // popup.
  document.onDipToplamChanged.subscribe(popup.redraw, popup.signal);
  const chosen = { beden_label: '', renk_label: '' };
  let hasPicture = Boolean(card.resim_yolu);
  const pictureFailed = () => {
    hasPicture = false;
    popup.redraw();
  };

  const filter = ([id, label]: (typeof LABELS)[number]) => {
    // Labels are offered once each, in the order of the variants. Empty ones are left out, as ''
    // already stands for 'TÜMÜ'.
    const offered = new Set(variants.map(({ stok }) => stok[id]).filter(Boolean));
    return selectField({
      id,
      label,
      value: chosen[id],
      options: [
        { value: '', text: 'TÜMÜ' },
        ...[...offered].map((text) => ({ value: text, text })),
      ],
      write: (value) => {
        chosen[id] = value;
        popup.redraw();
      },
    });
  };
  // An empty choice lets everything pass, and both filters must match: with Beden 'M' and no Renk,
  // M stays in each of its colours.
  const isShown = ({ stok }: Variant) =>
    LABELS.every(([id]) => !chosen[id] || chosen[id] === stok[id]);

  const row = (variant: Variant) => {
    const { stok, line } = variant;
    // `variant.line` is read when the change gets its turn, not when the row was drawn. After two
    // quick taps on plus, the second finds the line that the first added and takes it from 1 to 2;
    // the drawn `line` would still be undefined and add a second line.
    const change = (step: Step) => inTurn(() => changeLine(document, stok, variant.line, step));
    const name = `${stok.renk_label} ${stok.beden_label}`;
    return html`
      <li class="stepped-row">
        <div>
          ${stok.renk_label ? html`<div>Renk: <b>${stok.renk_label}</b></div>` : nothing}
          ${stok.beden_label ? html`<div>Beden: <b>${stok.beden_label}</b></div>` : nothing}
          ${line?.sip_miktar ? html`<div>Sip Miktar: ${toField(line.sip_miktar)}</div>` : nothing}
        </div>
        ${stepper({ name, unit: stok.tmp_birim, value: line?.miktar ?? 0, change })}
      </li>
    `;
  };

  // An empty entry means no price. Without this case `Number('')` would show it as 0.
  const price =
    card.tmp_girilen_fiyat === ''
      ? '–'
      : `${formatNumeric(Number(card.tmp_girilen_fiyat))} ${dovizSembolGetir(card.doviz_sembol)}`;
  // Runs for each drawing and reads `hasPicture` and `chosen` afresh. Rows are keyed by their
  // variant object, so filtering does not hand one variant's stepper to another.
  return () => html`
    <div class="page">
      ${navbar({ title: 'Renk/Beden' })}
      ${actionBar(html`
        <button type="button" class="button button-fill button-large" @click=${() => popup.close()}>KAPAT</button>
      `)}
      <div class="page-content">
        <div class="variant-stock">
          ${
            hasPicture
              ? html`<img alt="" src=${card.resim_yolu} @error=${pictureFailed} />`
              : html`<p class="quiet">Stok Görseli Bulunamadı</p>`
          }
          <div>
            <strong>${card.stok_adi}</strong>
            <div>Birim: ${card.tmp_birim}</div>
            <div>B. Fiyat: ${price}</div>
            <div>D. Miktar: ${toField(exact(card.depodaki_miktar))}</div>
          </div>
        </div>
        <details class="variant-filter">
          <summary>${icon('filter')}FİLTRELE</summary>
          ${formFields(...LABELS.map(filter))}
        </details>
        <ul class="stepped-rows">
          ${repeat(variants.filter(isShown), (variant) => variant, row)}
          ${variants.length === 0 ? html`<li class="no-rows">Renk/Beden Kırılımı Bulunamadı!</li>` : nothing}
        </ul>
      </div>
    </div>
  `;
}
