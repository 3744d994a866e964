import { X509Certificate } from 'node:crypto';
import {
  type ClientRequest,
  Agent as HttpAgent,
  type IncomingMessage,
  type ServerResponse,
} from 'node:http';
import { Agent as HttpsAgent, type RequestOptions } from 'node:https';
import type { Socket } from 'node:net';
import { type Duplex, Readable } from 'node:stream';
import { type ConnectionOptions, connect as connectTls, TLSSocket } from 'node:tls';
import { createProxyServer } from 'httpxy';
import {
  originsOf,
  PRINTING,
  RELAY,
  RELAY_FAILURE,
  RELAY_HOST,
  type RelayFailure,
  type RelayOffer,
  relayPath,
  SIGN_IN,
  SIGN_UP_PATHS,
} from '../src/platform/network/relayProtocol';
import { createAttempts, readAlike } from './attempts';
import { clientOf } from './client';
import type { Sender } from './cookies';
import { createDevices } from './devices';
import { holdEnd, passwordsIn, sealedPassword } from './passwords';
import { ANYBODY, createSessions, type Sessions } from './sessions';
import { readSignIn, type SignIn, userLetIn } from './signIn';

export interface RelayTarget {
  /** `http://` or `https://`, for its sockets too. */
  origin: string;
  /** Where it listens, if not at its origin: a stand-in takes whichever port is free. */
  address?: string;
  /** PEM. The target must show this very certificate, whoever signed it and whatever name it bears. */
  certificate?: string;
}

/** A reply arrives under the terminal's origin, where a header could set cookies or erase the database. */
const REPLY_HEADERS = /^content-(?:type|length|encoding)$/;
/** The same for a reply that opens a socket. */
const SOCKET_HEADERS = /^(?:connection|upgrade|sec-websocket-.*)$/;
/** All that a target is told of a request. Others are about this server, or break its client. */
const REQUEST_HEADERS =
  /^(?:host|content-type|content-length|accept|accept-encoding|accept-language|user-agent|connection|upgrade|sec-websocket-.*)$/;
/** Bytes. Anybody may begin a sign-in, and leave it unfinished. */
const SIGN_IN_LIMIT = 16_000;
const SIGN_IN_REPLY_LIMIT = 1_000_000;
/** Milliseconds. No terminal gives up sooner for want of an answer; who leaves a screen does. */
const PATIENCE = 2500;
const SOCKET_PATIENCE = 30_000;

class TooMany extends Error {
  constructor(user: string, client: string) {
    super(`${userAt(user, client)} turned away after too many passwords`);
  }
}

class NotPinned extends Error {
  override message = 'Not the pinned certificate';
}

/** Hands on only what has shown one certificate: it counts by itself, also when it has expired. */
class PinnedAgent extends HttpsAgent {
  readonly #pinned: string;
  constructor(certificate: string) {
    super();
    this.#pinned = new X509Certificate(certificate).fingerprint256;
  }
  override createConnection(
    options: RequestOptions,
    callback?: (error: Error | null, stream: Duplex) => void,
  ): undefined {
    const socket = connectTls({ ...(options as ConnectionOptions), rejectUnauthorized: false });
    const end = (error: Error | null): void => {
      socket.off('error', end).setTimeout(0);
      callback?.(error, socket);
    };
    // Whoever has asked can't end what he hasn't been handed.
    socket.setTimeout(SOCKET_PATIENCE, () => socket.destroy(new Error('No handshake')));
    socket.once('error', end).once('secureConnect', () => {
      if (socket.getPeerCertificate().fingerprint256 === this.#pinned) return end(null);
      socket.destroy();
      end(new NotPinned());
    });
  }
}

/** No connection is kept: a POST can't be repeated when the target has just closed an idle one. */
function agentFor({ origin, certificate }: RelayTarget): HttpAgent {
  if (origin.startsWith('http:')) return new HttpAgent();
  return certificate ? new PinnedAgent(certificate) : new HttpsAgent();
}

const isFromOwnPage = ({ headers: { origin = '', host } }: IncomingMessage): boolean =>
  URL.canParse(origin) && new URL(origin).host === host;

export const isForRelay = ({ url = '' }: IncomingMessage): boolean =>
  url === RELAY || url.startsWith(`${RELAY}/`);

export function refuseSocket(socket: Socket, status: string): void {
  socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`, () => socket.destroy());
}

const STATUS: Readonly<Record<RelayFailure, number>> = {
  refused: 403,
  signedOut: 403,
  tooMany: 429,
  unreachable: 502,
  certificate: 502,
};

const userAt = (user: string, client: string): string =>
  `user ${JSON.stringify(user.slice(0, 40))} from ${client}`;

const reasonOf = (error: Error): string =>
  'code' in error ? String(error.code) : error.message.replace(/\s+/g, ' ');

function fail(response: ServerResponse, failure: RelayFailure): void {
  if (response.headersSent) response.destroy();
  else response.writeHead(STATUS[failure], { [RELAY_FAILURE]: failure }).end();
}

/** An office may give a user's name back in other letters than he has typed. */
const accountOf = (origin: string, user: string): string => `${origin} ${readAlike(user)}`;

async function readAll(stream: Readable, limit: number): Promise<Buffer> {
  const parts: Buffer[] = [];
  let length = 0;
  for await (const part of stream) {
    length += part.length;
    if (length > limit) throw new Error('Too long for a sign-in');
    parts.push(part);
  }
  return Buffer.concat(parts);
}

function keepHeaders({ headers }: IncomingMessage, allowed: RegExp): void {
  for (const name of Object.keys(headers)) if (!allowed.test(name)) delete headers[name];
}

/** Address and path of each method that creates an account: nobody can sign in before. */
function signUpAddresses(): Set<string> {
  const service = import.meta.env.VITE_ACCOUNT_SERVICE;
  const urls = service ? SIGN_UP_PATHS.map((path) => new URL(service + path)) : [];
  return new Set(urls.map(({ host, pathname }) => host + pathname));
}

/** The systems that a demo plays, and whom it has let in. */
export interface Demo {
  targets: readonly RelayTarget[];
  sessions: Sessions;
}

export interface RelayOptions {
  targets: readonly RelayTarget[];
  /** Its password is no secret: whom it has let in reaches its own targets alone. */
  demo?: Demo;
  /** Told in a line of each request that failed. */
  log(line: string): void;
}

/**
 * Passes POST requests and sockets of the terminal on to the listed origins, and to no other. Until a
 * terminal has signed in at a back office, that is all it may do.
 */
export function createRelay({ targets, demo, log }: RelayOptions) {
  const own: Demo = { targets, sessions: createSessions() };
  const all = [own, ...(demo ? [demo] : [])].flatMap(({ targets, sessions }) =>
    targets.map((target) => ({ target, sessions })),
  );
  const signUps = signUpAddresses();
  const takeTurn = createAttempts();
  // Somebody else's sign-ins in his name must not hold up who has signed in.
  const takeTurnInside = createAttempts();
  const devices = createDevices();
  const closeFor = (sender: Sender): void => {
    for (const { sessions } of [own, ...(demo ? [demo] : [])]) sessions.close(sender);
  };
  const routes = all.map(({ target, sessions }) => ({
    prefix: relayPath(target.origin),
    sessions,
    // Said to be forwarded: a target on this machine must not take the caller for a local one.
    options: {
      origin: target.origin,
      target: target.address ?? target.origin,
      agent: agentFor(target),
      changeOrigin: true,
      xfwd: true,
      upgradeTimeout: SOCKET_PATIENCE,
    },
  }));
  const proxy = createProxyServer();
  const sent = new WeakMap<IncomingMessage, ClientRequest>();
  proxy.on('proxyReq', (outgoing, request) => {
    sent.set(request, outgoing);
    // No answer to a POST; unheard, it would leave the terminal waiting.
    outgoing.once('upgrade', (_reply, socket) => {
      socket.destroy();
      outgoing.emit('error', new Error('Unexpected upgrade'));
    });
  });
  proxy.on('proxyReqWs', (outgoing) => {
    outgoing.once('upgrade', (reply) => keepHeaders(reply, SOCKET_HEADERS));
    outgoing.once('response', ({ statusCode }) => {
      outgoing.emit('error', new Error(`HTTP ${statusCode} in place of a socket`));
    });
  });
  const awaited = new WeakMap<IncomingMessage, (reply: IncomingMessage, isDemo: boolean) => void>();
  proxy.on('proxyRes', (reply, request) => {
    const { statusCode = 0 } = reply;
    // Some address of this very server may be listed: the demo is known by the cookie it gives.
    const cookie = String(reply.headers['set-cookie'] ?? '');
    const isDemo = demo?.sessions.ownerOf({ headers: { cookie } }) !== undefined;
    keepHeaders(reply, REPLY_HEADERS);
    // Passed on, either would be an error of this server: a target may answer anything.
    delete reply.statusMessage;
    if (statusCode < 200 || statusCode > 599) reply.statusCode = 502;
    awaited.get(request)?.(reply, isDemo);
  });

  /** Makes the request the target's and says how to reach that; nothing for one that may not pass. */
  function admit(request: IncomingMessage) {
    const { url = '', headers } = request;
    const route = routes.find(({ prefix }) => url.startsWith(`${prefix}/`));
    if (!route || !isFromOwnPage(request)) return undefined;
    const owner = own.sessions.ownerOf(request) ?? route.sessions.ownerOf(request);
    const isSignUp = signUps.has(url.replace(/^\/relay\/https?\/|\?.*$/g, ''));
    const { origin, cookie } = headers;
    const client = clientOf(request);
    request.url = url.slice(route.prefix.length);
    for (const name of Object.keys(headers)) if (!REQUEST_HEADERS.test(name)) delete headers[name];
    // A target on this machine must not take the request for one of the machine's own.
    headers.via = '1.1 relay';
    return {
      route,
      ...route,
      owner,
      isSignUp,
      page: origin,
      client,
      sender: { headers: { cookie } },
    };
  }

  type Admitted = NonNullable<ReturnType<typeof admit>>;

  function failureOf(error: Error, request: IncomingMessage, agent: HttpAgent): RelayFailure {
    if (error instanceof TooMany) return 'tooMany';
    const connection = sent.get(request)?.socket;
    const isDistrusted =
      agent instanceof PinnedAgent
        ? error instanceof NotPinned
        : connection instanceof TLSSocket && connection.authorizationError;
    return isDistrusted ? 'certificate' : 'unreachable';
  }

  async function pass(
    request: IncomingMessage,
    response: ServerResponse,
    options: Admitted['options'] & { selfHandleResponse?: boolean },
    body: Iterable<Buffer> | AsyncIterable<Buffer>,
  ): Promise<void> {
    const start = Date.now();
    // In another character set the same bytes could ask for something else.
    request.headers['content-type'] = 'application/json; charset=utf-8';
    const buffer = Readable.from(body).on('error', (error) => sent.get(request)?.destroy(error));
    const error = await proxy
      .web(request, response, { ...options, buffer })
      .catch((error: Error) => error);
    if (error && !response.destroyed) {
      // Whoever is still sending hears the answer only behind that.
      buffer.resume();
      log(`${options.origin}: ${reasonOf(error)}`);
      return fail(response, failureOf(error, request, options.agent));
    }
    const time = Date.now() - start;
    if (!response.writableFinished && time > PATIENCE) {
      log(`${options.origin}: no whole answer in ${Math.round(time / 1000)} s`);
    }
  }

  /** What an earlier sign-in has opened ends with the answer, whatever that is. */
  async function signIn(
    request: IncomingMessage,
    response: ServerResponse,
    { route, options, page, client, sender }: Admitted,
    { user, password, body }: SignIn,
  ): Promise<void> {
    const account = accountOf(options.origin, user);
    const device = devices.nameOf(sender, account);
    const ask = async (): Promise<boolean> => {
      // Who has given up meanwhile would never be answered.
      if (response.destroyed) return true;
      request.headers['content-length'] = String(body.length);
      delete request.headers['accept-encoding'];
      let letIn: ReturnType<typeof userLetIn>;
      awaited.set(request, async (reply, isDemo) => {
        const answer = await readAll(reply, SIGN_IN_REPLY_LIMIT).catch((error: Error) => {
          log(`${options.origin}: ${reasonOf(error)}`);
        });
        // A broken reply may have been answered as a failure by now.
        if (!answer || response.headersSent) return fail(response, 'unreachable');
        letIn = userLetIn(answer);
        if (letIn !== undefined) closeFor(sender);
        // An address of this very server is one of the demo's targets.
        if (letIn && isDemo && demo) route.sessions = demo.sessions;
        if (letIn) {
          // A terminal goes on with the password that the office has given back.
          const passwords = [password, sealedPassword(letIn.parola)];
          route.sessions.open(response, page, { user, passwords });
          if (!device) response.appendHeader('Set-Cookie', devices.cookie(account, page));
        }
        const type = reply.headers['content-type'];
        response
          .writeHead(reply.statusCode ?? 502, type ? { 'Content-Type': type } : {})
          .end(answer);
      });
      await pass(request, response, { ...options, selfHandleResponse: true }, [body]);
      if (letIn === false) log(`${options.origin}: ${userAt(user, client)} refused`);
      // Who hangs up may have guessed; an office that has failed judges nobody.
      return letIn === undefined ? response.writableEnded : !!letIn;
    };
    if (await takeTurn(device ?? client, user, ask, password)) return;
    log(`${options.origin}: ${reasonOf(new TooMany(user, client))}`);
    fail(response, 'tooMany');
  }

  /**
   * Any method of an office may tell whether a password is right. One that isn't the user's own counts, whatever the
   * answer: who hangs up has guessed too.
   */
  function passOn(
    request: IncomingMessage,
    response: ServerResponse,
    { owner: { user, passwords } = ANYBODY, options, client }: Admitted,
    body: Iterable<Buffer> | AsyncIterable<Buffer>,
  ): Promise<void> {
    const { url = '' } = request;
    if (PRINTING.test(url)) return pass(request, response, options, body);
    const mayEnd = async (json: string): Promise<void> => {
      // An office may read a query too.
      for (const password of passwordsIn(url.includes('?') ? url : json)) {
        if (passwords.includes(password)) continue;
        const isHeard = await takeTurnInside(client, user, async () => false, password);
        if (!isHeard) throw new TooMany(user, client);
      }
    };
    return pass(request, response, options, holdEnd(body, mayEnd));
  }

  function offer(request: IncomingMessage, response: ServerResponse): void {
    const host = request.headers[RELAY_HOST];
    // Terminals of an older version ask for all, and go on with those that they know.
    if (typeof host !== 'string') return void response.writeHead(400).end('For which host?');
    const origins = originsOf(
      host,
      all.map(({ target }) => target.origin),
    );
    const signedIn = all.some(({ sessions }) => sessions.ownerOf(request));
    response
      .writeHead(200, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' })
      .end(JSON.stringify({ origins, signedIn, demo: !!demo } satisfies RelayOffer));
  }

  return {
    async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
      if (request.url === RELAY) {
        if (request.method === 'GET') return offer(request, response);
        if (request.method !== 'DELETE' || !isFromOwnPage(request))
          return fail(response, 'refused');
        closeFor(request);
        return void response.writeHead(204).end();
      }
      const admitted = request.method === 'POST' ? admit(request) : undefined;
      if (!admitted) return fail(response, 'refused');
      const { options, owner, isSignUp } = admitted;
      const isOpen = owner || isSignUp;
      // Data come by the same method as a sign-in: only the body tells them apart.
      if (request.url !== SIGN_IN.path) {
        return isOpen ? passOn(request, response, admitted, request) : fail(response, 'signedOut');
      }
      const body = await readAll(request, SIGN_IN_LIMIT).catch(() => undefined);
      const asked = body && readSignIn(body, options.origin);
      if (asked) return signIn(request, response, admitted, asked);
      if (!isOpen) return fail(response, 'signedOut');
      if (!body) return void response.writeHead(413).end();
      return passOn(request, response, admitted, [body]);
    },

    async upgrade(request: IncomingMessage, socket: Socket, head: Buffer): Promise<void> {
      const admitted = admit(request);
      if (!admitted?.owner) return refuseSocket(socket, '403 Forbidden');
      const { options } = admitted;
      // A browser tells its page nothing of why a socket failed.
      await proxy.ws(request, socket, options, head).catch((error: Error) => {
        log(`${options.origin}: ${reasonOf(error)}`);
        socket.destroy();
      });
    },
  };
}
