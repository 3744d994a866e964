import * as v from 'valibot';
import { parsePayload } from '../../base/payload';
import { read } from '../../base/schemas';
import { GLOBAL_EVENTS } from '../../domain/events';
import { glbPelmorUser } from '../../domain/user';
import { FLAG_ACTIVITY_NEW_TASK, startActivity } from '../../platform/intents';
import { terminal_hareket_log } from '../../store/documents/terminalLog';
import { type IntentKey, RequestKeys, ResultKeys } from './actions';
import {
  errorsOf,
  noAnswer,
  PavoPayReply,
  type PavoPayResult,
  refusal,
  TIMEOUT,
  type Transport,
  UNKNOWN_ERROR,
} from './protocol';

/** The app gets this many times the time-out over HTTPS. A limit it needs: it can be closed unanswered. */
const TIMEOUT_FACTOR = 3;

const Received = v.object({
  action: v.string(),
  sender: v.optional(v.string()),
  extras: v.optional(v.unknown()),
});
const Ordered = v.object({ OrderNo: v.string() });

export type Answer = PavoPayResult<PavoPayReply>;

const UNREADABLE = 'Tanımsız Hata!';

/** An intent carries the data as JSON text; what is no JSON stays as it came. */
function replyOf(extras: unknown): PavoPayReply | undefined {
  const sent = read(PavoPayReply, extras);
  return sent && { ...sent, Data: parsePayload(sent.Data) ?? sent.Data };
}

export function GetErrorMessage(extras: unknown): string {
  const reply = replyOf(extras);
  return reply ? (errorsOf(reply)[0] ?? '') : UNREADABLE;
}

/** Nothing for the late or repeated reply about another sale than that of `request`. */
function resultOf(extras: unknown, request?: unknown): Answer | undefined {
  const reply = replyOf(extras);
  if (!reply) return noAnswer(UNREADABLE);
  const [asked, about] = [request, reply.Data].map((sale) => read(Ordered, sale)?.OrderNo);
  if (asked && about && asked !== about) return undefined;
  return reply.HasError
    ? { ...refusal(GetErrorMessage(reply) || UNKNOWN_ERROR), ErrorCode: reply.ErrorCode }
    : { status: true, data: reply };
}

/** Any app can send an intent: what answers a `request` has to come from the `app` that got it. */
export function onReply(
  action: string,
  take: (answer: Answer) => void,
  signal: AbortSignal,
  asked?: { app: string; request: unknown },
): void {
  GLOBAL_EVENTS.onIntentReceived.subscribe((data) => {
    const intent = read(Received, data);
    if (intent?.action !== action || (asked && intent.sender !== asked.app)) return;
    const answer = resultOf(intent.extras, asked?.request);
    if (answer) take(answer);
  }, signal);
}

/** An intent has one extra: the first member of the request. */
export function SendIntent(app: string, key: IntentKey, request: object, timeout: number) {
  const action = RequestKeys[key];
  const [name, member]: [string, unknown] = Object.entries(request)[0] ?? ['', {}];
  const extras = { [name]: JSON.stringify(member) };
  const waiting = new AbortController();
  const { signal } = waiting;

  return new Promise<Answer>((resolve) => {
    const limit = AbortSignal.timeout(TIMEOUT_FACTOR * timeout);
    limit.addEventListener('abort', () => resolve(noAnswer(TIMEOUT)), { signal });
    GLOBAL_EVENTS.onIntentReceived.subscribe(
      (data) => void terminal_hareket_log('PAVOPAY_INTENT_RESPONSE', { data }),
      signal,
    );
    onReply(ResultKeys[key], resolve, signal, { app, request: member });

    const flags = [FLAG_ACTIVITY_NEW_TASK];
    startActivity({ action, package: app, type: 'application/json', flags, extras }).then(
      () => {
        const data = { action, extras };
        void terminal_hareket_log('PAVOPAY_INTENT_REQUEST', { data: JSON.stringify(data) });
        GLOBAL_EVENTS.onIntentSent.publish({ data });
      },
      () => resolve(noAnswer(UNKNOWN_ERROR)),
    );
  }).finally(() => waiting.abort());
}

/** The terminal's app on this very handheld. It needs no pairing. */
export const PavoPayIntent = (app: string): Transport => ({
  app,
  terminal: () => glbPelmorUser.deviceUuid,
  pair: () => Promise.resolve({ status: true, data: 'OK' }),
  send: async ({ intent, timeout }, request) =>
    intent
      ? SendIntent(app, intent, request, timeout)
      : refusal('Bu işlem yalnızca ağdaki bir PavoPay cihazında yapılabilir.'),
});
