import { readFileSync } from 'node:fs';
import type { RelayTarget } from './relay';
import type { ServerSettings } from './server';

/** `origin`, or `origin=file` with the certificate that it is pinned to. */
function readTarget(entry: string): RelayTarget {
  const [address = '', file] = entry.trim().split(/=(.*)/);
  const url = URL.canParse(address) ? new URL(address) : undefined;
  if (!url || !/^https?:$/.test(url.protocol) || url.href !== `${url.origin}/`) {
    throw new Error(`RELAY: "${address}" is not an origin like http://192.168.1.10:8090.`);
  }
  if (file === undefined) return { origin: url.origin };
  if (url.protocol === 'http:') throw new Error(`RELAY: only https has a certificate: ${entry}`);
  return { origin: url.origin, certificate: readFileSync(file, 'utf8') };
}

/** The settings of the environment. A wrong one throws: the server must not start as something else. */
export function readSettings(env: NodeJS.ProcessEnv): Omit<ServerSettings, 'root'> {
  const { PORT, TLS_CERT, TLS_KEY, RELAY = '' } = env;
  if (!TLS_CERT !== !TLS_KEY) throw new Error('HTTPS needs both TLS_CERT and TLS_KEY.');
  return {
    port: Number(PORT || 8080),
    tls:
      TLS_CERT && TLS_KEY
        ? { cert: readFileSync(TLS_CERT, 'utf8'), key: readFileSync(TLS_KEY, 'utf8') }
        : undefined,
    relay: RELAY.split(',')
      .filter((entry) => entry.trim())
      .map(readTarget),
  };
}
