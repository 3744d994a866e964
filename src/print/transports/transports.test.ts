/*
 * Tests finding and sending from end to end, against a simulated handheld, a browser with a
 * made-up USB device, and a print server that really listens. Global objects are stubbed before
 * each test and restored after it, so a test sets up only what differs. What counts is the bytes
 * that arrive at the other end and the message that the user gets.
 */
import { afterAll, afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createPrintServer, PRINT_HOST, PRINT_ORIGIN } from '../../../peers/printer/printServer';
import { createHandheld, type HandheldSettings } from '../../../peers/shell/handheld';
import { layOver } from '../../domain/user';
import { withBluetooth } from '../../platform/bluetooth';
import { RAW, TEXT } from '../job';
import { documentPieces } from './bluetooth';
import { findPrinters } from './discovery';
import { send, sendLabels } from './send';

const BLUETOOTH = { tipi: '0', adi: 'Mobil', adresi: '02:00:00:00:00:01' };
/**
 * The address is a position, so this is the second printer in the server's list.
 */
const SERVER = { tipi: '1', adi: 'Form Yazıcısı', adresi: '1' };
const USB = { tipi: '2', adi: 'Kasa 7', adresi: 'Kasa 7' };

const job = (data: string) => [{ type: TEXT, data } as const];
/**
 * The raw segment ends in the byte that is Ç in Latin-1. Folding that reached raw data would turn
 * it into C, and the result would differ from `FOLDED`.
 */
const MIXED = [...job('\x1b@Ç\n'), { type: RAW, data: '\x1dv0\x00\x01\x00\x01\x00\xc7' } as const];
const FOLDED = '\x1b@C\n\x1dv0\x00\x01\x00\x01\x00\xc7';

// The terminal asks for the shell's events once in a run, whichever handheld comes later.
const listeners = new Map<string, (payload: unknown) => void>();

/**
 * Puts a new handheld behind `window.terminalBridge`. The settings are spread last, so a test can
 * replace the paired devices or USB printers, even with none.
 */
function inShell(settings: HandheldSettings = {}) {
  const paired = [{ address: BLUETOOTH.adresi, name: BLUETOOTH.adi }];
  const handheld = createHandheld({ paired, usbPrinters: [USB.adi], ...settings });
  // Looks the listener up when an event comes, as none may be registered yet, or one was
  // registered during an earlier test.
  handheld.listen('bluetooth', (payload) => listeners.get('bluetooth')?.(payload));
  const terminalBridge = { call: handheld.call, listen: listeners.set.bind(listeners) };
  vi.stubGlobal('window', { terminalBridge });
  // A function, because `written` keeps growing while a test runs.
  return { ...handheld, texts: () => handheld.written.map(({ text }) => text) };
}

beforeEach(() => {
  vi.stubGlobal('localStorage', { getItem: () => 'id' });
  vi.stubGlobal('navigator', { userAgent: '', onLine: true });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // Fake timers left on would stall the later tests that wait for real time.
  vi.useRealTimers();
});

// In the first row 300 characters make 128 + 128 + 44. In the second, exactly 128 leave no empty
// piece behind. In the third, only one start command is split off, so the other stays with the
// text: 3 characters.
test.each([
  [`\x1b@${'x'.repeat(300)}`, [2, 128, 128, 44]],
  [`\x08\r\x1bc\x00\x02${'x'.repeat(128)}`, [2, 4, 128]],
  ['\x08\r\x1b@x', [2, 3]],
])('start and head selection are pieces of their own: %#', (text, lengths) => {
  expect(documentPieces(text).map(({ length }) => length)).toEqual(lengths);
  expect(documentPieces(text).join('')).toBe(text);
});

describe('under a native shell', () => {
  test('printers are found; text is folded on its way, and raw bytes are not', async () => {
    const handheld = inShell();
    expect([await findPrinters('0'), await findPrinters('2')]).toEqual([[BLUETOOTH], [USB]]);
    await send(BLUETOOTH, MIXED);
    await send(USB, MIXED);
    // Bluetooth gets the start command and then the other 11 characters; USB gets everything in
    // one write.
    expect(handheld.texts()).toEqual([FOLDED.slice(0, 2), FOLDED.slice(2), FOLDED]);
  });

  // 300 characters are three pieces, so the last row loses the link after everything was written,
  // and that must fail too. `ERROR` stands in front because the connection had been made.
  test.each([1, 3])('a link that is lost after piece %i of 3 is a failure', async (pieces) => {
    const handheld = inShell();
    handheld.loseBluetooth(pieces);
    await expect(send(BLUETOOTH, job('x'.repeat(300)))).rejects.toThrow(/^ERROR .*koptu/);
    expect(handheld.written).toHaveLength(pieces);
    // A lost link must not block the next print, which connects anew.
    await send(BLUETOOTH, job('again'));
    expect(handheld.texts().at(-1)).toBe('again');
  });

  test('a scale gives way to a print, and a print does not', async () => {
    const handheld = inShell();
    const heard: string[] = [];
    let printed: Promise<unknown> | undefined;
    await withBluetooth(
      BLUETOOTH.adresi,
      async ({ wanted }) => {
        handheld.sendOverBluetooth('1.250kg');
        // Started but not awaited here, since the callback still holds the link that the prints
        // wait for. `printed` is awaited once it has returned.
        printed = Promise.all([send(BLUETOOTH, job('\x1b@a')), send(BLUETOOTH, job('\x1b@b'))]);
        expect(wanted.aborted).toBe(true);
      },
      (bytes) => heard.push(String.fromCharCode(...bytes)),
    );
    await printed;
    // Both prints were started together, yet the pieces of one don't mix with those of the other.
    expect([heard, handheld.texts()]).toEqual([['1.250kg'], ['\x1b@', 'a', '\x1b@', 'b']]);
  });

  test('all copies of a label come before the next, half a second apart', async () => {
    vi.useFakeTimers();
    const handheld = inShell();
    const sent = sendLabels(BLUETOOTH, ['Ç', 'ş'], 2);
    await vi.advanceTimersByTimeAsync(1499);
    // Four pieces have three gaps of 500 ms, so the last is due at 1500 and three are out at 1499.
    // Ç has a Latin-1 byte and stays, while ş has none and becomes s.
    expect(handheld.texts()).toEqual(['Ç\n', 'Ç\n', 's\n']);
    await vi.advanceTimersByTimeAsync(1);
    await sent;
    expect(handheld.written).toHaveLength(4);
  });

  test('a printer that takes nothing is given up', async () => {
    vi.useFakeTimers();
    const { call } = inShell();
    // Only writing hangs; connecting still works, so the failure comes from the write.
    const stuck: typeof call = (service, method, args) =>
      method === 'write' ? new Promise(() => {}) : call(service, method, args);
    vi.stubGlobal('window', { terminalBridge: { ...window.terminalBridge, call: stuck } });
    // The expectation is attached before the clock runs, or the rejection would come while nobody
    // handles it.
    const failed = expect(send(BLUETOOTH, MIXED)).rejects.toThrow('zamanında yanıt vermedi');
    await vi.runAllTimersAsync();
    await failed;
  });

  test.each([
    [{ refused: ['BLUETOOTH_CONNECT'] }, BLUETOOTH, 'yetkinin verilmesi', 'yetkinin verilmesi'],
    [{ paired: [] }, BLUETOOTH, 'listesinde cihaz bulunamadı', /^Bluetooth cihazına bağlanılamadı/],
    [{ usbPrinters: [] }, USB, 'USB Yazıcı Bulunamadı!', 'USB yazıcıya yazdırılamadı'],
  ])('with %j the user is told why', async (settings, printer, onFinding, onSending) => {
    // Finding and sending fail at different points: without paired devices the list is empty, but
    // sending tries the address it was given. As no connection was made, that message has no
    // `ERROR` in front, which the `^` checks.
    inShell(settings);
    await expect(findPrinters(printer.tipi)).rejects.toThrow(onFinding);
    await expect(send(printer, MIXED)).rejects.toThrow(onSending);
  });
});

describe('in a browser', () => {
  // Here is no `terminalBridge`, and the stubbed `navigator` offers neither Bluetooth nor USB.
  test.each([BLUETOOTH, USB])('that has no way to $adi, that is said', async (printer) => {
    await expect(findPrinters(printer.tipi)).rejects.toThrow('Bu tarayıcı');
    await expect(send(printer, MIXED)).rejects.toThrow('Bu tarayıcı');
  });

  test("USB bytes go to the printer interface's bulk output, and a stall is a failure", async () => {
    const endpoints = ['in', 'out'].map((direction, n) => ({
      type: 'bulk',
      direction,
      endpointNumber: n + 1,
    }));
    // Class 7 is the USB printer class. Both interfaces have the same endpoints, so the right one
    // can be told only by its class: interface 1, with endpoint 2 for output.
    const interfaces = [3, 7].map((interfaceClass, interfaceNumber) => ({
      interfaceNumber,
      alternates: [{ alternateSetting: 0, interfaceClass, endpoints }],
    }));
    const device = {
      productName: 'Kasa',
      serialNumber: '7',
      configurations: [{ configurationValue: 1, interfaces }],
      open: vi.fn(),
      close: async () => {},
      selectConfiguration: vi.fn(),
      claimInterface: vi.fn(),
      transferOut: vi.fn(async () => ({ status: 'ok', bytesWritten: FOLDED.length })),
    };
    // The user closes the chooser without a choice. Finding goes on with the devices that
    // `getDevices` already gives.
    const requestDevice = () => Promise.reject(new DOMException('Closed', 'NotFoundError'));
    vi.stubGlobal('navigator', { usb: { requestDevice, getDevices: async () => [device] } });

    expect(await findPrinters('2')).toEqual([USB]);
    await send(USB, MIXED);
    expect(device.claimInterface).toHaveBeenCalledWith(1);
    expect(device.transferOut).toHaveBeenCalledWith(
      2,
      new Uint8Array(Buffer.from(FOLDED, 'latin1')),
    );
    // WebUSB resolves a stalled transfer instead of rejecting it, so the status has to be looked
    // at.
    device.transferOut.mockResolvedValue({ status: 'stall', bytesWritten: 0 });
    await expect(send(USB, MIXED)).rejects.toThrow('USB yazıcıya yazdırılamadı');
  });
});

describe('the print server', async () => {
  const printServer = createPrintServer();
  const { server, address } = await printServer.listen();
  // Taken before `beforeEach` stubs `fetch`; otherwise the stub would call itself.
  const { fetch } = globalThis;
  // Closing alone would wait for connections that are still open, such as one left without an
  // answer.
  afterAll(() => server.close().closeAllConnections());
  beforeEach(() => {
    printServer.reset();
    layOver({ pelmor_print_server: PRINT_HOST });
    // The print server's port is fixed in the URLs, so the origin is exchanged for the address
    // where the test's server listens.
    vi.stubGlobal('fetch', (url: string, init: RequestInit) =>
      fetch(url.replace(PRINT_ORIGIN, address), init),
    );
  });

  test('lists its printers by position, and prints on the one that is named', async () => {
    expect((await findPrinters('1'))[1]).toEqual(SERVER);
    expect(await send(SERVER, MIXED)).toBe('Evrak Yazıcıya Gönderildi');
    expect(printServer.papers(1).map(({ bytes }) => bytes.toString('latin1'))).toEqual([FOLDED]);
    printServer.set('unconfigured');
    await expect(findPrinters('1')).rejects.toThrow('PrintServer tanımlı yazıcı bulunamadı.');
  });

  test.each([
    ['off', 'PrintServer bağlantı kurulamıyor.'],
    ['empty', 'PrintServer bağlantı kurulamıyor.'],
    ['silent', 'PrintServer yanıt vermedi.'],
    ['refusing', 'PrintServer yazdıramadı.'],
  ] as const)('that is %s is told so', async (state, message) => {
    printServer.set(state);
    // Made before the spy replaces `AbortSignal.timeout`. It cuts the wait for a print from 180
    // seconds to 50 ms.
    const soon = AbortSignal.timeout(50);
    if (state === 'silent') vi.spyOn(AbortSignal, 'timeout').mockReturnValue(soon);
    await expect(send(SERVER, MIXED)).rejects.toThrow(message);
  });

  test('gets a label when the one before is out, and time for each', async () => {
    const limits = vi.spyOn(AbortSignal, 'timeout');
    const bodies: unknown[] = [];
    // Holds back the replies, so the test decides when each label is out.
    const answers: (() => void)[] = [];
    vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
      bodies.push(body);
      await new Promise<void>((resolve) => answers.push(resolve));
      return Response.json({ status: 'ok' });
    });
    const sent = sendLabels(SERVER, ['a', 'b']);
    // The second label must not be requested until the first is answered.
    await vi.waitFor(() => expect(bodies).toEqual(['a']));
    answers[0]?.();
    await vi.waitFor(() => expect(bodies).toEqual(['a', 'b']));
    answers[1]?.();
    await sent;
    expect(limits.mock.calls.every(([time]) => time > 60_000)).toBe(true);
  });

  test('of several copies the user learns how many came out before one failed', async () => {
    let asked = 0;
    vi.stubGlobal('fetch', async () => {
      asked += 1;
      // Two copies succeed and the third is refused, which ends the loop: the count stays at 2 of
      // 5, and the last two are not requested.
      return Response.json({ status: asked < 3 ? 'ok' : 'error' });
    });
    await expect(sendLabels(SERVER, ['a'], 5)).rejects.toThrow('Yazdırılan etiket: 2 / 5');
  });
});
