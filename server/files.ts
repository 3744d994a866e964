import { readdirSync, readFileSync } from 'node:fs';
import { extname, join, relative, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { POLICY_HEADERS } from './policy';

const TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
};
/** These are compressed already. */
const PACKED = /^(?:image\/(?!svg)|font\/|audio\/)/;

const encoders = {
  br: (bytes: Buffer) =>
    promisify(brotliCompress)(bytes, {
      params: {
        // The best quality saves 8 % more, but the first visitor would wait three seconds for it.
        [constants.BROTLI_PARAM_QUALITY]: 9,
        [constants.BROTLI_PARAM_SIZE_HINT]: bytes.length,
      },
    }),
  gzip: (bytes: Buffer) => promisify(gzip)(bytes, { level: 9 }),
};
type Encoding = keyof typeof encoders | 'identity';

/**
 * The files under a folder as they were at the start. They are kept in memory: a build that replaces them
 * meanwhile, or a full disk, must not reach the phones.
 */
export function createFiles(root: string) {
  const names = readdirSync(root, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(root, join(entry.parentPath, entry.name)).split(sep).join('/'));
  const files = new Map(names.map((name) => [`/${name}`, readFileSync(join(root, name))]));
  const kept = new Map<string, Promise<Buffer>>();

  function bytes(path: string, encoding: Encoding): Promise<Buffer> {
    const plain = files.get(path) as Buffer;
    if (encoding === 'identity') return Promise.resolve(plain);
    const key = `${encoding} ${path}`;
    let made = kept.get(key);
    if (!made) {
      made = encoders[encoding](plain);
      made.catch(() => kept.delete(key));
      kept.set(key, made);
    }
    return made;
  }

  return async (path: string, accepted: string) => {
    const file = path === '/' ? '/index.html' : path;
    if (!files.has(file)) return undefined;
    const type = TYPES[extname(file)] ?? 'application/octet-stream';
    const known = (['br', 'gzip'] as const).find((name) => accepted.includes(name));
    const encoding = PACKED.test(type) ? 'identity' : (known ?? 'identity');
    return {
      body: await bytes(file, encoding),
      headers: {
        'Content-Type': type,
        ...(encoding !== 'identity' && { 'Content-Encoding': encoding }),
        Vary: 'Accept-Encoding',
        ...POLICY_HEADERS,
        // Names under assets/ change with their contents; all others must be asked for again.
        'Cache-Control': file.startsWith('/assets/')
          ? 'public, max-age=31536000, immutable'
          : 'no-cache',
      },
    };
  };
}
