import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';

const reader = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm');
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(reader)).buffer } });

/** What a decoder that we did not write finds in a picture. */
export const readCode = async (picture: Uint8Array): Promise<string | undefined> =>
  (await readBarcodes(picture, { textMode: 'Plain' }))[0]?.text;
