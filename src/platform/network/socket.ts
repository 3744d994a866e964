import * as v from 'valibot';
import { callBridge, hasBridge, listenBridge } from '../bridge';
import { connectionType } from '../device';
import { HttpError } from './failure';
import { browserRoute, countRenewals, directRoute, forgetRoutes, renewSignIn } from './route';

const SocketEvent = v.variant('type', [
  v.object({ id: v.string(), type: v.picklist(['open', 'close']) }),
  v.object({ id: v.string(), type: v.literal('message'), text: v.string() }),
]);

declare module '../bridge' {
  interface BridgeCalls {
    /** Checks the certificate of a `wss:` host. A failure is told as the socket's close. */
    'socket.open'(args: { id: string; url: string }): void;
    'socket.send'(args: { id: string; text: string }): void;
    'socket.close'(args: { id: string }): void;
  }
  interface BridgeEvents {
    socket: v.InferOutput<typeof SocketEvent>;
  }
}

export interface Socket {
  /** Encrypted all the way, the relay's leg included, to a host whose certificate was verified. */
  readonly secure: boolean;
  /** What is sent after the close is lost. */
  send(text: string): void;
}

export interface SocketOptions {
  /** Closes the socket, or gives up opening it. Nothing is heard of it afterwards. */
  signal: AbortSignal;
  onMessage(text: string): void;
  /** The open socket was closed by the other side, or broke. */
  onClose(): void;
}

interface Handlers {
  open(): void;
  message(text: string): void;
  close(): void;
}

type Connect = (url: string, on: Handlers) => { send(text: string): void; close(): void };

const connectInBrowser: Connect = (url, on) => {
  const socket = new WebSocket(url);
  socket.onopen = on.open;
  socket.onmessage = ({ data }) => typeof data === 'string' && on.message(data);
  socket.onerror = on.close;
  socket.onclose = on.close;
  return socket;
};

const inShell = new Map<string, Handlers>();
let listening = false;

const connectInShell: Connect = (url, on) => {
  if (!listening) {
    listenBridge('socket', SocketEvent, (event) => {
      if (event.type === 'message') inShell.get(event.id)?.message(event.text);
      else inShell.get(event.id)?.[event.type]();
    });
  }
  listening = true;
  // No counter: the shell outlives a reload of the page.
  const id = crypto.randomUUID();
  inShell.set(id, on);
  callBridge('socket.open', { id, url }).catch(on.close);
  return {
    send: (text) => void callBridge('socket.send', { id, text }).catch(on.close),
    close() {
      inShell.delete(id);
      callBridge('socket.close', { id }).catch(() => {});
    },
  };
};

/** Opens a WebSocket for texts, by the way that a request would take. Fails with an `HttpError`. */
export async function openSocket(
  address: string,
  { signal, onMessage, onClose }: SocketOptions,
): Promise<Socket> {
  if (connectionType() === 'none') throw new HttpError('offline');
  try {
    const url = new URL(address);
    // The relay ends an idle sign-in, and a socket that it refuses doesn't say why.
    forgetRoutes();
    const renewals = countRenewals();
    const route = hasBridge() ? directRoute(url) : await browserRoute(url, signal);
    if (route.signedOut) await renewSignIn(renewals);
    signal.throwIfAborted();
    return await new Promise<Socket>((resolve, reject) => {
      let state: 'opening' | 'open' | 'closed' = 'opening';
      const end = (): void => {
        if (state === 'closed') return;
        const isLost = state === 'open' && !signal.aborted;
        state = 'closed';
        signal.removeEventListener('abort', end);
        link.close();
        reject();
        if (isLost) onClose();
      };
      const link = (hasBridge() ? connectInShell : connectInBrowser)(route.url, {
        open() {
          state = 'open';
          resolve({ secure: route.secure, send: (text) => state === 'open' && link.send(text) });
        },
        message: (text) => state === 'open' && onMessage(text),
        close: () => queueMicrotask(end),
      });
      signal.addEventListener('abort', end);
    });
  } catch {
    forgetRoutes();
    throw new HttpError('unreachable');
  }
}
