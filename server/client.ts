import type { IncomingMessage } from 'node:http';

const LOOPBACK = /^(?:::1|(?:::ffff:)?127(?:\.\d+){3})$/;

export const isFromThisMachine = ({ socket }: IncomingMessage): boolean =>
  LOOPBACK.test(socket.remoteAddress ?? '');

/** Who has sent a request. A proxy on this machine names him; what others say of themselves counts for nothing. */
export function clientOf(request: IncomingMessage): string {
  const named = String(request.headers['x-forwarded-for'] ?? '')
    .split(',')
    .at(-1)
    ?.trim();
  const address = (isFromThisMachine(request) && named) || request.socket.remoteAddress || '';
  return address.replace(/^::ffff:/, '');
}
