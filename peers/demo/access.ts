import type { IncomingMessage } from 'node:http';
import { isFromThisMachine } from '../../server/client';

const LOCAL_HOST = /^(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?$/i;
const PROXY_HEADER = /^(?:via|forwarded|x-forwarded-.*|x-real-ip)$/;

/** The demo's page shows passwords and changes the books: it is for who sits at this machine. */
export function isOwnRequest(request: IncomingMessage): boolean {
  const { headers } = request;
  const { host = '', origin } = headers;
  return (
    isFromThisMachine(request) &&
    // A relay on this machine calls from here too, but for somebody else.
    !Object.keys(headers).some((name) => PROXY_HEADER.test(name)) &&
    // A foreign page whose name was pointed at this machine is its own origin; its name tells.
    LOCAL_HOST.test(host) &&
    (origin === undefined || origin === `http://${host}` || origin === `https://${host}`)
  );
}
