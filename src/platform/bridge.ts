import * as v from 'valibot';

/**
 * The native shell's side of the terminal: what a browser can't do, it answers for. A shell that
 * carries the application puts this object on the window before the page loads.
 */
export interface NativeBridge {
  call(service: string, method: string, args?: unknown): Promise<unknown>;
  listen(event: string, listener: (payload: unknown) => void): void;
}

declare global {
  interface Window {
    terminalBridge?: NativeBridge;
  }
}

/** `service.method`, with its arguments and its reply. The module of each service adds its own. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface BridgeCalls {}

/** The shell's events with their payloads, added in the same way. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface BridgeEvents {}

type Call = keyof BridgeCalls;
type Args<Name extends Call> = Parameters<BridgeCalls[Name]>[0];

export class NotAvailable extends Error {
  override name = 'NotAvailable';
  constructor(readonly service: string) {
    super(`${service} is not available on this device`);
  }
}

export const hasBridge = (): boolean => globalThis.window?.terminalBridge !== undefined;

async function send(name: Call, args: unknown): Promise<unknown> {
  const [service = '', method = ''] = name.split('.');
  const bridge = globalThis.window?.terminalBridge;
  if (!bridge) throw new NotAvailable(service);
  return bridge.call(service, method, args);
}

/** Has the shell do something; resolves when it is done. */
export async function callBridge<Name extends Call>(
  name: Name,
  ...[args]: Parameters<BridgeCalls[Name]>
): Promise<void> {
  await send(name, args);
}

/** Asks the shell. A reply of another shape is a failure. */
export async function askBridge<Name extends Call>(
  name: Name,
  args: Args<Name>,
  reply: v.GenericSchema<unknown, ReturnType<BridgeCalls[Name]>>,
): Promise<ReturnType<BridgeCalls[Name]>> {
  return v.parse(reply, await send(name, args));
}

/** Hears an event of the native shell, if there is one. A payload of another shape is dropped. */
export function listenBridge<Name extends keyof BridgeEvents>(
  event: Name,
  payload: v.GenericSchema<unknown, BridgeEvents[Name]>,
  listener: (payload: BridgeEvents[Name]) => void,
): void {
  globalThis.window?.terminalBridge?.listen(event, (sent) => {
    const read = v.safeParse(payload, sent);
    if (read.success) listener(read.output);
    else console.error(`Unreadable ${event} event`, v.summarize(read.issues));
  });
}
