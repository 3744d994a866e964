import type { BridgeCalls, BridgeEvents, NativeBridge } from '../../src/platform/bridge';

type Services = {
  [Name in keyof BridgeCalls]?: (
    ...args: Parameters<BridgeCalls[Name]>
  ) => ReturnType<BridgeCalls[Name]> | Promise<ReturnType<BridgeCalls[Name]>>;
};

/** The shell's side of a handheld, with what a person does on it. */
export interface Handheld extends NativeBridge {
  /** What the terminal asked of the device, in order: `service.method`. */
  readonly calls: string[];
  /** Sends a system-wide message, as a built-in scanner does with every read. */
  broadcast(action: string, extras: Record<string, string>): void;
  pressBack(): void;
  /** Another installed app sends this one an intent. */
  sendIntent(sender: string, intent: { action: string; extras: object }): void;
  /** Every write that has reached a Bluetooth device or a USB printer, one character a byte. */
  readonly written: { to: string; text: string }[];
  /** The connected Bluetooth device sends something, as a scale does. */
  sendOverBluetooth(text: string): void;
  sendOverUsb(text: string): void;
  /** The Bluetooth device is switched off once it has taken so many more writes. */
  loseBluetooth(afterWrites?: number): void;
}

export interface HandheldSettings {
  /** Of Android. */
  version?: string;
  /** Permissions that its user does not give. */
  refused?: readonly string[];
  paired?: { address: string; name: string }[];
  /** Their names. */
  usbPrinters?: readonly string[];
  /** The serial device that is plugged in. */
  usbSerial?: { usbVendorId: number; usbProductId: number };
  /** An installed app, played by a stand-in that answers each intent with those it sends back. */
  app?: { package: string; url: string };
}

/**
 * Plays the native shell of a handheld. It runs in the page that it plays for, where it is all there is:
 * nothing in it may come from outside.
 */
export function createHandheld({
  version = '13',
  refused = [],
  paired = [],
  usbPrinters = [],
  usbSerial,
  app,
}: HandheldSettings = {}): Handheld {
  const listeners = new Map<string, (payload: unknown) => void>();
  const emit = <Name extends keyof BridgeEvents>(event: Name, payload: BridgeEvents[Name]) =>
    listeners.get(event)?.(payload);
  const received = new Set<string>();
  const alarms = new Map<number, ReturnType<typeof setTimeout>>();
  const requests = new Map<string, AbortController>();
  const sockets = new Map<string, WebSocket>();
  const written: Handheld['written'] = [];
  let linked: string | undefined;
  let writesLeft = Number.POSITIVE_INFINITY;
  const loseWhenDue = () => {
    if (writesLeft > 0) return;
    writesLeft = Number.POSITIVE_INFINITY;
    linked = undefined;
    emit('bluetooth', { type: 'lost' });
  };
  const openUsb = new Set<string>();
  const writeUsb = ({ name, text }: { name: string; text: string }) => {
    if (!openUsb.has(name)) throw new Error('Not connected');
    written.push({ to: name, text });
  };
  let serialState: 'unasked' | 'allowed' | 'open' = 'unasked';
  const asData = (text: string) => ({
    type: 'data' as const,
    bytes: [...text].map((it) => it.charCodeAt(0)),
  });
  const services: Services = {
    'splash.hide': () => {},
    'app.toFront': () => {},
    'device.info': () => ({
      uuid: 'HANDHELD-0001',
      serial: 'HH0001',
      model: 'Handheld',
      platform: 'Android',
      version,
    }),
    'secrets.get': ({ name }) => localStorage.getItem(`secret:${name}`),
    'secrets.set': ({ name, secret }) => localStorage.setItem(`secret:${name}`, secret),
    'alarm.set': ({ id, delay }) => {
      const ring = () => emit('alarm', { id });
      alarms.set(id, setTimeout(ring, delay));
    },
    'alarm.cancel': ({ id }) => clearTimeout(alarms.get(id)),
    'broadcast.receive': ({ action }) => void received.add(action),
    'broadcast.stop': ({ action }) => void received.delete(action),
    // A cache outlives a reload, as the device's public storage does.
    'publicFiles.list': async ({ folder }) =>
      (await (await caches.open(folder)).keys()).map(({ url }) =>
        decodeURIComponent(url.slice(url.lastIndexOf('/') + 1)),
      ),
    'publicFiles.write': async ({ folder, name, base64 }) =>
      (await caches.open(folder)).put(`/${name}`, new Response(base64)),
    async 'publicFiles.read'({ folder, name }) {
      const file = await (await caches.open(folder)).match(`/${name}`);
      if (!file) throw new Error(`No such file: ${name}`);
      return file.text();
    },
    async 'viewer.write'({ name, base64 }) {
      await (await caches.open('temporary')).put(`/${name}`, new Response(base64));
      return `/${name}`;
    },
    async 'viewer.open'({ path }) {
      if (!(await caches.match(path, { cacheName: 'temporary' }))) throw new Error('No such file');
    },
    'package.download': () => emit('package-progress', { received: 1, total: 1 }),
    'package.verify': () => true,
    'package.install': () => {},
    'bluetooth.isEnabled': () => true,
    'bluetooth.list': () => paired,
    'bluetooth.connect': ({ address }) => {
      if (linked) throw new Error('The link is in use');
      if (!paired.some((it) => it.address === address)) throw new Error('Unable to connect');
      linked = address;
    },
    'bluetooth.clear': () => {},
    'bluetooth.write': ({ bytes }) => {
      if (!linked) throw new Error('Not connected');
      written.push({ to: linked, text: String.fromCharCode(...bytes) });
      writesLeft -= 1;
      loseWhenDue();
    },
    'bluetooth.disconnect': () => {
      if (!linked) throw new Error('Not connected');
      linked = undefined;
    },
    'usbPrinter.list': () => usbPrinters.map((printername) => ({ printername })),
    'usbPrinter.connect': ({ name }) => {
      if (!usbPrinters.includes(name)) throw new Error('No such printer');
      openUsb.add(name);
    },
    'usbPrinter.print': writeUsb,
    'usbPrinter.command': writeUsb,
    'usbSerial.requestPermission': () => {
      if (refused.includes('USB')) throw new Error('Permission denied');
      if (serialState === 'unasked') serialState = 'allowed';
    },
    'usbSerial.open': ({ usbVendorId, usbProductId }) => {
      if (usbVendorId !== usbSerial?.usbVendorId || usbProductId !== usbSerial.usbProductId)
        throw new Error('No such device');
      if (serialState !== 'allowed') throw new Error(`The device is ${serialState}`);
      serialState = 'open';
    },
    'usbSerial.close': () => {
      if (serialState !== 'open') throw new Error('Not open');
      serialState = 'allowed';
    },
    'permissions.request': ({ permission }) =>
      refused.includes(permission) ? 'denied' : 'granted',
    // The page's own clients stand in for the shell's, so they reach only what a page may.
    async 'http.post'({ id, url, contentType, body }) {
      const request = new AbortController();
      requests.set(id, request);
      const headers = { 'Content-Type': contentType };
      try {
        const response = await fetch(url, {
          method: 'POST',
          headers,
          body,
          signal: request.signal,
        });
        return { status: response.status, body: await response.text() };
      } finally {
        requests.delete(id);
      }
    },
    'intent.canLaunch': (asked) => asked.package === app?.package,
    'intent.start'(intent) {
      if (intent.package !== app?.package) throw new Error('No activity found');
      fetch(app.url, { method: 'POST', body: JSON.stringify(intent) })
        .then(async (response) => {
          for (const reply of await response.json())
            emit('intent', { ...reply, sender: intent.package });
        })
        .catch(console.warn);
    },
    'http.abort': ({ id }) => requests.get(id)?.abort(),
    'socket.open': ({ id, url }) => {
      const socket = new WebSocket(url);
      sockets.set(id, socket);
      socket.onopen = () => emit('socket', { id, type: 'open' });
      socket.onmessage = ({ data }) => emit('socket', { id, type: 'message', text: data });
      socket.onerror = socket.onclose = () => emit('socket', { id, type: 'close' });
    },
    'socket.send': ({ id, text }) => sockets.get(id)?.send(text),
    'socket.close': ({ id }) => {
      sockets.get(id)?.close();
      sockets.delete(id);
    },
  };
  const calls: string[] = [];
  return {
    calls,
    async call(service, method, args) {
      const name = `${service}.${method}`;
      calls.push(name);
      const serve = Reflect.get(services, name);
      if (!serve) throw new Error(`This handheld has no ${name}`);
      return serve(args);
    },
    listen(event, listener) {
      listeners.set(event, listener);
    },
    broadcast(action, extras) {
      if (received.has(action)) emit('broadcast', { action, extras });
    },
    written,
    sendOverBluetooth(text) {
      if (linked) emit('bluetooth', asData(text));
    },
    sendOverUsb(text) {
      if (serialState === 'open') emit('usbSerial', asData(text));
    },
    loseBluetooth(afterWrites = 0) {
      writesLeft = afterWrites;
      loseWhenDue();
    },
    pressBack() {
      emit('back-key', undefined);
    },
    sendIntent(sender, intent) {
      emit('intent', { ...intent, sender });
    },
  };
}
