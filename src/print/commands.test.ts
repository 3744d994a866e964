/*
 * Holds our QR and raster commands against the output of a separate ESC/POS encoder: both get the
 * same input, and our bytes must occur unbroken within its bytes.
 */
import ReceiptPrinterEncoder from '@point-of-sale/receipt-printer-encoder';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { outputText } from './job';
import { getPrintQrCommand } from './qr';
import { TemplateDesign } from './template/design';
import { testprint } from './template/escPos';

/* Our picture commands, held against an encoder that we did not write. */

const encoder = () => new ReceiptPrinterEncoder({ language: 'esc-pos', imageMode: 'raster' });
const asText = (bytes: Uint8Array): string => Buffer.from(bytes).toString('latin1');

// The ESC/POS command that stores the data counts 3 more than the characters: 196 gives 199, which
// fits one length byte, while 300 gives 303, which needs the second (47 + 1 * 256).
test.each([196, 300])('the QR command for %i characters', (length) => {
  const text = 'x'.repeat(length);
  const theirs = encoder().qrcode(text, { model: 2, size: 5, errorlevel: 'l' }).encode();
  // Without the initialisation and centring before it, and the alignment and feed behind.
  expect(asText(theirs)).toContain(getPrintQrCommand(text, 5).slice(5, -6));
});

test('the raster command', () => {
  const [width, height] = [16, 8];
  const img = Array.from({ length: (width / 8) * height }, (_, n) => (n * 37) % 256);
  // The encoder wants four bytes a pixel, so `n >> 2` is the dot. A set bit makes the three colour
  // bytes 0, which is black; the fourth stays 255. `img[1]` is 37, whose bit 0x20 is set, so dot
  // 10 is black.
  const data = Uint8ClampedArray.from({ length: width * height * 4 }, (_, n) => {
    const dot = n >> 2;
    return n % 4 < 3 && (img[dot >> 3] ?? 0) & (0x80 >> (dot % 8)) ? 0 : 255;
  });
  const theirs = encoder().image({ data, width, height }, width, height).encode();
  const alanlar = [{ type: 'img', img, imgW: width, imgH: height }];
  const ours = outputText(testprint({}, v.parse(TemplateDesign, { alanlar })));
  expect(asText(theirs)).toContain(ours.slice(2, -5));
});
