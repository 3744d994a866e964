/*
 * Runs the real server on a temporary folder and a free port, and checks over HTTP its headers,
 * its compression and its answer to paths that lead out of the root.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { serve } from './server';

test('serves the terminal under its policy, and nothing else of this machine', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'terminal-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const root = join(folder, 'built');
  mkdirSync(join(root, 'assets'), { recursive: true });
  // Lies beside the root, not in it, so each climbing path below points at a real file, and a 404
  // can't come from its absence.
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  writeFileSync(join(root, 'index.html'), '<p>Korvend</p>');
  writeFileSync(join(root, 'assets/engine-1a.wasm'), Buffer.alloc(5000));
  const { server, port } = await serve({ root, port: 0 });
  onTestFinished(() => void server.close());

  // Plain `request` sends the path as written and leaves the body packed; `fetch` would resolve
  // the `..` and decompress, hiding what is tested.
  const get = (path: string) =>
    new Promise<{ status?: number; headers: Record<string, unknown>; length: number }>(
      (resolve) => {
        const headers = { 'Accept-Encoding': 'gzip, br' };
        request({ port, path, headers }, async (response) => {
          let length = 0;
          for await (const part of response) length += part.length;
          resolve({ status: response.statusCode, headers: response.headers, length });
        }).end();
      },
    );
  expect((await get('/?lang=tr')).headers).toMatchObject({
    'cache-control': 'no-cache',
    'content-security-policy': expect.stringMatching(/default-src 'none'.*frame-ancestors 'none'/),
  });
  const engine = await get('/assets/engine-1a.wasm');
  expect(engine.headers).toMatchObject({
    'content-type': 'application/wasm',
    'content-encoding': 'br',
    'cache-control': expect.stringContaining('immutable'),
  });
  // 5000 equal bytes shrink to a handful, so this shows that the body is compressed, not just
  // labelled so.
  expect(engine.length).toBeLessThan(100);
  for (const path of ['/../secret.txt', '/%2e%2e/secret.txt', '/assets/..%2f..%2fsecret.txt']) {
    expect((await get(path)).status).toBe(404);
  }
});
