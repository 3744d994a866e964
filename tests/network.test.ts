// The terminal's clients against the real server, with Node.js in the place of the browser.
import { once } from 'node:events';
import { createServer, type IncomingMessage, request, type Server } from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import { type AddressInfo, connect, createServer as createTcpServer } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { selfSigned } from '../peers/certificate';
import { createHandheld } from '../peers/shell/handheld';
import type { RelayTarget } from '../server/relay';
import { serve } from '../server/server';
import { createSessions } from '../server/sessions';
import { postJson } from '../src/platform/network/http';
import { originsOf, RELAY_HOST, relayPath, SIGN_IN } from '../src/platform/network/relayProtocol';
import { browserRoute, forgetRoutes } from '../src/platform/network/route';
import { openSocket } from '../src/platform/network/socket';
import { pageFetch } from './pageFetch';

/**
 * Taken before bePage puts a stub in its place. The tests use this one to speak to the server
 * directly, with headers of their own, while the terminal's code finds the stub.
 */
const { fetch } = globalThis;
/**
 * All three are made out to the same name, so only the certificate itself can tell own from other.
 * The last one ran out in 2020.
 */
const [own, other, expired] = await Promise.all([
  selfSigned('pos'),
  selfSigned('pos'),
  selfSigned('pos', { notAfterDate: new Date('2020-01-01') }),
]);
/**
 * Serves both as the options of postJson and as those of expect.poll.
 */
const patient = { timeout: 20_000 };

// Each page that bePage sets up ends with its test. Spies and environment variables aren't undone
// by this, which is why some tests clean up after themselves.
afterEach(() => vi.unstubAllGlobals());

function closeAfterTest(server: Server): void {
  // close() alone would wait for connections that are still open, such as that of a request to
  // /silent.
  onTestFinished(() => void server.close().closeAllConnections());
}

/** Answers with what it was sent, over HTTP and over a socket. */
async function openTarget(tls?: typeof own) {
  const server: Server = tls ? createHttpsServer(tls) : createServer();
  const requests: IncomingMessage[] = [];
  // The path decides how it ends: /silent is never answered, /lost breaks the connection, /broken
  // answers 502. A request is noted before that, so those without an answer are counted too.
  server.on('request', (request, response) => {
    requests.push(request);
    if (request.url === '/silent') return;
    if (request.url === '/lost') return void request.socket.destroy();
    // In a browser this header would clear the data of the page that receives it, so the relay has
    // to keep it back. The handshake of the socket below carries it for the same reason.
    response.writeHead(request.url === '/broken' ? 502 : 200, { 'Clear-Site-Data': '"*"' });
    request.pipe(response);
  });
  const sockets = new WebSocketServer({ server });
  sockets.on('headers', (headers) =>
    headers.push('Set-Cookie: terminal=x', 'Clear-Site-Data: "*"'),
  );
  sockets.on('connection', (socket, { url }) => {
    socket.on('message', (text) => socket.send(`${url} ${text}`));
  });
  // Port 0 lets the system choose a free one, which can be read only once the server is listening.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  closeAfterTest(server);
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  return { server, sockets, requests, host, origin: `${tls ? 'https' : 'http'}://${host}` };
}

/**
 * Puts in place what the terminal's code reads from a browser. The storage starts empty and the
 * routes in memory are forgotten, so nothing learnt in an earlier test decides the way of a
 * request.
 */
function bePage(url: string, fetch: unknown): void {
  const kept = new Map<string, string>();
  vi.stubGlobal('location', new URL(url));
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('localStorage', { getItem: kept.get.bind(kept), setItem: kept.set.bind(kept) });
  vi.stubGlobal('fetch', fetch);
  forgetRoutes();
}

/** A page whose user has signed in, and the cookie that says so. */
async function openPage(targets: RelayTarget[]): Promise<{ page: string; cookie: string }> {
  // Made here and handed to the server, so that a cookie taken from it is one the server knows.
  const sessions = createSessions();
  const { server, url } = await serve(
    { root: import.meta.dirname, port: 0 },
    { demo: { targets, sessions }, handle() {} },
  );
  closeAfterTest(server);
  const { origin } = new URL(url);
  const cookie = sessions.cookie();
  bePage(url, pageFetch(new URL(url), cookie));
  // A browser sends the page's origin and cookies with a socket by itself; the ws client has to be
  // given them.
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(address: string) {
        super(address, { origin, headers: { cookie } });
      }
    },
  );
  return { page: origin, cookie };
}

test.each([
  // page, listed, asked for, taken, secure
  ['https://t', 'http://erp', 'http://erp/a?b', 'https://t/relay/http/erp/a?b', false],
  ['https://t', 'https://erp', 'http://erp/a', 'https://t/relay/https/erp/a', true],
  ['https://t', 'https://erp', 'ws://erp:443/a', 'wss://t/relay/https/erp/a', true],
  ['http://t', 'https://erp', 'wss://erp/a', 'ws://t/relay/https/erp/a', false],
  ['https://t', 'http://erp', 'wss://erp/a', 'wss://erp/a', true],
  ['https://t', 'http://erp', 'http://erp:2042/a', 'http://erp:2042/a', false],
  ['https://t:8', 'http://erp', 'http://t:8/a', 'https://t:8/a', true],
])('on %s, with %s listed, %s goes to %s', async (page, listed, asked, url, secure) => {
  // Stands in for the server's answer about the relay: the origins it returns are those that fit
  // both the host in the header and the list.
  bePage(page, async (_relay: string, { headers }: { headers: Record<string, string> }) => {
    const origins = originsOf(headers[RELAY_HOST] ?? '', [listed]);
    return Response.json({ origins, signedIn: true, demo: false });
  });
  expect(await browserRoute(new URL(asked), new AbortController().signal)).toMatchObject({
    url,
    secure,
  });

  // The next start, with the server out of reach.
  forgetRoutes();
  // The way fetch fails without a connection. The storage is still that of bePage above, so the
  // same route can come only from what was kept there.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()));
  expect(await browserRoute(new URL(asked), new AbortController().signal)).toMatchObject({
    url,
    secure,
  });
});

test('a new phone waits for a busy server as long as for any answer', async () => {
  // Slower than anybody's patience.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort());
  onTestFinished(() => void vi.restoreAllMocks());
  bePage('https://t', async (_relay: string, { headers, signal }: RequestInit) => {
    signal?.throwIfAborted();
    const origins = originsOf(new Headers(headers).get(RELAY_HOST) ?? '', ['http://erp']);
    return Response.json({ origins, signedIn: true, demo: false });
  });
  const { signal } = new AbortController();
  // Only erp is listed; till shows that a direct way is learnt and kept as well.
  for (const [host, url] of [
    ['erp', 'https://t/relay/http/erp/'],
    ['till', 'http://till/'],
  ]) {
    expect(await browserRoute(new URL(`http://${host}`), signal)).toMatchObject({ url });
    // From then on a server that is out of reach holds nobody up.
    forgetRoutes();
    expect(await browserRoute(new URL(`http://${host}`), signal)).toMatchObject({ url });
  }
  // Nothing is kept about this host, and the caller has already given up: the question has to end
  // with an error instead of a guessed route.
  await expect(browserRoute(new URL('http://new'), AbortSignal.abort())).rejects.toThrow();
});

test('the relay takes only POST and sockets, from its own page, to a listed origin', async () => {
  const [listed, unlisted] = await Promise.all([openTarget(), openTarget()]);
  const { page, cookie } = await openPage([listed]);
  const path = relayPath(listed.origin);
  // Each row departs from an allowed request in one respect: the method, the origin, a missing
  // origin, the target. In the last one the listed address is followed by @ and another host; read
  // as a URL, the part before the @ is only a user name and the request would go to the other
  // host.
  for (const [method, to, origin] of [
    ['GET', path, page],
    ['POST', path, 'https://elsewhere.example'],
    ['POST', path, ''],
    ['POST', relayPath(unlisted.origin), page],
    ['POST', `${path}@${unlisted.host}`, page],
  ] as const) {
    expect((await fetch(`${page}${to}/`, { method, headers: { origin, cookie } })).status).toBe(
      403,
    );
    // A socket opens with a GET, so for this row the handshake would be an allowed one.
    if (method === 'GET') continue;
    // once rejects when an 'error' event comes while it waits for something else; asked for
    // 'error' itself, it resolves with it.
    const [error] = await once(
      new WebSocket(`${page}${to}/`, { origin, headers: { cookie } }),
      'error',
    );
    expect(error.message).toContain('403');
  }
  // Refused before anything was passed on, not afterwards.
  expect([...listed.requests, ...unlisted.requests]).toEqual([]);

  const headers = { origin: page, cookie };
  // The encoded slash has to arrive as %2F, not as a separator, and the ç as %C3%A7. The target's
  // Clear-Site-Data must be gone from the reply.
  const reply = await fetch(`${page}${path}/a%2Fb?c=ç`, { method: 'POST', headers, body: 'ğ' });
  expect([await reply.text(), reply.headers.get('clear-site-data')]).toEqual(['ğ', null]);
  expect(listed.requests).toMatchObject([
    { url: '/a%2Fb?c=%C3%A7', headers: { host: listed.host } },
  ]);
  const [opened] = await once(new WebSocket(`${page}${path}/`, { headers }), 'upgrade');
  // Just what a handshake needs: the cookie and the Clear-Site-Data that the target added don't
  // get through.
  expect(Object.keys(opened.headers)).toEqual(['upgrade', 'connection', 'sec-websocket-accept']);
  // The session cookie belongs to the terminal's server and stays there. The first entry is the
  // POST, since a handshake isn't noted among the requests.
  expect(listed.requests[0]?.headers.cookie).toBeUndefined();
  expect(listed.requests[0]?.headers).toHaveProperty('x-forwarded-for');
});

test('whoever has no account yet reaches the methods that create one', async () => {
  const { origin } = await openTarget();
  // Set before the server starts, so that it finds the address whenever it reads it.
  vi.stubEnv('VITE_ACCOUNT_SERVICE', `${origin}/hesap`);
  onTestFinished(() => void vi.unstubAllEnvs());
  const settings = { root: import.meta.dirname, port: 0, relay: [{ origin }] };
  const { server, url } = await serve(settings);
  closeAfterTest(server);
  // pageFetch gets no cookie here, so this page is not signed in.
  bePage(url, pageFetch(new URL(url)));
  const post = (path: string) => postJson(origin + path, 'asked', patient);
  // Let through by its exact path. The same method outside /hesap, or with one more segment behind
  // it, needs a session like anything else.
  expect(await post('/hesap/createPelmor.asmx/insertDB')).toBe('asked');
  await expect(post('/createPelmor.asmx/insertDB')).rejects.toThrow('signedOut');
  await expect(post('/hesap/createPelmor.asmx/insertDB/x')).rejects.toThrow('signedOut');
});

test('the log names a target that never answers, or answers a sign-in with too much', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Only the clock is replaced. Timers stay real, as the connections and expect.poll depend on
  // them, and fifteen seconds pass by setting the date.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => {
    vi.useRealTimers();
    log.mockRestore();
  });
  // Leaves out the first 25 characters of a line, as many as an ISO time and a space take up.
  const logged = () =>
    expect.poll(() => log.mock.calls.flat().map((line) => line.slice(25)), patient);
  const target = createServer((request, response) => {
    // Only the sign-in is answered, with one character more than a million; any other request is
    // left waiting.
    if (request.url === SIGN_IN.path) response.end('x'.repeat(1_000_001));
  });
  await once(target.listen(0, '127.0.0.1'), 'listening');
  closeAfterTest(target);
  const origin = `http://127.0.0.1:${(target.address() as AddressInfo).port}`;
  const { page } = await openPage([{ origin }]);

  const giveUpAfter = async (time: number) => {
    const terminal = new AbortController();
    const asked = postJson(origin, {}, { ...patient, signal: terminal.signal });
    // The request must have reached the target before the clock is moved, or the time wouldn't
    // count as time spent waiting for it.
    await once(target, 'request');
    vi.setSystemTime(Date.now() + time);
    terminal.abort();
    await expect(asked).rejects.toThrow();
  };
  // Whoever leaves a screen takes his request back, which is no failure.
  await giveUpAfter(1000);
  await giveUpAfter(15_000);
  // The whole list: the wait of 15 s is there and the one of 1 s has left no line.
  await logged().toEqual([`${origin}: no whole answer in 15 s`]);

  const record = { veri_tipi: SIGN_IN.veri_tipi, cloudUri: new URL(origin).host };
  const body = JSON.stringify({ [SIGN_IN.record]: record });
  // No cookie: signing in has to work for somebody who has no session yet.
  const init = { method: 'POST', headers: { origin: page }, body };
  expect((await fetch(page + relayPath(origin) + SIGN_IN.path, init)).status).toBe(502);
  await logged().toContain(`${origin}: Too long for a sign-in`);
});

test('no request and no reply ends the server', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  let reply = '';
  // A bare TCP server, because an HTTP server wouldn't send most of the replies below. It reads
  // reply when data arrives, so each round can set another one.
  const target = createTcpServer((socket) => {
    socket.on('error', () => {}).on('data', () => socket.end(reply));
  });
  await once(target.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void target.close());
  const origin = `http://127.0.0.1:${(target.address() as AddressInfo).port}`;
  const { page, cookie } = await openPage([{ origin }]);
  const { port } = new URL(page);

  // Written to the socket by hand, so that the header lines arrive just as they are given.
  // Connection: close makes the server end the connection, without which reading to the end would
  // never finish. Content-Length counts characters, so a body has to be plain ASCII. The first
  // twelve characters of the reply are the protocol and the status, as in HTTP/1.1 200.
  const post = async (path: string, body: string, ...lines: string[]) => {
    const socket = connect(Number(port), 'localhost').on('error', () => {});
    const head = [`POST ${relayPath(origin)}${path} HTTP/1.1`, `Host: localhost:${port}`];
    const own = [`Origin: ${page}`, 'Connection: close', `Content-Length: ${body.length}`];
    socket.write([...head, ...own, ...lines, '', body].join('\r\n'));
    return (await text(socket)).slice(0, 12);
  };
  const send = (...lines: string[]) => post('/', '{}', `Cookie: ${cookie}`, ...lines);
  const record = { veri_tipi: SIGN_IN.veri_tipi, cloudUri: new URL(origin).host };
  const signIn = () => post(SIGN_IN.path, JSON.stringify({ [SIGN_IN.record]: record }));
  const answers = [
    'HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\nmore than that',
    'HTTP/1.1 099 Early',
    'HTTP/1.1 200 a\x01b',
    'HTTP/1.1 101 Switching Protocols\r\nUpgrade: x\r\nConnection: upgrade',
    'HTTP/1.1 999 Late',
    'HTTP/1.1 200 OK\r\nContent-Type: \x01',
    'nonsense',
  ];
  for (const answer of answers) {
    reply = `${answer}\r\n\r\n`;
    // Whatever the target sends, the terminal gets a proper reply: the target's own status if it
    // can be passed on, otherwise 502. That the next round is answered shows that the server is
    // still running.
    expect(await send()).toMatch(/^HTTP\/1\.1 (200|404|502)/);
    expect(await signIn()).toMatch(/^HTTP\/1\.1 (200|404|502)/);
  }
  reply = 'HTTP/1.1 200 OK\r\n\r\n';
  for (const header of ['Trailer: X', 'TE: trailers', 'Expect: x', 'Keep-Alive: 5', 'Upgrade: x']) {
    // The reply to these isn't judged, only that the request after them all is served as usual.
    await send(header);
  }
  expect(await send()).toBe('HTTP/1.1 200');
});

test('a name that is not this server’s is refused', async () => {
  const settings = { root: import.meta.dirname, port: 0, names: ['terminal.firma.example'] };
  const { server, port } = await serve(settings);
  closeAfterTest(server);
  const statusFor = async (host: string) => {
    const asked = request({ port, path: '/', headers: { host } }).end();
    const [response] = await once(asked, 'response');
    // Reads the body away unseen; left unread, it would keep the connection busy.
    response.resume();
    return response.statusCode;
  };
  // 404 means that the name was accepted and only the page is missing. An IP address passes
  // without being listed; any other name gets 421, Misdirected Request.
  expect(await statusFor('terminal.firma.example')).toBe(404);
  expect(await statusFor('192.168.1.5:8080')).toBe(404);
  expect(await statusFor('elsewhere.example')).toBe(421);
});

test.each([
  { pin: 'its own', tls: own, certificate: own.cert, outcome: 'paid' },
  { pin: 'its own expired', tls: expired, certificate: expired.cert, outcome: 'paid' },
  { pin: 'another', tls: own, certificate: other.cert, outcome: 'certificate' },
  { pin: 'no', tls: own, certificate: undefined, outcome: 'certificate' },
])('a self-signed target with $pin certificate pinned', async ({ tls, certificate, outcome }) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { origin, host, requests } = await openTarget(tls);
  await openPage([{ origin, certificate }]);
  // The target echoes 'paid', and a failure gives its own name, so one comparison covers both. A
  // pinned certificate is accepted even when it has run out.
  expect(await postJson(origin, 'paid', patient).catch(({ failure }) => failure)).toBe(outcome);
  // With a wrong certificate nothing is sent at all, not even a request whose reply is then thrown
  // away.
  expect(requests).toHaveLength(outcome === 'paid' ? 1 : 0);
  // Whom it trusts it doesn't accuse when the connection breaks.
  const lost = outcome === 'paid' ? 'unreachable' : outcome;
  await expect(postJson(`${origin}/lost`, '', patient)).rejects.toMatchObject({ failure: lost });

  const link = new AbortController();
  const socket = openSocket(`wss://${host}`, { signal: link.signal, onMessage() {}, onClose() {} });
  // A socket that doesn't open counts as not secure, so a wrong pin has to fail here as well.
  expect(await socket.then(({ secure }) => secure).catch(() => false)).toBe(outcome === 'paid');
  link.abort();
});

/**
 * Both ways get the same page and the same listed target. For the shell the bridge is added on
 * window, and it has to be preferred to the relay, which handheld.calls shows.
 */
async function openWay(way: string) {
  const target = await openTarget();
  await openPage([target]);
  const handheld = createHandheld();
  if (way === 'shell') vi.stubGlobal('window', { terminalBridge: handheld });
  return { ...target, handheld };
}

test.each(['relay', 'shell'])('a request through the %s says how it ended', async (way) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { origin, server, requests, handheld } = await openWay(way);
  expect(await postJson(origin, { ad: 'Çağrı' }, patient)).toEqual({ ad: 'Çağrı' });
  expect(handheld.calls).toEqual(way === 'shell' ? ['http.post'] : []);
  await expect(postJson(`${origin}/broken`, {}, patient)).rejects.toMatchObject({
    failure: 'status',
    text: { en: 'The server reported an error. (HTTP 502)' },
  });

  const cancel = new AbortController();
  const cancelled = postJson(`${origin}/silent`, {}, { ...patient, signal: cancel.signal });
  // Only after the target has the request is it cancelled, so that there is a connection for the
  // cancelling to reach.
  await once(server, 'request');
  cancel.abort();
  await expect(cancelled).rejects.toThrow();
  // The target sees its connection end: giving up at the terminal is passed on along the whole
  // way.
  await expect.poll(() => requests.at(-1)?.socket.destroyed, patient).toBe(true);

  await expect(postJson(`${origin}/silent`, {}, { timeout: 50 })).rejects.toThrow('timeout');
  // With the target gone, the way itself still works, and the failure has to name the target as
  // out of reach.
  server.close().closeAllConnections();
  await expect(postJson(origin, {}, patient)).rejects.toThrow('unreachable');
});

test.each(['relay', 'shell'])('a socket through the %s tells only of a loss', async (way) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { host, server, sockets } = await openWay(way);
  const heard: string[] = [];
  const open = (name: string, { signal } = new AbortController()) =>
    openSocket(`ws://${host}/live?as=${name}`, {
      signal,
      onMessage: (text) => heard.push(text),
      onClose: () => heard.push(`${name} lost`),
    });

  const first = new AbortController();
  await open('first', first);
  first.abort();
  // Closing it on purpose ends the connection at the target too, but must not call onClose: 'first
  // lost' would make both lists below fail.
  await expect.poll(() => sockets.clients.size, patient).toBe(0);

  const second = await open('second');
  expect(second.secure).toBe(false);
  second.send('sipariş');
  // The echo has to be back before the connection is cut, or it could be lost with it.
  await expect.poll(() => heard, patient).toHaveLength(1);
  // Cuts the connection without a closing handshake, which the terminal has to report as a loss.
  for (const client of sockets.clients) client.terminate();
  await expect.poll(() => heard, patient).toEqual(['/live?as=second sipariş', 'second lost']);

  server.close();
  await expect(open('third')).rejects.toThrow('unreachable');
});
