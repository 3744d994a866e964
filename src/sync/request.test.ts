/*
 * Checks how a request chooses between HTTPS and plain HTTP. The first test asks GetUrlProtocol
 * about public and private addresses, with and without a bridge on `window`. The second signs in
 * through a stubbed bridge and follows the typed scheme into the requested URL and the stored
 * user.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { openMemoryStore } from '../store/memoryStore';
import { signIn } from './account/account';
import { asTyped, cloudUri, GetUrlProtocol } from './request';

test.each([
  ['erp.firma.com.tr:8090', 'https://'],
  ['88.247.1.2:8090', 'https://'],
  ['172.32.0.1', 'https://'],
  ['10.firma.com', 'https://'],
  ['[2a02:e0::1]:80', 'https://'],
  ['192.168.1.10:8090', 'http://'],
  ['172.16.0.1', 'http://'],
  ['SUNUCU:8090', 'http://'],
  ['sunucu.local', 'http://'],
  ['[fd12::1]', 'http://'],
])('a shell reaches %s over %s, a browser asks its relay', (address, protocol) => {
  expect(GetUrlProtocol(address)).toBe('http://');
  vi.stubGlobal('window', { terminalBridge: {} });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(GetUrlProtocol(address)).toBe(protocol);
});

test('a typed https:// holds, from the sign-in on', async () => {
  await openMemoryStore();
  const asked: unknown[] = [];
  const body = JSON.stringify({ d: { status: 1, data: [{ kullanici_adi: 'ayşe', parola: 'x' }] } });
  const call = async (service: string, _method: string, args: { url?: string }) => {
    if (service !== 'http') return undefined;
    asked.push(args.url);
    return { status: 200, body };
  };
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('window', { terminalBridge: { call, listen() {} } });
  onTestFinished(() => void vi.unstubAllGlobals());
  // The rounds share one store and one address, so the second also shows that HTTPS from the first
  // does not stick.
  for (const scheme of ['HTTPS://', 'http://', '']) {
    const typed = `${scheme}192.168.1.10:8090/`;
    const form = { musteri_no: '', kullanici_adi: 'ayşe', parola: 'x', beni_hatirla: false };
    const result = await signIn({ ...form, yerel_sunucu_adresi: typed, uzak_sunucu_adresi: '' });
    expect(result.outcome).toBe('signedIn');
    const used = scheme ? scheme.toLowerCase() : 'http://';
    expect(asked.pop()).toMatch(`${used}192.168.1.10:8090/`);
    expect([cloudUri(), GetUrlProtocol()]).toEqual(['192.168.1.10:8090', used]);
    expect(asTyped(cloudUri())).toBe(`${used === 'https://' ? used : ''}192.168.1.10:8090`);
  }
});
