import { onPazaryeriSocketEvent } from '../../domain/events';
import {
  type CancelledOrder,
  isOk,
  type LineChange,
  PAZARYERI_SERVICE_RESPONSE,
  PazaryeriService,
  type PazaryeriServiceReply,
} from './client';
import { PAZARYERI_SOCKET_MSG_TYPES, type PazaryeriSocketMessage } from './socket';

/*
 * What the marketplace answers over its socket. It stays open while the live list is in the page history.
 */

/* The requests whose answer comes over the socket. */

/** The panel itself gives up after two minutes. */
const PANEL_LIMIT = 125_000;
const CANCEL_LIMIT = 30_000;

/** With neither member, the request was accepted but no message came in time. */
interface Answer {
  heard?: PazaryeriSocketMessage;
  failure?: PazaryeriServiceReply;
}

/** Listens before it asks: the message may overtake the reply, or come although the reply is lost. */
async function askAndListen(
  ask: () => Promise<PazaryeriServiceReply>,
  isAnswer: (message: PazaryeriSocketMessage) => boolean,
  limit: number,
): Promise<Answer> {
  const over = new AbortController();
  const heard = new Promise<Answer>((resolve) => {
    onPazaryeriSocketEvent.subscribe((message) => {
      if (isAnswer(message)) resolve({ heard: message });
    }, over.signal);
  });
  const tooLate = new Promise<Answer>((resolve) => {
    const timer = setTimeout(resolve, limit, {});
    over.signal.addEventListener('abort', () => clearTimeout(timer));
  });
  const replied = ask().then((reply) => (isOk(reply) ? tooLate : { failure: reply }));
  return Promise.race([heard, replied]).finally(() => over.abort());
}

const isDecision = (uuid: string) => (message: PazaryeriSocketMessage) =>
  message.msgType === PAZARYERI_SOCKET_MSG_TYPES.PANEL_DATA && message.messageUUID === uuid;

/** Asks the panel to approve what a message in HTML says. */
export const askPanel = (message: string, uuid: string): Promise<Answer> =>
  askAndListen(() => PazaryeriService.dremlak_onay(message, uuid), isDecision(uuid), PANEL_LIMIT);

/** For a decision that comes when nobody waits for it any more. */
export function onLateDecision(
  uuid: string,
  take: (message: PazaryeriSocketMessage) => unknown,
): void {
  const over = new AbortController();
  onPazaryeriSocketEvent.subscribe((message) => {
    if (!isDecision(uuid)(message)) return;
    over.abort();
    take(message);
  }, over.signal);
}

/** The order comes back as a new one that nobody holds, so it is claimed again. */
export async function cancelLines(
  evrak: CancelledOrder,
  ...changes: LineChange[]
): Promise<PazaryeriServiceReply> {
  const { failure } = await askAndListen(
    () => PazaryeriService.pazaryeri_siparis_iptal(evrak, changes),
    ({ msgType, data }) =>
      msgType === PAZARYERI_SOCKET_MSG_TYPES.NEW_ORDER_RECEIVED &&
      Array.isArray(data) &&
      String(data[0]) === evrak.sip_no &&
      Number(data[1]) === evrak.sip_kaynak,
    CANCEL_LIMIT,
  );
  if (failure) return failure;
  await PazaryeriService.siparis_topla(evrak, true);
  return { status: PAZARYERI_SERVICE_RESPONSE.OK };
}
