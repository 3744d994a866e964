/*
 * Keeps one socket to the back office open and publishes its messages and its state as events. A
 * single repeating timer does two jobs: it pings an open socket and starts a new attempt when
 * there is none. `init` begins with `close`, so a new attempt ends the one before it.
 */
import * as v from 'valibot';
import { json, read } from '../../base/schemas';
import { onPazaryeriSocketEvent } from '../../domain/events';
import { userText } from '../../domain/user';
import { openSocket, type Socket } from '../../platform/network/socket';
import { createTimer } from '../../platform/timers';
import { cloudUri, socketProtocol } from '../../sync/request';

/** The last two come from the device, not the server. */
export const PAZARYERI_SOCKET_MSG_TYPES = {
  REFRESH_ORDERS: 0,
  NEW_ORDER_RECEIVED: 1,
  PANEL_DATA: 2,
  CONNECTED: 100,
  DISCONNECTED: 101,
} as const;
const { CONNECTED, DISCONNECTED } = PAZARYERI_SOCKET_MSG_TYPES;

/**
 * The type is made a number, so "1" and 1 are the same to subscribers; other members pass through
 * unchecked.
 */
const Message = v.looseObject({ msgType: v.pipe(v.unknown(), v.transform(Number)) });
export type PazaryeriSocketMessage = v.InferOutput<typeof Message>;

/**
 * Milliseconds between pings, and so also the longest wait before a new attempt after a drop.
 */
const KEEP_ALIVE = 15_000;

/** Ends the socket that is open or being opened. */
let current: AbortController | undefined;
let socket: Socket | undefined;

const keepAlive = createTimer(() => (socket ? socket.send('ping') : init()));

function address(): string {
  // The name is encoded since it may hold characters with a meaning in a query: "a&b ç" becomes
  // "a%26b%20%C3%A7".
  const query = [
    `cloudUri=${cloudUri()}`,
    `kullanici_adi=${encodeURIComponent(userText('kullanici_adi'))}`,
    `device_uuid=${userText('deviceUuid')}`,
    `depo_kodu=${userText('varsayilan_kaynak_depo_kodu')}`,
  ];
  return `${socketProtocol(cloudUri())}${cloudUri()}/WSPazaryeriHandler.ashx?${query.join('&')}`;
}

/**
 * Announces nothing: once the signal is aborted `become` returns early, which is why `socket` is
 * cleared here.
 */
function close(): void {
  keepAlive.stop();
  current?.abort();
  current = undefined;
  socket = undefined;
}

function init(): void {
  close();
  current = new AbortController();
  // Held by this attempt's callbacks, so a late result is judged by its own signal and can't
  // replace a newer socket.
  const { signal } = current;
  const become = (opened?: Socket) => {
    if (signal.aborted) return;
    socket = opened;
    onPazaryeriSocketEvent.publish({ msgType: opened ? CONNECTED : DISCONNECTED });
  };
  const onMessage = (text: string) => {
    // Text that is no JSON, such as the answer to a ping, is dropped.
    const message = read(json(Message), text);
    if (message) onPazaryeriSocketEvent.publish(message);
  };
  // The rejection handler calls `become` without an argument; given the error, it would take it
  // for an opened socket.
  openSocket(address(), { signal, onMessage, onClose: () => become() }).then(become, () =>
    become(),
  );
  keepAlive.start(KEEP_ALIVE);
}

/** Passes on what the back office says of orders, and connects again until it is closed. */
export const PazaryeriSocket = {
  init,
  close,
  get isOpen(): boolean {
    return socket !== undefined;
  },
};
