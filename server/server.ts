import { once } from 'node:events';
import {
  createServer as createHttpServer,
  type IncomingMessage,
  type Server,
  type ServerResponse,
} from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import type { Socket } from 'node:net';
import type { Tls } from './certificate';
import { createFailureLog } from './failureLog';
import { createFiles } from './files';
import { knowsNames } from './names';
import { createRelay, type Demo, isForRelay, type RelayTarget, refuseSocket } from './relay';

export interface ServerSettings {
  /** Folder of the built terminal. */
  root: string;
  /** 0: any free one. */
  port: number;
  /** The one of this machine's addresses that it listens on; else all. */
  address?: string;
  /** PEM; with them the server speaks HTTPS. */
  tls?: Tls;
  relay?: readonly RelayTarget[];
  /** Names under which terminals reach this server, besides its own. */
  names?: readonly string[];
}

/** Takes what is neither a file of the terminal nor meant for the relay. */
export interface Fallback {
  demo?: Demo;
  handle(request: IncomingMessage, response: ServerResponse): unknown;
  upgrade?(request: IncomingMessage, socket: Socket, head: Buffer): void;
}

export interface Listening {
  server: Server;
  port: number;
  /** Where this machine opens the terminal. */
  url: string;
}

const NOT_FOUND: Fallback = { handle: (_request, response) => response.writeHead(404).end() };

/** Serves the built terminal and its relay; resolves once it listens. */
export async function serve(
  { root, port, address, tls, relay: targets = [], names = [] }: ServerSettings,
  fallback = NOT_FOUND,
): Promise<Listening> {
  const file = createFiles(root);
  const relay = createRelay({ targets, demo: fallback.demo, log: createFailureLog() });
  const isKnown = knowsNames(names);

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<unknown> {
    if (!tls && !isKnown(request)) {
      return response.writeHead(421).end('This server has another name. List this one in HOSTS.');
    }
    if (isForRelay(request)) return relay.handle(request, response);
    const path = decodeURIComponent((request.url ?? '/').replace(/[?#].*$/s, ''));
    const isPage = request.method === 'GET' || request.method === 'HEAD';
    const accepted = String(request.headers['accept-encoding'] ?? '');
    const found = isPage ? await file(path, accepted) : undefined;
    if (!found) return fallback.handle(request, response);
    const headers = { ...found.headers, 'Content-Length': found.body.length };
    response.setHeaders(new Map(Object.entries(headers)));
    return response.end(request.method === 'HEAD' ? undefined : found.body);
  }

  const server: Server = tls ? createHttpsServer(tls) : createHttpServer();
  server.on('request', (request, response) => {
    answer(request, response).catch(() => {
      if (!response.headersSent) response.writeHead(400);
      response.end();
    });
  });
  server.on('upgrade', (request: IncomingMessage, socket: Socket, head: Buffer) => {
    // From here on nobody else hears the socket's errors, and an unheard one ends the process.
    socket.on('error', () => socket.destroy());
    if (!tls && !isKnown(request)) refuseSocket(socket, '421 Misdirected Request');
    else if (isForRelay(request)) void relay.upgrade(request, socket, head);
    else if (fallback.upgrade) fallback.upgrade(request, socket, head);
    else refuseSocket(socket, '404 Not Found');
  });

  await once(server.listen(port, address), 'listening');
  const bound = server.address();
  const used = typeof bound === 'object' && bound ? bound.port : port;
  const host = address?.includes(':') ? `[${address}]` : (address ?? 'localhost');
  return { server, port: used, url: `${tls ? 'https' : 'http'}://${host}:${used}/` };
}
