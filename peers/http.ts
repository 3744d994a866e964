import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http';
import type { Server } from 'node:net';
import { text } from 'node:stream/consumers';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { parsePayload } from '../src/base/payload';

/** Bytes below which compressing saves no packet. */
const SMALL = 1024;

export const urlOf = (request: IncomingMessage) => new URL(request.url ?? '/', 'http://localhost');

export function portOf(server: Server): number {
  const address = server.address();
  if (typeof address !== 'object' || !address) throw new Error('Not listening on a port');
  return address.port;
}

/** What a request brings as JSON or as a form; undefined when it can't be read. */
export async function readBody(request: IncomingMessage): Promise<unknown> {
  const body = await text(request);
  return request.headers['content-type']?.startsWith('application/x-www-form-urlencoded') &&
    !/^\s*[[{]/.test(body) // curl labels JSON as a form unless told otherwise
    ? Object.fromEntries(new URLSearchParams(body))
    : parsePayload(body);
}

/** Sends a text, compressed for a client that takes it so. */
export async function send(
  response: ServerResponse,
  status: number,
  type: string,
  body: string,
  headers: OutgoingHttpHeaders = {},
): Promise<void> {
  const plain = Buffer.from(body);
  const compress =
    plain.length >= SMALL && /\bgzip\b/.test(String(response.req.headers['accept-encoding']));
  // The fastest level: rows repeat so much that the others gain little.
  const bytes = compress ? await promisify(gzip)(plain, { level: 1 }) : plain;
  response.writeHead(status, {
    'Content-Type': `${type}; charset=utf-8`,
    'Content-Length': bytes.length,
    Vary: 'Accept-Encoding',
    ...(compress && { 'Content-Encoding': 'gzip' }),
    ...headers,
  });
  response.end(bytes);
}

export const sendJson = (response: ServerResponse, status: number, body: unknown) =>
  send(response, status, 'application/json', JSON.stringify(body));

export type Handler = (request: IncomingMessage, response: ServerResponse) => Promise<void>;

/** A handler whose failure is a reply, and not the end of the process. */
export const catching =
  (handle: Handler): Handler =>
  async (request, response) => {
    try {
      await handle(request, response);
    } catch (error) {
      if (request.socket.destroyed) return;
      console.error(error);
      if (response.headersSent) response.destroy();
      else await sendJson(response, 500, { Message: 'Error' });
    }
  };
