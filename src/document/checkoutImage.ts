import { datamatrix, drawingSVG, qrcode } from 'bwip-js/browser';
import { userNumber } from '../domain/user';
import { pngOf } from '../platform/picture';
import { generateOrderString, type Line } from './checkoutCode';

/* The code of the picked lines as a symbol. What draws it is large, and loaded where one is needed. */

const SIZE = { scale: 10, width: 10, height: 10 };
/** No reader finds a code without it. */
const MARGIN = { backgroundcolor: 'FFFFFF', padding: 3 };

function symbolOf(stok_listesi: readonly Line[]) {
  const [bcid, draw] =
    userNumber('qr_form_factor') === 0
      ? (['datamatrix', datamatrix] as const)
      : (['qrcode', qrcode] as const);
  const options = { bcid, text: generateOrderString(stok_listesi), ...SIZE, ...MARGIN };
  try {
    // Only drawing tells whether the text fits, and vectors need no canvas.
    draw(options, drawingSVG());
  } catch {
    return undefined;
  }
  return (canvas: HTMLCanvasElement) => draw(canvas, options);
}

/** False when the text of the code is empty, or too long for the symbol. */
export const hasCode = (stok_listesi: readonly Line[]): boolean =>
  symbolOf(stok_listesi) !== undefined;

/** The code as the source of an image, if there is one. */
export function generateQR(stok_listesi: readonly Line[]): string | undefined {
  const paint = symbolOf(stok_listesi);
  return paint && pngOf(paint);
}
