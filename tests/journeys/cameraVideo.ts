/*
 * Draws an EAN-13 barcode into a one-frame Y4M file and returns the Chromium flags that play it as
 * the camera. One frame is enough, because Chromium starts the file again at its end.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';

const WIDTH = 640;
const HEIGHT = 480;
/** Pixels of the thinnest bar. */
const BAR = 2;

/** Films a barcode, and answers with what makes Chromium see the film through its camera. */
export async function filmBarcode(barkod: string): Promise<string[]> {
  const wasm = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm');
  prepareZXingModule({ overrides: { wasmBinary: readFileSync(wasm).buffer as ArrayBuffer } });
  const { symbol } = await writeBarcode(barkod, { format: 'EAN13' });

  // One byte of brightness per pixel, then two quarter-size colour planes: 307200 + 2 * 76800 =
  // 460800 bytes. Colour stays at 128, which is neutral grey.
  const picture = Buffer.alloc(WIDTH * HEIGHT * 1.5, 128);
  picture.fill(220, 0, WIDTH * HEIGHT);
  const [left, top] = [(WIDTH - symbol.width * BAR) / 2, (HEIGHT - symbol.height * BAR) / 2];
  for (let y = 0; y < symbol.height * BAR; y++) {
    for (let x = 0; x < symbol.width * BAR; x++) {
      // Each module covers BAR by BAR pixels, so x = 5 falls in column 2.
      const bar = Math.floor(y / BAR) * symbol.width + Math.floor(x / BAR);
      picture[Math.floor(top + y) * WIDTH + left + x] = symbol.data[bar] ?? 0;
    }
  }
  const file = join(tmpdir(), `camera-${barkod}.y4m`);
  const head = `YUV4MPEG2 W${WIDTH} H${HEIGHT} F20:1 Ip A1:1 C420jpeg\n`;
  writeFileSync(file, Buffer.concat([Buffer.from(`${head}FRAME\n`), picture]));
  return [
    '--use-fake-ui-for-media-stream',
    '--use-fake-device-for-media-stream',
    `--use-file-for-fake-video-capture=${file}`,
  ];
}
