// Serves the demo with the terminal's sources as they stand: the page follows each change.
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { installPackages, root } from './install.mjs';

// An address of its own: under that of `npm start` the browser would go on showing the build that it keeps.
process.env.PORT ||= '8090';

installPackages();
const { createServer } = await import('vite');
const updates = new EventEmitter();
const vite = await createServer({
  root,
  mode: 'demo',
  appType: 'custom',
  server: { middlewareMode: true, hmr: { server: updates } },
});
const { run } = await vite.ssrLoadModule('/server/run.ts');
const demo = await vite.ssrLoadModule('/peers/server.ts');
const { server, url } = await run(join(root, 'public'), demo.createServer);
console.log(`Demo accounts, barcodes and the documents that have arrived: ${url}_demo/`);

async function answer(request, response, others) {
  const [path] = request.url.split('?');
  if (path === '/') {
    const page = readFileSync(join(root, 'index.html'), 'utf8');
    response.setHeader('Content-Type', 'text/html; charset=utf-8');
    response.end(await vite.transformIndexHtml(request.url, page));
  } else if (path === '/sw.js') {
    // Keeps nothing for offline use.
    response.setHeader('Content-Type', 'text/javascript');
    response.end();
  } else vite.middlewares(request, response, others);
}

// The demo takes what is no source.
const [answerOthers] = server.listeners('request');
const [upgradeOthers] = server.listeners('upgrade');
server.removeAllListeners('request').removeAllListeners('upgrade');
server.on('request', (request, response) =>
  answer(request, response, () => answerOthers(request, response)),
);
server.on('upgrade', (request, ...rest) => {
  const isUpdate = request.headers['sec-websocket-protocol']?.startsWith('vite');
  if (isUpdate) updates.emit('upgrade', request, ...rest);
  else upgradeOthers(request, ...rest);
});
