/*
 * Checks how the environment becomes settings, and that a running server takes up a renewed
 * certificate. Two self-signed pairs are made once: `first` lies on disk as cert.pem and key.pem,
 * while `second` supplies a key that doesn't match and, later, the renewal. The last test
 * overwrites both files, so it has to stay behind those that expect `first` in them.
 */
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connect } from 'node:tls';
import { afterAll, expect, onTestFinished, test } from 'vitest';
import { selfSigned } from '../peers/certificate';
import { followCertificate } from './certificate';
import { serve } from './server';
import { readSettings } from './settings';

const folder = mkdtempSync(join(tmpdir(), 'certificates-'));
afterAll(() => rmSync(folder, { recursive: true }));
const [first, second] = await Promise.all([selfSigned('first'), selfSigned('second')]);
const file = (name: string, text: string) => {
  writeFileSync(join(folder, name), text);
  return join(folder, name);
};
const TLS_CERT = file('cert.pem', first.cert);
const TLS_KEY = file('key.pem', first.key);

test('relays to nothing unless origins are listed', () => {
  expect(readSettings({}).relay).toEqual([]);
  // Port 80 is the default of http and drops out of the origin, while 4567 stays; the pinned
  // certificate is the file's text, not its path.
  const RELAY = `http://ERP:80/, https://10.0.0.5:4567=${TLS_CERT}`;
  expect(readSettings({ RELAY }).relay).toEqual([
    { origin: 'http://erp' },
    { origin: 'https://10.0.0.5:4567', certificate: first.cert },
  ]);
});

test('the names of the server are compared as browsers send them', () => {
  const HOSTS = 'Terminal.Firma.example:8443, https://şube.example/ [::1]';
  expect(readSettings({ HOSTS }).names).toEqual([
    'terminal.firma.example',
    'xn--ube-rza.example',
    '[::1]',
  ]);
});

test.each([
  [{ PORT: 'abc' }, 'PORT: "abc"'],
  [{ PORT: '65536' }, 'PORT: "65536"'],
  [{ LISTEN: 'eth0' }, 'LISTEN: "eth0"'],
  [{ HOSTS: 'a/b' }, 'HOSTS: "a/b"'],
  [{ HOSTS: '*.firma.example' }, 'HOSTS: "*.firma.example"'],
  [{ TLS_CERT: 'cert.pem' }, 'both'],
  [{ TLS_CERT: 'missing.pem', TLS_KEY }, 'TLS_CERT: "missing.pem"'],
  [{ TLS_CERT, TLS_KEY: TLS_CERT }, 'TLS_KEY: '],
  [{ TLS_CERT, TLS_KEY: file('other.pem', second.key) }, 'the key of another certificate'],
  [{ RELAY: 'erp:8090' }, 'not an origin'],
  [{ RELAY: 'http://erp/api' }, 'not an origin'],
  [{ RELAY: 'http://erp=erp.pem' }, 'only https'],
  [{ RELAY: 'https://erp=' }, 'RELAY: ""'],
])('does not start with %o', (env, reason) => {
  expect(() => readSettings(env)).toThrow(reason);
});

test('a renewed certificate is used without a restart, a broken one is not', async () => {
  const env = { TLS_CERT, TLS_KEY };
  // `port` comes last to override the 8080 that `readSettings` falls back to.
  const { server, port } = await serve({ root: folder, ...readSettings(env), port: 0 });
  onTestFinished(() => void server.close());
  const said: string[] = [];
  followCertificate(server, env, { interval: 20, log: (line) => said.push(line) });
  // Connects anew each time, because an open connection keeps the certificate of its handshake.
  const nameShown = async () => {
    const socket = connect({ port, rejectUnauthorized: false });
    await once(socket, 'secureConnect');
    const { subject } = socket.getPeerCertificate();
    socket.destroy();
    return subject.CN;
  };

  // Halfway through a renewal the new certificate meets the old key; `first` must survive until
  // the key follows.
  writeFileSync(TLS_CERT, second.cert);
  await expect
    .poll(() => said.at(-1) ?? '', { timeout: 20_000 })
    .toContain('The last certificate stays in use');
  expect(await nameShown()).toBe('first');
  writeFileSync(TLS_KEY, second.key);
  await expect.poll(() => said.at(-1) ?? '').toContain('is in use');
  expect(await nameShown()).toBe('second');
});
