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

export class NotAvailable extends Error {
  override name = 'NotAvailable';
  constructor(readonly service: string) {
    super(`${service} is not available on this device`);
  }
}

export const hasBridge = (): boolean => globalThis.window?.terminalBridge !== undefined;

export async function callBridge(
  service: string,
  method: string,
  args?: unknown,
): Promise<unknown> {
  const bridge = globalThis.window?.terminalBridge;
  if (!bridge) throw new NotAvailable(service);
  return bridge.call(service, method, args);
}

/** Hears an event of the native shell; without a shell there is none to hear. */
export function listenBridge(event: string, listener: (payload: unknown) => void): void {
  globalThis.window?.terminalBridge?.listen(event, listener);
}
