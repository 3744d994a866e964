/*
 * Checks the scale code from raw bytes up to published readings. The first tests feed
 * `WeightReader` and the barcode builder directly; the later ones run `terazi` over a simulated
 * Bluetooth link and over USB, in the shell and in the browser. `terazi` is one shared object, so
 * each test that listens has to end with `closeAlive`, which clears weight and tare for the next.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { FRAMES, overTheLine } from '../../../peers/scale/scale';
import { createHandheld } from '../../../peers/shell/handheld';
import { setlocalstorage } from '../../base/storage';
import { TERAZI_MODEL } from '../../domain/enums';
import { terazibarkodmiktaryerlestir } from '../../domain/weighedBarcode';
import { withBluetooth } from '../../platform/bluetooth';
import { openMemoryStore } from '../../store/memoryStore';
import { getSeciliTeraziSettings, getTeraziSettings } from './settings';
import { type ScaleReading, terazi } from './terazi';
import { WeightReader } from './weightReader';

// Fake timers and stubbed globals would otherwise leak into the next test.
afterEach(() => vi.useRealTimers().unstubAllGlobals());

const MODELS = [
  'CAS_ER_JR',
  'CAS_SW_II',
  'DENSI_PSW',
  'BERTER_80X90',
  'CI_200A',
  'SERBEST',
] as const;

test.each(MODELS)(
  '%s is read from split and joined frames with noise; below zero is 0',
  (model) => {
    const frames = [12.345, -0.2, 1.25].map(FRAMES[model]);
    // Cuts the frames into chunks of `size` bytes and asks for a weight after each chunk. An
    // undefined answer vanishes in the flattening, while a 0 stays, as `??` doesn't replace it.
    const weights = (size: number) => {
      const reader = new WeightReader(TERAZI_MODEL[model]);
      return overTheLine(frames, size).flatMap((bytes) => {
        reader.append(bytes);
        return reader.take() ?? [];
      });
    };
    expect(weights(1)).toEqual([12.345, 0, 1.25]);
    expect(weights(7)).toEqual([12.345, 0, 1.25]);
    // All frames arrive in one chunk here, and `take` returns just the newest weight.
    expect(weights(1000)).toEqual([1.25]);
  },
);

// In the first row the tare in the frame isn't zero, which the DENSI_PSW pattern requires. The
// comma in the second is read as a decimal point. The dots in the third match the pattern but make
// no number.
test.each([
  [TERAZI_MODEL.DENSI_PSW, 'ST,GS,+001.250,T=000.100,kg\r\n', undefined],
  [TERAZI_MODEL.SERBEST, '1,250 kg\r\n', 1.25],
  [TERAZI_MODEL.SERBEST, '.. kg\r\n', undefined],
  [3, ' 1.250kg\r\n', undefined],
])('model %i reads %j as %s', (model, frame, weight) => {
  const reader = new WeightReader(model);
  reader.append(Buffer.from(frame));
  expect(reader.take()).toBe(weight);
});

// In layout 19 the weight takes five digits, in grams, before the check digit. 1.4 - 0.1 is
// slightly below 1.3 in floating point and must still give 01300; 1.2346 is cut to 01234, not
// rounded up; 100 kg would need six digits and gives no barcode.
test.each([
  ['275', 2, 1.5, '2750000001504'],
  ['2700012', 19, 1.4 - 0.1, '2700012013002'],
  ['2700012', 19, 1.2346, '2700012012340'],
  ['2700012', 19, 100, ''],
  ['2700012', 19, -1, ''],
  ['270000012', 27, 0.5, ''],
  ['2700012', 36, 1, ''],
])('the barcode for %s in layout %i with %d is %j', (barkod, layout, miktar, built) => {
  expect(terazibarkodmiktaryerlestir(barkod, layout, miktar)).toBe(built);
});

test('a print takes its turn on the link, and the scale goes on with its tare', async () => {
  await openMemoryStore();
  // The fake clock also moves along with the real one, so the reader's short delay passes without
  // an explicit jump.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const old = { productName: 'Terazi', connection_type: 1, terazi_addr: 'S', terazi_model_id: 99 };
  setlocalstorage('terazi_ayarlari', JSON.stringify(old));
  // The stored record has no `uuid`. Both calls read the settings, so they agree only if the first
  // has stored the one it made up.
  expect(getTeraziSettings()).toEqual([getSeciliTeraziSettings()]);

  const handheld = createHandheld({
    paired: ['S', 'P'].map((address) => ({ address, name: address })),
  });
  vi.stubGlobal('window', { terminalBridge: handheld });
  vi.stubGlobal('localStorage', { getItem: () => 'id' });
  vi.stubGlobal('navigator', { userAgent: '' });
  let reading: ScaleReading | undefined;
  terazi.liveScaleResult.subscribe((it) => {
    reading = it;
  });
  // Sends the frame again on each retry until the reading shows it, since bytes are read with a
  // delay.
  const put = (kg: number) =>
    vi.waitFor(() => {
      handheld.sendOverBluetooth(FRAMES.SERBEST(kg));
      expect(reading?.tartim).toBe(kg);
    });

  await terazi.listenAlive(getSeciliTeraziSettings());
  await put(0.1);
  // The tare is now 0.1, so 1.4 gives 1.3 further down, after the print. The 0 then clears the
  // tare, and 2 counts in full.
  terazi.daraAl();
  expect(reading?.dara).toBe(0);
  await withBluetooth('P', (link) => link.write(Uint8Array.of(65)));
  expect(handheld.written).toEqual([{ to: 'P', text: 'A' }]);
  await put(1.4);
  expect(reading?.dara).toBe(1.3);
  await put(0);
  await put(2);
  expect(reading?.dara).toBe(2);

  // The last weight may be that of what lay there before.
  const silence = vi.fn();
  terazi.onSilence.subscribe(silence);
  // Silence is reported after 3 seconds, so each jump of 5 passes it. The frame that follows
  // repeats the weight 2: it changes no reading, yet it ends the silence.
  for (let n = 0; n < 2; n++) {
    await vi.advanceTimersByTimeAsync(5000);
    handheld.sendOverBluetooth(FRAMES.SERBEST(2));
  }
  await vi.advanceTimersByTimeAsync(1000);
  expect(silence.mock.calls.map(([isSilent]) => isSilent)).toEqual([true, false, true, false]);
  await terazi.closeAlive();
});

/**
 * The same ids as in the stored settings, which hold them as decimal text: 0x1a86 is 6790 and
 * 0x7523 is 29987.
 */
const USB_IDS = { usbVendorId: 0x1a86, usbProductId: 0x7523 };

/** Plugs a scale in, and returns what makes it send. */
const PLUGS = {
  shell() {
    const handheld = createHandheld({ usbSerial: USB_IDS });
    vi.stubGlobal('window', { terminalBridge: handheld });
    return handheld.sendOverUsb;
  },
  browser() {
    let line: ReadableStreamDefaultController | undefined;
    const port = {
      getInfo: () => USB_IDS,
      async open() {
        // Makes the second round fail if `closeAlive` resolves before the port is closed.
        if (line) throw new Error('The port is open already');
        const readable = new ReadableStream({
          start(it) {
            line = it;
          },
        });
        Object.assign(port, { readable, writable: new WritableStream() });
      },
      async close() {
        line = undefined;
      },
    };
    // Rejects as a browser does when no port is chosen, so the absent scale can't be reached.
    const requestPort = () => Promise.reject(new DOMException('', 'NotFoundError'));
    vi.stubGlobal('navigator', { serial: { getPorts: async () => [port], requestPort } });
    return (text: string) => line?.enqueue(Buffer.from(text));
  },
};

test.each(['shell', 'browser'] as const)(
  'a USB scale is read in the %s, time after time',
  async (side) => {
    await openMemoryStore();
    const stored = { connection_type: 0, terazi_vid: '6790', terazi_model_id: 1 };
    const scales = ['29987', '1'].map((terazi_pid) => ({ ...stored, terazi_pid }));
    setlocalstorage('terazi_ayarlari', JSON.stringify(scales));
    const [plugged, absent] = getTeraziSettings();
    const send = PLUGS[side]();
    await expect(terazi.listenAlive(absent)).rejects.toThrow();
    for (const kg of [1.25, 2]) {
      await terazi.listenAlive(plugged);
      // Subscribes before anything is sent, or the reading could be missed.
      const reading = new Promise((resolve) => terazi.liveScaleResult.subscribe(resolve));
      send(FRAMES.CAS_SW_II(kg));
      expect(await reading).toEqual({ tartim: kg, dara: kg });
      await terazi.closeAlive();
    }
  },
);
