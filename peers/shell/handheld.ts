import type { NativeBridge } from '../../src/platform/bridge';

/** The shell's side of a handheld, with what a person does on it. */
export interface Handheld extends NativeBridge {
  /** What the terminal asked of the device, in order: `service.method`. */
  readonly calls: string[];
  /** Sends a system-wide message, as a built-in scanner does with every read. */
  broadcast(action: string, extras: Record<string, string>): void;
  pressBack(): void;
}

export interface HandheldSettings {
  /** Of Android. */
  version?: string;
  /** Permissions that its user does not give. */
  refused?: readonly string[];
}

/**
 * Plays the native shell of a handheld. It runs in the page that it plays for, where it is all there is:
 * nothing in it may come from outside.
 */
export function createHandheld({ version = '13', refused = [] }: HandheldSettings = {}): Handheld {
  type Args = Record<string, string>;
  const listeners = new Map<string, (payload: unknown) => void>();
  const received = new Set<string>();
  const alarms = new Map<string, ReturnType<typeof setTimeout>>();
  const services: Record<string, (args: Args) => unknown> = {
    'device.info': () => ({
      uuid: 'HANDHELD-0001',
      serial: 'HH0001',
      model: 'Handheld',
      platform: 'Android',
      version,
    }),
    'secrets.get': ({ name }) => localStorage.getItem(`secret:${name}`),
    'secrets.set': ({ name, secret = '' }) => localStorage.setItem(`secret:${name}`, secret),
    'alarm.set': ({ id = '', delay }) => {
      const ring = () => listeners.get('alarm')?.({ id });
      alarms.set(id, setTimeout(ring, Number(delay)));
    },
    'alarm.cancel': ({ id = '' }) => clearTimeout(alarms.get(id)),
    'broadcast.receive': ({ action = '' }) => received.add(action),
    'bluetooth.disconnect': () => {
      throw new Error('Not connected');
    },
    'permissions.request': ({ permission = '' }) =>
      refused.includes(permission) ? 'denied' : 'granted',
  };
  const calls: string[] = [];
  return {
    calls,
    async call(service, method, args) {
      const name = `${service}.${method}`;
      calls.push(name);
      const serve = services[name];
      if (!serve) throw new Error(`This handheld has no ${name}`);
      return serve((args ?? {}) as Args);
    },
    listen(event, listener) {
      listeners.set(event, listener);
    },
    broadcast(action, extras) {
      if (received.has(action)) listeners.get('broadcast')?.({ action, extras });
    },
    pressBack() {
      listeners.get('back-key')?.(undefined);
    },
  };
}
