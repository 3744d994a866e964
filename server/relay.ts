import { X509Certificate } from 'node:crypto';
import { Agent as HttpAgent, type IncomingMessage, type ServerResponse } from 'node:http';
import { Agent as HttpsAgent } from 'node:https';
import type { Socket } from 'node:net';
import { TLSSocket } from 'node:tls';
import { createProxyServer } from 'httpxy';
import {
  RELAY,
  RELAY_FAILURE,
  type RelayFailure,
  relayPath,
} from '../src/platform/network/relayProtocol';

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
/** These are about this server, not about the target. */
const OWN_HEADERS = ['origin', 'referer', 'cookie', 'authorization'];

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

function fail(response: ServerResponse, failure: RelayFailure): void {
  if (response.headersSent) response.destroy();
  else response.writeHead(failure === 'refused' ? 403 : 502, { [RELAY_FAILURE]: failure }).end();
}

/** Passes POST requests and sockets of the terminal on to the listed origins, and to no other. */
export function createRelay(targets: readonly RelayTarget[]) {
  const routes = targets.map((target) => ({
    prefix: relayPath(target.origin),
    // Said to be forwarded: a target on this machine must not take the caller for a local one.
    options: {
      target: target.address ?? target.origin,
      agent: agentFor(target),
      changeOrigin: true,
      xfwd: true,
    },
  }));
  const proxy = createProxyServer();
  const connections = new WeakMap<IncomingMessage, Socket>();
  proxy.on('proxyReq', ({ socket }, request) => socket && connections.set(request, socket));
  proxy.on('proxyRes', ({ headers }) => {
    for (const name of Object.keys(headers)) if (!REPLY_HEADERS.has(name)) delete headers[name];
  });

  /** Makes the request the target's and says how to reach that; nothing for one that may not pass. */
  function admit(request: IncomingMessage) {
    const { url = '' } = request;
    const route = routes.find(({ prefix }) => url.startsWith(`${prefix}/`));
    if (!route || !isFromOwnPage(request)) return undefined;
    request.url = url.slice(route.prefix.length);
    for (const name of OWN_HEADERS) delete request.headers[name];
    // A target on this machine must not take the request for one of the machine's own.
    request.headers.via = '1.1 relay';
    return route.options;
  }

  return {
    async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
      if (request.method === 'GET' && request.url === RELAY) {
        response.writeHead(200, {
          'Content-Type': 'application/json',
          'Cache-Control': 'no-store',
        });
        response.end(JSON.stringify(targets.map(({ origin }) => origin)));
        return;
      }
      const options = request.method === 'POST' ? admit(request) : undefined;
      if (!options) return fail(response, 'refused');
      await proxy.web(request, response, options).catch(() => {
        const connection = connections.get(request);
        const distrusted = connection instanceof TLSSocket && connection.authorizationError;
        fail(response, distrusted ? 'certificate' : 'unreachable');
      });
    },

    async upgrade(request: IncomingMessage, socket: Socket, head: Buffer): Promise<void> {
      const options = admit(request);
      if (!options) return refuseSocket(socket, '403 Forbidden');
      // A browser tells its page nothing of why a socket failed.
      await proxy.ws(request, socket, options, head).catch(() => socket.destroy());
    },
  };
}
