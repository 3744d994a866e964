/*
 * Shows a stock's picture as a button and, after a tap, large in a popup with its name, both
 * through one image template that falls back to a placeholder.
 */
import { html, type TemplateResult } from 'lit-html';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import './picture.less';

const NOT_FOUND = '/assets/img/img_not_found.svg';

interface Pictured {
  stok_adi: string;
  resim_yolu?: string | null;
}

function fallBack({ target }: Event): void {
  const image = target as HTMLImageElement;
  // Without this test a placeholder that fails to load would raise the error again and again. The
  // attribute is compared because `image.src` gives the full address, which would not equal this
  // path.
  if (image.getAttribute('src') !== NOT_FOUND) image.src = NOT_FOUND;
}

const image = ({ stok_adi, resim_yolu }: Pictured): TemplateResult =>
  html`<img loading="lazy" alt=${stok_adi} src=${resim_yolu || NOT_FOUND} @error=${fallBack} />`;

const enlarge = (stok: Pictured) =>
  openPopup(
    () => () =>
      html`
      <div class="page">
        ${navbar({ title: '' })}
        <div class="page-content large-picture">${image(stok)}<h2>${stok.stok_adi}</h2></div>
      </div>
    `,
  );

/** The picture of a stock, or our own where it has none that loads. A tap enlarges it. */
export const stockPicture = (stok: Pictured): TemplateResult =>
  html`<button type="button" class="stock-picture" @click=${() => enlarge(stok)}>${image(stok)}</button>`;
