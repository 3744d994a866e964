// Installs, builds and serves the terminal together with its demo back office, or without it.
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { root } from './install.mjs';

const isDemo = !process.argv.includes('--no-demo');
const entry = join(root, 'dist/server', isDemo ? 'demo.js' : 'main.js');

// Before anything is built: whoever holds the port may be serving this very folder.
const probe = createServer().listen(Number(process.env.PORT || 8080));
try {
  await once(probe, 'listening');
  await new Promise((resolve) => probe.close(resolve));
} catch (error) {
  console.error(
    error.code === 'EADDRINUSE'
      ? 'The port is taken. Choose another one with the PORT variable.'
      : error.message,
  );
  process.exit(1);
}

const { status } = spawnSync(process.execPath, [join(root, 'tools/build.mjs')], {
  stdio: 'inherit',
});
if (status !== 0) {
  if (isDemo || !existsSync(entry)) process.exit(status ?? 1);
  console.error('The build failed. The last finished one is served.');
}

// npm may end without telling the program that it has started.
const parent = process.ppid;
setInterval(() => {
  if (process.ppid !== parent) process.exit();
}, 1000).unref();
await import(pathToFileURL(entry).href);
