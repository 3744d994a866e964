/*
 * Drives browserBluetooth through a stubbed serial API, with localStorage and the granted ports
 * kept across two imports of the module, as a browser keeps them over a reload.
 */
import { afterEach, expect, test, vi } from 'vitest';

vi.mock('./browserPort', () => ({ openPort: async (port: unknown) => port }));
afterEach(() => vi.unstubAllGlobals());

const port = (name: string) => ({ name, getInfo: () => ({ bluetoothServiceClassId: 'serial' }) });
const events = { onData() {}, onLost() {} };

test('two devices are told apart within a run, and by one question after a new start', async () => {
  const [printer, scale] = [port('printer'), port('scale')];
  const granted = new Set<typeof printer>();
  const picks = [printer, scale, printer, printer];
  const requestPort = vi.fn(async () => {
    const picked = picks.shift();
    if (picked) granted.add(picked);
    return picked;
  });
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: kept.set.bind(kept),
  });
  // Reversed, so that a number taken from a port's place in the list would fail.
  vi.stubGlobal('navigator', {
    serial: { requestPort, getPorts: async () => [...granted].reverse() },
  });
  const start = async () => {
    // The fresh import empties the module's `known` map; only `kept` and `granted` live on.
    vi.resetModules();
    return (await import('./browserBluetooth')).browserBluetooth;
  };

  const first = await start();
  const found = [await first.devices(), await first.devices(), await first.devices()];
  expect(found.flat().map(({ address }) => address)).toEqual(['BT-1', 'BT-2', 'BT-1']);

  const second = await start();
  requestPort.mockClear();
  expect(await second.open('BT-1', events)).toBe(printer);
  // Needs no question: BT-1 is bound to the printer by now, which leaves the scale as the one port
  // without an address.
  expect(await second.open('BT-2', events)).toBe(scale);
  expect(await second.open('BT-1', events)).toBe(printer);
  expect(requestPort).toHaveBeenCalledOnce();
});
