import { X509Certificate } from 'node:crypto';
import { Agent as HttpAgent, type IncomingMessage, type ServerResponse } from 'node:http';
import { Agent as HttpsAgent } from 'node:https';
import type { Socket } from 'node:net';
import { Readable } from 'node:stream';
import { TLSSocket } from 'node:tls';
import { createProxyServer } from 'httpxy';
import { isRecord, parsePayload } from '../src/base/payload';
import {
  RELAY,
  RELAY_FAILURE,
  type RelayFailure,
  type RelayOffer,
  relayPath,
  SIGN_IN,
} from '../src/platform/network/relayProtocol';
import type { Sessions } from './sessions';

export interface RelayTarget {
  /** `http://` or `https://`, for its sockets too. */
  origin: string;
  /** Where it listens, if not at its origin: a stand-in takes whichever port is free. */
  address?: string;
  /** PEM. The target must show this very certificate, whoever signed it and whatever name it bears. */
  certificate?: string;
}

/** A reply arrives under the terminal's origin, where a header could set cookies or erase the database. */
const REPLY_HEADERS = new Set(['content-type', 'content-length', 'content-encoding']);
/** All that a target is told of a request. Others are about this server, or break its client. */
const REQUEST_HEADERS =
  /^(?:host|content-type|content-length|accept|accept-encoding|accept-language|user-agent|connection|upgrade|sec-websocket-.*)$/;
/** Bytes of a sign-in and of its reply. */
const SIGN_IN_LIMIT = 1_000_000;

/** No connection is kept: a POST can't be repeated when the target has just closed an idle one. */
function agentFor({ origin, certificate }: RelayTarget): HttpAgent {
  if (origin.startsWith('http:')) return new HttpAgent();
  if (!certificate) return new HttpsAgent();
  const pinned = new X509Certificate(certificate).fingerprint256;
  return new HttpsAgent({
    ca: certificate,
    allowPartialTrustChain: true,
    checkServerIdentity: (_host, { fingerprint256 }) =>
      fingerprint256 === pinned ? undefined : new Error('Not the pinned certificate'),
  });
}

const isFromOwnPage = ({ headers: { origin = '', host } }: IncomingMessage): boolean =>
  URL.canParse(origin) && new URL(origin).host === host;

export const isForRelay = ({ url = '' }: IncomingMessage): boolean =>
  url === RELAY || url.startsWith(`${RELAY}/`);

export function refuseSocket(socket: Socket, status: string): void {
  socket.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`, () => socket.destroy());
}

const REFUSALS: ReadonlySet<RelayFailure> = new Set(['refused', 'signedOut']);

const reasonOf = (error: Error): string =>
  'code' in error ? String(error.code) : error.message.replace(/\s+/g, ' ');

function fail(response: ServerResponse, failure: RelayFailure): void {
  if (response.headersSent) response.destroy();
  else response.writeHead(REFUSALS.has(failure) ? 403 : 502, { [RELAY_FAILURE]: failure }).end();
}

/** Undefined: it is longer than a sign-in can be. */
async function readAll(stream: Readable): Promise<Buffer | undefined> {
  const parts: Buffer[] = [];
  let length = 0;
  for await (const part of stream) {
    length += part.length;
    if (length > SIGN_IN_LIMIT) return undefined;
    parts.push(part);
  }
  return Buffer.concat(parts);
}

function asksToSignIn(body: Buffer): boolean {
  const sent = parsePayload(body.toString());
  const asked = isRecord(sent) && sent[SIGN_IN.record];
  return isRecord(asked) && asked.veri_tipi === SIGN_IN.veri_tipi;
}

/** The back office names the user whom it has let in. */
function hasSignedIn(body: Buffer): boolean {
  const reply = parsePayload(body.toString());
  const payload = isRecord(reply) ? parsePayload(reply.d) : undefined;
  if (!isRecord(payload) || Number(payload.status) !== 1) return false;
  return Array.isArray(payload.data) && isRecord(payload.data[0]);
}

export interface RelayOptions {
  targets: readonly RelayTarget[];
  sessions: Sessions;
  /** The server speaks HTTPS. */
  secure: boolean;
  demo: boolean;
  /** Told in a line of each request that failed. */
  log(line: string): void;
}

/**
 * Passes POST requests and sockets of the terminal on to the listed origins, and to no other. Until a
 * terminal has signed in at a back office, that is all it may do.
 */
export function createRelay({ targets, sessions, secure, demo, log }: RelayOptions) {
  const routes = targets.map((target) => ({
    prefix: relayPath(target.origin),
    // Said to be forwarded: a target on this machine must not take the caller for a local one.
    options: {
      origin: target.origin,
      target: target.address ?? target.origin,
      agent: agentFor(target),
      changeOrigin: true,
      xfwd: true,
    },
  }));
  const proxy = createProxyServer();
  const connections = new WeakMap<IncomingMessage, Socket>();
  proxy.on('proxyReq', (outgoing, request) => {
    if (outgoing.socket) connections.set(request, outgoing.socket);
    // No answer to a POST; unheard, it would leave the terminal waiting.
    outgoing.once('upgrade', (_reply, socket) => {
      socket.destroy();
      outgoing.emit('error', new Error('Unexpected upgrade'));
    });
  });
  const awaited = new WeakMap<IncomingMessage, (reply: IncomingMessage) => void>();
  proxy.on('proxyRes', (reply, request) => {
    const { headers, statusCode = 0 } = reply;
    for (const name of Object.keys(headers)) if (!REPLY_HEADERS.has(name)) delete headers[name];
    // Passed on, either would be an error of this server: a target may answer anything.
    delete reply.statusMessage;
    if (statusCode < 200 || statusCode > 599) reply.statusCode = 502;
    awaited.get(request)?.(reply);
  });

  /** Makes the request the target's and says how to reach that; nothing for one that may not pass. */
  function admit(request: IncomingMessage) {
    const { url = '' } = request;
    const route = routes.find(({ prefix }) => url.startsWith(`${prefix}/`));
    if (!route || !isFromOwnPage(request)) return undefined;
    request.url = url.slice(route.prefix.length);
    for (const name of Object.keys(request.headers)) {
      if (!REQUEST_HEADERS.test(name)) delete request.headers[name];
    }
    // A target on this machine must not take the request for one of the machine's own.
    request.headers.via = '1.1 relay';
    return route.options;
  }

  type Route = NonNullable<ReturnType<typeof admit>>;

  async function pass(
    request: IncomingMessage,
    response: ServerResponse,
    options: Route & { buffer?: Readable; selfHandleResponse?: boolean },
  ): Promise<void> {
    await proxy.web(request, response, options).catch((error: Error) => {
      // The terminal gave up, which is no failure.
      if (response.destroyed) return;
      const connection = connections.get(request);
      const distrusted = connection instanceof TLSSocket && connection.authorizationError;
      log(`${options.origin}: ${distrusted || reasonOf(error)}`);
      fail(response, distrusted ? 'certificate' : 'unreachable');
    });
  }

  /** Passes a sign-in on, and opens the relay for whom the back office has let in. */
  async function signIn(
    request: IncomingMessage,
    response: ServerResponse,
    options: Route,
  ): Promise<void> {
    const body = await readAll(request);
    if (!body || !asksToSignIn(body)) return fail(response, 'signedOut');
    delete request.headers['accept-encoding'];
    request.headers['content-length'] = String(body.length);
    awaited.set(request, async (reply) => {
      const answer = await readAll(reply).catch(() => undefined);
      // A broken reply may have been answered as a failure by now.
      if (!answer || response.headersSent) return fail(response, 'unreachable');
      if (hasSignedIn(answer)) sessions.open(response, secure);
      const type = reply.headers['content-type'];
      response.writeHead(reply.statusCode ?? 502, type ? { 'Content-Type': type } : {}).end(answer);
    });
    await pass(request, response, {
      ...options,
      buffer: Readable.from([body]),
      selfHandleResponse: true,
    });
  }

  return {
    async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
      const signedIn = sessions.has(request);
      if (request.method === 'GET' && request.url === RELAY) {
        response.writeHead(200, {
          'Content-Type': 'application/json',
          'Cache-Control': 'no-store',
        });
        const origins = targets.map(({ origin }) => origin);
        response.end(JSON.stringify({ origins, signedIn, demo } satisfies RelayOffer));
        return;
      }
      const options = request.method === 'POST' ? admit(request) : undefined;
      if (!options) return fail(response, 'refused');
      if (signedIn) return pass(request, response, options);
      if (request.url === SIGN_IN.path) return signIn(request, response, options);
      return fail(response, 'signedOut');
    },

    async upgrade(request: IncomingMessage, socket: Socket, head: Buffer): Promise<void> {
      const signedIn = sessions.has(request);
      const options = admit(request);
      if (!options || !signedIn) return refuseSocket(socket, '403 Forbidden');
      // A browser tells its page nothing of why a socket failed.
      await proxy.ws(request, socket, options, head).catch((error: Error) => {
        log(`${options.origin}: ${reasonOf(error)}`);
        socket.destroy();
      });
    },
  };
}
