/*
 * Starts one demo server for the whole file, on a port the system picks and in a temporary folder,
 * and talks to it over real HTTP. The tests check who may use the controls under `/_demo`:
 * requests from this machine's own page pass, while foreign origins, host names, proxies and
 * network addresses get a 403. `ask` sends every request and `page` reads back what the controls
 * show, so a refusal is checked both by its status and by its lack of effect.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { type IncomingMessage, type RequestOptions, request } from 'node:http';
import { networkInterfaces, tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { serve } from '../../server/server';
import { createSessions } from '../../server/sessions';
import { relayPath } from '../../src/platform/network/relayProtocol';
import { createServer } from '../server';

const root = mkdtempSync(join(tmpdir(), 'demo-'));
const { server, port, backOffice } = await createServer({
  root,
  port: 0,
  names: ['other.example'],
});
const own = `http://localhost:${port}`;
afterAll(() => {
  server.close();
  rmSync(root, { recursive: true });
});
// The tests share one server, so what one of them sent would otherwise still stand on the page of
// the next.
beforeEach(() => backOffice.reset());

/** Not `fetch`: that would not let a test name another host. */
async function ask(path: string, options: RequestOptions = {}, body?: object) {
  // `options` is spread last, so a test can replace the port, host or headers. A body makes the
  // request a POST, and `agent: false` gives each request a connection of its own.
  const response = await new Promise<IncomingMessage>((resolve, reject) => {
    request({ port, path, method: body ? 'POST' : 'GET', agent: false, ...options }, resolve)
      .on('error', reject)
      .end(body && JSON.stringify(body));
  });
  return { status: response.statusCode, text: await text(response) };
}

const page = async () => (await ask('/_demo/')).text;
const MESSAGE = { metin: 'Depo kapalı' };

test('an action runs by POST only, and what it was sent is shown as text', async () => {
  const metin = '<img src=x onerror="alert(1)">';
  const sending = await ask('/_demo/message', { headers: { origin: own } }, { metin });
  expect(sending.status).toBe(303);
  expect((await ask('/_demo/message', {}, { metin: 5 })).status).toBe(400);
  // A GET, which must leave the message in place: the next line still finds it. Only the POST
  // further down clears it.
  await ask('/_demo/reset');
  expect(await page()).toContain('&#60;img src=x onerror=&#34;');
  await ask('/_demo/reset', {}, {});
  expect(await page()).not.toContain('onerror');
});

/**
 * The first IPv4 address that others could reach, or undefined on a machine without a network,
 * where the case that needs it is skipped.
 */
const outward = Object.values(networkInterfaces())
  .flat()
  .find((it) => it?.family === 'IPv4' && !it.internal)?.address;

test.for<[string, RequestOptions]>([
  ['another origin', { headers: { origin: 'https://other.example' } }],
  ['another port of this machine', { headers: { origin: 'http://localhost:1' } }],
  ['a sandboxed page', { headers: { origin: 'null' } }],
  ['a name pointed here', { headers: { host: 'other.example', origin: 'http://other.example' } }],
  ['a reverse proxy', { headers: { 'x-forwarded-for': '192.168.1.7' } }],
  ['the network', { host: outward, headers: { host: `localhost:${port}` } }],
])('%s can neither read nor change anything', async ([who, options], { skip }) => {
  skip(who === 'the network' && !outward, 'this machine has no network address');
  expect((await ask('/_demo/', options)).status).toBe(403);
  expect((await ask('/_demo/message', options, MESSAGE)).status).toBe(403);
  // Asked without the case's options, so this request is allowed and would show a message that had
  // slipped through.
  expect(await page()).not.toContain(MESSAGE.metin);
});

test('a relay on this machine reaches the back office, but not the controls', async () => {
  const sessions = createSessions();
  const demo = { targets: [{ origin: own }], sessions };
  const relay = await serve({ root, port: 0 }, { demo, handle() {} });
  onTestFinished(() => void relay.server.close());
  const headers = { origin: `http://localhost:${relay.port}`, cookie: sessions.cookie() };
  const options = { port: relay.port, headers };
  const through = (path: string) => ask(relayPath(own) + path, options, MESSAGE);
  expect((await through('/pelmorapi.asmx/get_server_time')).status).toBe(200);
  expect((await through('/_demo/message')).status).toBe(403);
});
