import { X509Certificate } from 'node:crypto';
import { isIP } from 'node:net';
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

/** As a browser sends it in the Host header: letters in ASCII, and without a port. */
function readHost(entry: string): string {
  const url = `http://${entry.replace(/^https?:\/\//i, '')}`;
  const { hostname = '', pathname = '' } = URL.canParse(url) ? new URL(url) : {};
  if (/^(?:[\w.-]+|\[.+\])$/.test(hostname) && pathname === '/') return hostname;
  throw new Error(`HOSTS: "${entry}" is not a name like terminal.firma.example.`);
}

function readAddress(text: string): string | undefined {
  if (!text || isIP(text)) return text || undefined;
  throw new Error(`LISTEN: "${text}" is not an address of this machine like 127.0.0.1.`);
}

function readPort(text: string): number {
  const port = Number(text);
  if (Number.isInteger(port) && port >= 0 && port <= 65_535) return port;
  throw new Error(`PORT: "${text}" is not a number from 0 to 65535.`);
}

/** The settings of the environment. A wrong one throws: the server must not start as something else. */
export function readSettings(env: NodeJS.ProcessEnv): Omit<ServerSettings, 'root'> {
  const { PORT, LISTEN = '', RELAY = '', HOSTS = '' } = env;
  return {
    port: readPort(PORT || '8080'),
    address: readAddress(LISTEN),
    tls: readTls(env).tls,
    names: HOSTS.split(/[\s,]+/)
      .filter(Boolean)
      .map(readHost),
    relay: RELAY.split(',')
      .filter((entry) => entry.trim())
      .map(readTarget),
  };
}
