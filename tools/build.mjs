// Installs the packages and builds the terminal and its server, unless that has been done.
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { installPackages, root, runTool } from './install.mjs';

const dist = join(root, 'dist');
const next = join(root, 'dist.next');
const last = join(root, 'dist.last');

/** What a build is made of: its sources, packages and settings. */
function fingerprint(mode) {
  const sources = readdirSync(root, { withFileTypes: true })
    .filter((entry) => entry.isFile() && /\.(json|ts|html)$|^\.env/.test(entry.name))
    .map(({ name }) => name);
  const files = ['src', 'server', 'peers', 'public'].flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map((entry) => join(entry.parentPath ?? entry.path, entry.name)),
  );
  const hash = createHash('sha256');
  for (const file of [...sources.map((name) => join(root, name)), ...files].sort()) {
    hash.update(file.slice(root.length)).update(readFileSync(file));
  }
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'));
  return hash.update(JSON.stringify([mode, settings.sort()])).digest('hex');
}

/**
 * Builds beside the finished build and takes its place at the end: a failure leaves that as it was. The demo
 * has settings of its own, in `.env.demo`.
 */
export function build(mode = 'production') {
  const mark = join(dist, 'built-from');
  const made = fingerprint(mode);
  if (existsSync(mark) && readFileSync(mark, 'utf8') === made) return;
  console.log('Building...');
  const quiet = ['--logLevel', 'warn', '--emptyOutDir'];
  const terminal = ['--mode', mode, '--outDir', join(next, 'terminal')];
  runTool('vite/bin/vite.js', ['build', ...terminal, ...quiet]);
  const server = ['--config', 'vite.server.config.ts', '--outDir', join(next, 'server')];
  runTool('vite/bin/vite.js', ['build', ...server, ...quiet]);
  writeFileSync(join(next, 'built-from'), made);
  rmSync(last, { recursive: true, force: true });
  if (existsSync(dist)) renameSync(dist, last);
  renameSync(next, dist);
  rmSync(last, { recursive: true, force: true });
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) {
  installPackages();
  build(process.argv.includes('--demo') ? 'demo' : undefined);
}
