// Who gets through the server's relay, and for how long: the real server before a small back office.
import { once } from 'node:events';
import { createServer, type IncomingMessage, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { RelayTarget } from '../server/relay';
import { serve } from '../server/server';
import { createSessions } from '../server/sessions';
import { isRecord } from '../src/base/payload';
import { postJson } from '../src/platform/network/http';
import {
  RELAY,
  RELAY_FAILURE,
  RELAY_HOST,
  relayPath,
  SIGN_IN,
} from '../src/platform/network/relayProtocol';
import { forgetRoutes, renewSignInWith } from '../src/platform/network/route';
import { printerUrl } from '../src/print/transports/printServer';
import { pageFetch } from './pageFetch';

const { path, record, veri_tipi } = SIGN_IN;
const HOUR = 3_600_000;
const demo = createSessions();

let log: string[];
beforeEach(() => {
  log = [];
  vi.spyOn(console, 'error').mockImplementation((line) => void log.push(line.slice(25)));
  // Date is the only thing faked: it stands still until a test sets it or polls, while timers and
  // sockets run on for the real requests.
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Lets in whoever knows the password of the tenant that he names, as an office of several companies does. */
async function openOffice() {
  // A request is noted before its body is read, so a test can see one whose body is still on its
  // way. Its complete flag tells the two apart.
  const requests: IncomingMessage[] = [];
  const server = createServer(async (request, response) => {
    requests.push(request);
    const sent = await json(request).catch(() => undefined);
    const asked = isRecord(sent) && isRecord(sent[record]) ? sent[record] : {};
    // Status 1 lets the user in. The password has to be "of " plus the cloudUri he names, so
    // other.example goes with "of other.example". Otherwise a test picks the status with fails,
    // and without it the status is 0, a refusal. A body without the record ends up at 0 too.
    const status = asked.parola === `of ${asked.cloudUri}` ? 1 : (asked.fails ?? 0);
    response.end(JSON.stringify({ d: { status, data: [{}] } }));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close().closeAllConnections());
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  return { server, requests, host, origin: `http://${host}` };
}

/**
 * Starts the real server on a free port with a fresh office as its first relay target. The page in
 * front of it begins with the given cookie, and ask, post and signIn all go through this page. It
 * has to be called inside a running test, which closes the servers at its end.
 */
async function openDoor(cookie = '', ...others: RelayTarget[]) {
  const office = await openOffice();
  const { server, url } = await serve(
    { root: import.meta.dirname, port: 0, relay: [office, ...others] },
    { demo: { targets: [], sessions: demo }, handle() {} },
  );
  onTestFinished(() => void server.close().closeAllConnections());
  const ask = pageFetch(new URL(url), cookie);
  const post = async (to: string, body: unknown = {}, headers = {}) => {
    const text = typeof body === 'string' ? body : JSON.stringify(body);
    const init = { method: 'POST', headers, body: text };
    const reply = await ask(relayPath(office.origin) + to, init);
    // A failure of the relay itself comes by name, such as signedOut or tooMany, and else the HTTP
    // status counts. A password that the office refuses therefore still gives 200, since that
    // refusal stands in the body.
    return reply.headers.get(RELAY_FAILURE) ?? reply.status;
  };
  const signIn = (members: object = {}, headers = {}) => {
    const known = { veri_tipi, kullanici_adi: 'rep', cloudUri: office.host };
    return post(path, { [record]: { ...known, parola: `of ${office.host}`, ...members } }, headers);
  };
  return { door: server, office, url, ask, post, signIn };
}

/** What all have heard. The clock runs while it is polled, so that whoever has come late is turned away too. */
async function heardBy<Outcome>(guesses: Promise<Outcome>[]): Promise<Outcome[]> {
  vi.setSystemTime(Date.now() + 16_000);
  let heard: Outcome[] | undefined;
  // Awaiting the guesses directly would leave the clock standing, and answers that wait for a
  // later time would not come. So the result is put aside here and the poll below looks for it.
  void Promise.all(guesses).then((outcomes) => {
    heard = outcomes;
  });
  await expect.poll(() => heard).toBeDefined();
  return heard ?? [];
}

test('until its user has signed in, a page reaches nothing but a sign-in', async () => {
  // Whoever knows the demo's password has not signed in at the company's back office.
  const { office, url, post, signIn } = await openDoor(demo.cookie());
  expect(await post('/')).toBe('signedOut');
  expect(await signIn({ veri_tipi: 1 })).toBe('signedOut');
  expect(await signIn({ Veri_Tipi: -3 })).toBe('signedOut');
  expect(await signIn({ parola: 'x'.repeat(20_000) })).not.toBe(200);
  // This office would let the users of its other companies in.
  const other = { cloudUri: 'other.example', parola: 'of other.example' };
  // The password fits the other cloudUri, so the office would answer with status 1. The relay has
  // to compare the name with the office's own host, and in the next line a text that merely ends
  // in this host isn't enough.
  expect(await signIn(other)).toBe('signedOut');
  expect(await signIn({ ...other, cloudUri: `other.example@${office.host}` })).toBe('signedOut');
  const { origin } = new URL(url);
  const socket = new WebSocket(origin + relayPath(office.origin), { origin });
  expect((await once(socket, 'error'))[0].message).toContain('403');
  expect(office.requests).toEqual([]);

  // The office gets what has been judged: it might take the first of two members, not the last.
  const twice = `{"veri_tipi":-3,"veri_tipi":${veri_tipi},"cloudUri":"${office.host}"}`;
  expect(await post(path, `{"${record}":${twice}}`)).toBe(200);
  // JSON parsing keeps the last of two equal members, so the right veri_tipi is the one judged,
  // and the body goes on without the first. That makes it 15 characters shorter: the name with its
  // quotes, the colon, the value and the comma.
  expect(office.requests.at(-1)?.headers).toMatchObject({
    'content-type': 'application/json; charset=utf-8',
    'content-length': String(`{"${record}":${twice}}`.length - '"veri_tipi":-3,'.length),
  });
  expect(await post('/')).toBe('signedOut');
  expect(await signIn()).toBe(200);
  expect(await post('/')).toBe(200);
  expect(await post(path, { [record]: { veri_tipi: 1 } })).toBe(200);

  office.server.close().closeAllConnections();
  expect(await post('/')).toBe('unreachable');
});

test('the relay closes at a sign-out, after a refusal, an hour of rest and half a day', async () => {
  const { ask, post, signIn } = await openDoor();
  // Asking is a request too, and so it starts the hour of rest anew.
  const isOpen = async () => (await post('/')) === 200;
  const signOut = () => ask(RELAY, { method: 'DELETE' });
  const pass = (time: number) => vi.setSystemTime(Date.now() + time);
  await signIn();
  // An office that has failed judges nobody.
  for (const fails of [99, '', 'x']) await signIn({ parola: '', fails });
  expect(await isOpen()).toBe(true);

  for (const end of [signOut, () => signIn({ parola: '' }), async () => pass(HOUR + 1)]) {
    await signIn();
    expect(await isOpen()).toBe(true);
    await end();
    expect(await isOpen()).toBe(false);
  }

  await signIn();
  let hours = 0;
  // The relay is asked at 0, 1, 2 and so on up to 12 hours and is open each time, then closed at
  // 13. Exactly one hour of rest is still allowed, so it is the age of the sign-in that ends this
  // loop and not the rest.
  while (await isOpen()) {
    pass(HOUR);
    hours += 1;
  }
  expect(hours).toBe(13);
});

test('a terminal that has rested signs in again by itself', async () => {
  const { office, url, ask, signIn } = await openDoor();
  vi.stubGlobal('location', new URL(url));
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} });
  vi.stubGlobal('fetch', ask);
  onTestFinished(() => void vi.unstubAllGlobals());
  forgetRoutes();
  renewSignInWith(signIn);
  await signIn();
  const asked = () => office.requests.map((request) => request.url);
  const send = () => postJson(`${office.origin}/evrak`, {}, { timeout: 20_000 });
  await send();
  vi.setSystemTime(Date.now() + HOUR + 1);
  await Promise.all([send(), send()]);
  // The two sends meet the closed relay together and share one new sign-in, which shows as the
  // second path in this list. Their first attempts are missing from it, because the relay stopped
  // them before the office.
  expect(asked()).toEqual([path, '/evrak', path, '/evrak', '/evrak']);
});

test('guessed passwords are slowed down by user and address, and named in the log', async () => {
  const { door, signIn } = await openDoor();
  let arrived = 0;
  door.on('request', () => arrived++);
  // A client can write the front of this header himself, while the last entry comes from the
  // nearest proxy. The log line below has to name the last one and not 6.6.6.6.
  const from = (client: string) => ({ 'x-forwarded-for': `6.6.6.6, ${client}` });
  // One network of version 6 has addresses without end.
  const guesses = Promise.all(
    Array.from({ length: 40 }, (_, i) => {
      // The office reads all of these as one name.
      const kullanici_adi = ['rep', 'REP', 'Rep ', 'rép'][i % 4];
      // Guess 5, for example, comes as REP from 2001:db8::5. Four spellings and forty addresses
      // must still fill one count, or the guesses would not be slowed down.
      return signIn({ parola: '', kullanici_adi }, from(`2001:db8::${i}`));
    }),
  );
  await expect.poll(() => log.length).toBeGreaterThan(9);
  expect(log[0]).toMatch(/: user "r[eé]p ?" from 2001:db8::\d+ refused$/i);
  await expect.poll(() => arrived).toBe(40);
  // Nobody else waits for it: neither at another address nor behind this one.
  expect(await signIn({}, from('10.0.0.5'))).toBe(200);
  expect(await signIn({ kullanici_adi: 'boss' }, from('2001:db8::1'))).toBe(200);

  // Guesses that still wait are answered after this jump. Fewer than 15 of the 40 may get through,
  // so at least 26 have to end with tooMany.
  vi.setSystemTime(Date.now() + 16_000);
  const heard = (await guesses).filter((outcome) => outcome !== 'tooMany');
  expect(heard.length).toBeLessThan(15);
  expect(log).toContainEqual(expect.stringContaining('turned away'));
});

test('whoever has signed in guesses no other password by other requests either', async () => {
  const second = await openOffice();
  const { door, office, ask, post, signIn } = await openDoor('', second);
  await signIn();
  let arrived = 0;
  door.on('request', () => arrived++);
  // The marketplace's check of the manager's password goes under the user's own name.
  const veri_icerigi = 'x'.repeat(500_000);
  // Each n guesses twice, once in the body and once in the query, which makes 60 requests. From 21
  // on the body is also half a megabyte long.
  const guesses = Array.from({ length: 30 }, (_, n) => [
    post('/kontrol', { parola: `${n}`, kullanici_adi: 'rep', ...(n > 20 && { veri_icerigi }) }),
    post(`/kontrol?parola=${n}`),
  ]).flat();
  // The free ones, and the one whose turn comes with the next tick of the clock. Large ones begin, but never end.
  const whole = () => office.requests.filter(({ complete }) => complete).length;
  await expect.poll(() => [arrived, whole()]).toEqual([60, 1 + 11]);

  // His own goes on, also where the office has a second address and knows nothing of him.
  const own = { parola: `of ${office.host}`, kullanici_adi: 'rep' };
  const init = { method: 'POST', body: JSON.stringify({ [record]: own }) };
  // Twenty repeats of the password he signed in with are more than the guesses that are free, yet
  // all pass, though the second office answers each with status 0.
  const there = Array.from({ length: 20 }, () => ask(`${relayPath(second.origin)}/`, init));
  expect((await Promise.all(there)).every(({ ok }) => ok)).toBe(true);
  const printer = printerUrl('0').replace(/^.*:\d+/, '');
  expect(await post(printer, 'Wifi: Kafe, parola: 12')).toBe(200);

  const heard = (await heardBy(guesses)).filter((outcome) => outcome !== 'tooMany');
  expect(heard.length).toBeLessThan(15);
  expect(log).toContainEqual(expect.stringMatching(/: user "rep" from .* turned away/));
});

test.each([path, '/kontrol'])('who hangs up on %s has guessed too', async (to) => {
  const { door, office, ask, signIn } = await openDoor();
  await signIn();
  let arrived = 0;
  door.on('request', () => arrived++);
  const guess = async (n: number, signal?: AbortSignal) => {
    const asked = { veri_tipi, kullanici_adi: 'boss', cloudUri: office.host, parola: `${n}` };
    const init = { method: 'POST', signal, body: JSON.stringify({ [record]: asked }) };
    return (await ask(relayPath(office.origin) + to, init)).headers.get(RELAY_FAILURE);
  };
  const leaving = new AbortController();
  let asked = 0;
  // The answering listener is taken off and one that just counts takes its place, so ten guesses
  // hang at the office without a reply until the page hangs up.
  const [answer] = office.server.listeners('request') as [RequestListener];
  office.server.off('request', answer).on('request', () => asked++);
  const left = Array.from({ length: 10 }, (_, n) => guess(n, leaving.signal));
  await expect.poll(() => asked).toBe(10);
  leaving.abort();
  await Promise.allSettled(left);

  office.server.on('request', answer);
  const later = Array.from({ length: 20 }, (_, n) => guess(10 + n));
  await expect.poll(() => arrived).toBe(30);
  const heard = (await heardBy(later)).filter((failure) => failure !== 'tooMany');
  // The ten who hung up have used the free guesses, so fewer than 5 of these 20 are let through in
  // the time that passes.
  expect(heard.length).toBeLessThan(5);
});

test('an old password that a phone has stored counts once', async () => {
  const { signIn } = await openDoor();
  // Fifteen is more than the ten free guesses, so counting each of them would hold up the later
  // ones. The 200 says that the relay passed the request on; the refusal stands in the body.
  for (let n = 0; n < 15; n++) expect(await signIn({ parola: 'old' })).toBe(200);
  expect(await signIn()).toBe(200);
});

test('an upload reaches the office as it comes', async () => {
  const { office, ask, signIn } = await openDoor();
  await signIn();
  const { readable, writable } = new TransformStream();
  const writer = writable.getWriter();
  const init = { method: 'POST', body: readable, duplex: 'half' } as const;
  const reply = ask(`${relayPath(office.origin)}/`, init);
  await writer.write(Buffer.alloc(1_000_000, ' '));
  // The writer is still open at this point. That the office has most of the megabyte by now proves
  // that the relay doesn't collect the upload before it passes it on.
  await expect.poll(() => office.requests.at(-1)?.socket.bytesRead).toBeGreaterThan(900_000);
  await writer.close();
  expect((await reply).status).toBe(200);
});

test('two hundred phones behind one address sign in at once, also with a slow office', async () => {
  const { office, signIn } = await openDoor();
  const asked: (() => void)[] = [];
  office.server.removeAllListeners('request');
  office.server.on('request', (_, response) => {
    asked.push(() => response.end(JSON.stringify({ d: { status: 1, data: [{}] } })));
  });
  const phones = Array.from({ length: 200 }, (_, n) => signIn({ kullanici_adi: `rep${n}` }));
  await expect.poll(() => asked.length).toBe(200);
  // One name on many phones: the office's slowness alone turns nobody away.
  const shared = Array.from({ length: 15 }, () => signIn());
  // Ten of the fifteen come through at once, which makes 210, and five wait for their turn.
  await expect.poll(() => asked.length).toBe(210);
  vi.setSystemTime(Date.now() + 20_000);
  for (const answer of asked.splice(0)) answer();
  await expect.poll(() => asked.length).toBe(5);
  for (const answer of asked) answer();
  expect(new Set(await Promise.all([...phones, ...shared]))).toEqual(new Set([200]));
});

test('guesses of his own password don’t hold up who has signed in there before', async () => {
  const { office, url, signIn } = await openDoor();
  expect(await signIn()).toBe(200);
  const { origin } = new URL(url);
  const asked = { veri_tipi, kullanici_adi: 'rep', cloudUri: office.host, parola: '' };
  const guesses = Array.from({ length: 20 }, () =>
    fetch(new URL(relayPath(office.origin) + path, url), {
      method: 'POST',
      headers: { origin },
      body: JSON.stringify({ [record]: asked }),
    }),
  );
  // The free ones, and the one whose turn comes with the next tick of the clock.
  await expect.poll(() => log.length).toBe(11);
  expect(await signIn()).toBe(200);
  vi.setSystemTime(Date.now() + 200_000);
  await Promise.all(guesses);
});

test('the server names no listed host to whoever can’t name it himself', async () => {
  const { office, url, ask } = await openDoor();
  const offerFor = async (host: string) =>
    (await ask(RELAY, { headers: { [RELAY_HOST]: host } })).json();
  expect(await offerFor(office.host)).toMatchObject({ origins: [office.origin], signedIn: false });
  expect(await offerFor('')).toMatchObject({ origins: [] });
  expect(await (await fetch(new URL(RELAY, url))).text()).not.toContain('127.0.0.1');
});

test('a demo that lists itself opens no other listed host', async () => {
  const other = await openOffice();
  const { office, ask, post, signIn } = await openDoor('', other);
  // The listener is put in front, so the cookie of the demo's sessions is set before the office
  // ends its response. The relay then meets a demo cookie in a reply of the office, and the other
  // target has to stay shut.
  office.server.prependListener('request', (_, response) =>
    response.setHeader('Set-Cookie', demo.cookie()),
  );
  expect(await signIn()).toBe(200);
  expect(await post('/')).toBe(200);
  const { headers } = await ask(`${relayPath(other.origin)}/`, { method: 'POST', body: '{}' });
  expect(headers.get(RELAY_FAILURE)).toBe('signedOut');
});

test('behind a proxy that speaks HTTPS, the cookie never travels in the clear', async () => {
  const { office, url } = await openDoor();
  const signIn = async (origin: string) => {
    const asked = { veri_tipi, cloudUri: office.host, parola: `of ${office.host}` };
    const init = { method: 'POST', headers: { origin }, body: JSON.stringify({ [record]: asked }) };
    const reply = await fetch(new URL(relayPath(office.origin) + path, url), init);
    return reply.headers.get('set-cookie');
  };
  const { origin } = new URL(url);
  // Both requests reach the server over plain HTTP. What differs is the Origin header, which tells
  // how the page itself was loaded, and it decides on the Secure attribute.
  expect(await signIn(origin)).not.toContain('Secure');
  expect(await signIn(origin.replace('http:', 'https:'))).toContain('; Secure');
});
