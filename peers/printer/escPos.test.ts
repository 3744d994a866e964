/*
 * Checks readEscPos from two sides. Bytes from an independent encoder library are built once at
 * load and shared by two tests: the first reads them into marks, the second looks for this
 * program's own QR and raster commands inside them, then prints the QR command and decodes its
 * dots with a barcode reader. The remaining tests feed short handwritten bytes to check refusals,
 * wrapping and lost text.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import Encoder from '@point-of-sale/receipt-printer-encoder';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import { getPrintQrCommand } from '../../src/print/qr';
import { TemplateDesign } from '../../src/print/template/design';
import { fieldImage } from '../../src/print/template/fields';
import { readEscPos } from './escPos';
import { type Dots, MODE } from './paper';
import { HEAD } from './printer';

const reader = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm');
// The decoder gets its wasm bytes from disk here, so it has no need to fetch them.
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(reader)).buffer } });

const print = (text: string) => readEscPos(Buffer.from(text, 'latin1'), HEAD.receipt);

/** Black on white, each dot `scale` pixels wide, with a margin of dots. */
function pixelsOf(dots: Dots, scale = 1, margin = 0): ImageData {
  const [width = 0, height = 0] = [dots[0]?.length ?? 0, dots.length].map(
    (n) => (n + 2 * margin) * scale,
  );
  // In the margin this gives -1 or less, or an index past the end, so the lookup below finds
  // undefined and the pixel stays white. With scale 4 and margin 4, pixel 15 gives -1 and pixel 16
  // gives dot 0.
  const dot = (pixel: number) => Math.floor(pixel / scale) - margin;
  const data = new Uint8ClampedArray(width * height * 4).fill(255);
  for (let n = 0; n < width * height; n++) {
    if (dots[dot(Math.floor(n / width))]?.[dot(n % width)]) data.fill(0, n * 4, n * 4 + 3);
  }
  return { data, width, height, colorSpace: 'srgb' };
}

// Longer than 255 bytes, so that both bytes of its length count.
const CONTENT = JSON.stringify({ no: 'EAR2026000000101', ettn: '0f3a-'.repeat(60) });
const RASTER = [0x80, 0x01, 0xc7, 0x1b, 0x0a, 0xff, 0, 0, 0xf0, 0x0f, 0xaa, 0x55, 1, 2, 3, 4];
/**
 * Two bytes make a row of 16 dots. Padding keeps leading zeros: 0x80, 0x01 must become a row with
 * its first and last dots black.
 */
const LOGO = Array.from({ length: 8 }, (_, y) =>
  [
    ...RASTER.slice(y * 2, y * 2 + 2)
      .map((it) => it.toString(2).padStart(8, '0'))
      .join(''),
  ].map((bit) => bit === '1'),
);

// The judge: an encoder that we didn't write.
const encoded = Buffer.from(
  new Encoder({ imageMode: 'raster', columns: 48 })
    .initialize()
    .bold(true)
    .line('FATURA')
    .bold(false)
    .align('center')
    .qrcode(CONTENT, { model: 2, size: 4, errorlevel: 'l' })
    .image(pixelsOf(LOGO), 16, 8)
    .cut()
    .encode(),
).toString('latin1');

test("the printer makes of the independent encoder's bytes what the encoder was told", async () => {
  const { marks, refused } = await print(encoded);
  expect(refused).toBeUndefined();
  expect(marks.filter((it) => it.kind !== 'line' || it.runs.length > 0)).toMatchObject([
    { runs: [{ text: 'FATURA', mode: MODE.bold }], align: 'left' },
    { qr: CONTENT, scale: 4, align: 'centre' },
    { dots: LOGO },
    { kind: 'cut' },
  ]);
});

test("our QR and raster commands are the encoder's, and a decoder reads the printed code", async () => {
  const qr = getPrintQrCommand(CONTENT, 4);
  // The encoder resets once at the start, so our leading reset is cut off, as is everything from
  // the last alignment command on.
  expect(encoded).toContain(qr.slice('\x1b@'.length, qr.lastIndexOf('\x1ba')));
  const design = v.parse(TemplateDesign, {
    sayfa: {},
    alanlar: [{ type: 'img', imgW: 16, imgH: 8, img: RASTER }],
  });
  expect(encoded).toContain(`${design.alanlar.map((field) => fieldImage(field, {}))}\n`);

  const [mark] = (await print(qr)).marks;
  // A QR code needs a quiet zone of four modules, hence the margin.
  const [code] = await readBarcodes(pixelsOf(mark?.kind === 'picture' ? mark.dots : [], 4, 4));
  expect(code).toMatchObject({ text: CONTENT, ecLevel: 'L' });
});

// In the width case, 0x49 is 73 bytes, or 584 dots, against a head of 576.
test.each([
  ['\x1bZ', 'no such command'],
  ['\x1ba\x03', 'no such choice'],
  ['\x1dv0\x00\x01\x00\x02\x00\xff', 'it breaks off'],
  [`\x1dv0\x00\x49\x00\x01\x00${'\xff'.repeat(0x49)}`, 'wider than the paper'],
  ['a\x1dv0\x00\x01\x00\x01\x00\xff', 'a picture must begin a line'],
  ['\x1d(k\x03\x001Q0', 'no QR code is stored'],
  ['\x1d(k\x03\x001C\x11', 'no such QR function'],
])('refuses %j: %s', async (bytes, reason) => {
  const { text, refused } = await print(`before\n${bytes}`);
  expect([text, refused]).toEqual(['before', expect.stringContaining(reason)]);
});

test('a long line wraps, and a line without its feed never comes out', async () => {
  // Mode 0x20 makes letters 24 dots wide, so 24 fill the 576 dots and the 25th wraps.
  expect(await print(`\x1b!\x20${'W'.repeat(25)}\nfirst\x1b@last`)).toMatchObject({
    text: `${'W'.repeat(24)}\nW`,
    lost: ['first', 'last'],
  });
});
