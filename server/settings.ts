import { X509Certificate } from 'node:crypto';
import { readNamed, readTls } from './certificate';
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
  const certificate = readNamed('RELAY', file, (text) => {
    new X509Certificate(text);
    return text;
  });
  return { origin: url.origin, certificate };
}

/** The settings of the environment. A wrong one throws: the server must not start as something else. */
export function readSettings(env: NodeJS.ProcessEnv): Omit<ServerSettings, 'root'> {
  const { PORT, RELAY = '', HOSTS = '' } = env;
  return {
    port: Number(PORT || 8080),
    tls: readTls(env).tls,
    names: HOSTS.toLowerCase()
      .split(/[\s,]+/)
      .filter(Boolean),
    relay: RELAY.split(',')
      .filter((entry) => entry.trim())
      .map(readTarget),
  };
}
