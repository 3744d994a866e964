import { expect, test } from 'vitest';
import { readSettings } from './settings';

test('relays to nothing unless origins are listed', () => {
  expect(readSettings({}).relay).toEqual([]);
  const RELAY = `http://ERP:80/, https://10.0.0.5:4567=${import.meta.filename}`;
  expect(readSettings({ RELAY }).relay).toEqual([
    { origin: 'http://erp' },
    { origin: 'https://10.0.0.5:4567', certificate: expect.stringContaining('readSettings') },
  ]);
});

test.each([
  [{ TLS_CERT: 'cert.pem' }, 'both'],
  [{ RELAY: 'erp:8090' }, 'not an origin'],
  [{ RELAY: 'http://erp/api' }, 'not an origin'],
  [{ RELAY: 'http://erp=erp.pem' }, 'only https'],
  [{ RELAY: 'https://erp=' }, 'ENOENT'],
])('does not start with %o', (env, reason) => {
  expect(() => readSettings(env)).toThrow(reason);
});
