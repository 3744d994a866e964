import type { IncomingMessage } from 'node:http';

const LOOPBACK = /^(?:::1|(?:::ffff:)?127(?:\.\d+){3})$/;
const LOCAL_HOST = /^(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?$/i;
const PROXY_HEADER = /^(?:via|forwarded|x-forwarded-.*|x-real-ip)$/;

/** The demo's page shows passwords and changes the books: it is for who sits at this machine. */
export function isOwnRequest({ socket, headers }: IncomingMessage): boolean {
  const { host = '', origin } = headers;
  return (
    LOOPBACK.test(socket.remoteAddress ?? '') &&
    // A relay on this machine calls from here too, but for somebody else.
    !Object.keys(headers).some((name) => PROXY_HEADER.test(name)) &&
    // A foreign page whose name was pointed at this machine is its own origin; its name tells.
    LOCAL_HOST.test(host) &&
    (origin === undefined || origin === `http://${host}` || origin === `https://${host}`)
  );
}
