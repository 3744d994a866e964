import * as v from 'valibot';
import { asNumber, asText, json, read } from '../../base/schemas';
import { deviceServiceHost } from '../../base/settings';
import { checkedScript } from '../../base/signature';
import { DEVICE_MSG_TYPES, SOCKET_ADMIN_MSG_TYPES, SOCKET_MESSAGE } from '../../domain/enums';
import { GLOBAL_EVENTS } from '../../domain/events';
import { userText } from '../../domain/user';
import { type Socket as Connection, openSocket } from '../../platform/network/socket';
import { runFunctionBody } from '../../platform/scripts';
import { cloudUri, socketProtocol } from '../request';

/** Milliseconds until opening is given up. */
const PATIENCE = 15_000;

const Exec = json(
  v.object({ msgType: v.literal(SOCKET_ADMIN_MSG_TYPES.EXEC), msgBody: asText, msgId: asNumber }),
);

let connection: Connection | undefined;
let closing: AbortController | undefined;

/** By the back office, which may mark any user so. */
export const isMarkedAsDemo = (): boolean => ['1', 'true'].includes(userText('is_demo'));

const publish = (statusCode: SOCKET_MESSAGE) =>
  GLOBAL_EVENTS.onSocketMessage.publish({ statusCode });

function address(): string {
  const query = Object.entries({
    cloudUri: cloudUri(),
    kullaniciAdi: userText('kullanici_adi'),
    deviceUUID: userText('deviceUuid'),
  }).map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
  const host = deviceServiceHost();
  return `${socketProtocol(host)}${host}/WSHandler.ashx?${query.join('&')}`;
}

/** The answer to a script. The service expects every script to return a promise. */
async function outcome(messageId: number, code: string): Promise<string> {
  const script = await checkedScript(code);
  if (script === undefined) {
    return JSON.stringify({ messageId, status: false, result: 'The script is not signed' });
  }
  try {
    const { returned } = await runFunctionBody(script);
    if (!(returned instanceof Promise)) throw new TypeError('The script returned no promise');
    return JSON.stringify({ messageId, status: true, result: await returned });
  } catch (error) {
    return JSON.stringify({
      messageId,
      status: false,
      result: error instanceof Error ? {} : error,
    });
  }
}

async function receive(from: Connection, text: string): Promise<void> {
  const message = read(Exec, text);
  // On any other connection, whoever is on the way could send code.
  if (!message || !from.secure) return;
  const msgBody = await outcome(message.msgId, message.msgBody);
  Socket.send({ msgType: DEVICE_MSG_TYPES.EXEC_RESULT, msgBody });
}

/** The link over which the device-management service drives this terminal. It never reconnects. */
export const Socket = {
  /** Opens a connection in place of the current one. How that goes is published. */
  async init(): Promise<void> {
    if (isMarkedAsDemo()) return;
    closing?.abort();
    const own = new AbortController();
    closing = own;
    const limit = setTimeout(() => own.abort(), PATIENCE);
    const opening: Promise<Connection> = openSocket(address(), {
      signal: own.signal,
      onMessage: (text) => void opening.then((from) => receive(from, text)).catch(console.error),
      onClose: () => publish(SOCKET_MESSAGE.SOCKET_DISCONNECTED),
    });
    try {
      connection = await opening;
      publish(SOCKET_MESSAGE.SOCKET_CONNECTED);
    } catch {
      if (closing === own) publish(SOCKET_MESSAGE.SOCKET_DISCONNECTED);
    } finally {
      clearTimeout(limit);
    }
  },
  /** Dropped unless the connection is open. */
  send: (message: unknown): void => connection?.send(JSON.stringify(message)),
  getSocket: (): Connection | undefined => connection,
};
