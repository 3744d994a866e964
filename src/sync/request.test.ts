import { expect, onTestFinished, test, vi } from 'vitest';
import { GetUrlProtocol } from './request';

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
