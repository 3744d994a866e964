import * as v from 'valibot';
import { parsePayload } from '../../base/payload';
import { read } from '../../base/schemas';
import { GLOBAL_EVENTS } from '../../domain/events';
import { FLAG_ACTIVITY_NEW_TASK, startActivity } from '../../platform/intents';
import { terminal_hareket_log } from '../../store/documents/terminalLog';
import {
  errorsOf,
  noAnswer,
  OPERATIONS,
  type Operation,
  PavoPayReply,
  type PavoPayResult,
  PavoSaleResult,
  refusal,
  type SaleRequest,
  TIMEOUT,
  type Transport,
  UNKNOWN_ERROR,
} from './protocol';

export const PACKAGE_NAME = 'tr.com.overtech.overpay_pos';

/** The terminal's app is in front meanwhile and may take its time; but it can be closed unanswered. */
const PATIENCE = 3;

const Received = v.object({ action: v.string(), extras: v.optional(v.unknown()) });

/** Nothing for the late or repeated reply about another sale. */
function resultOf(extras: unknown, { Sale }: SaleRequest): PavoPayResult<PavoPayReply> | undefined {
  const sent = read(PavoPayReply, extras);
  if (!sent) return noAnswer('Tanımsız Hata!');
  const reply = { ...sent, Data: parsePayload(sent.Data) };
  const about = read(PavoSaleResult, reply.Data)?.OrderNo;
  if (about && Sale.OrderNo && about !== Sale.OrderNo) return undefined;
  return reply.HasError
    ? refusal(errorsOf(reply)[0] || UNKNOWN_ERROR)
    : { status: true, data: reply };
}

function SendIntent(operation: Operation, request: SaleRequest) {
  const action = `pavopay.intent.action.${OPERATIONS[operation].action}`;
  const extras = { Sale: JSON.stringify(request.Sale) };
  const waiting = new AbortController();
  const { signal } = waiting;

  return new Promise<PavoPayResult<PavoPayReply>>((resolve) => {
    const limit = AbortSignal.timeout(PATIENCE * OPERATIONS[operation].timeout);
    limit.addEventListener('abort', () => resolve(noAnswer(TIMEOUT)), { signal });
    GLOBAL_EVENTS.onIntentReceived.subscribe((data) => {
      void terminal_hareket_log('PAVOPAY_INTENT_RESPONSE', { data });
      const intent = read(Received, data);
      const result = intent?.action === `${action}.result` && resultOf(intent.extras, request);
      if (result) resolve(result);
    }, signal);

    const flags = [FLAG_ACTIVITY_NEW_TASK];
    startActivity({ action, package: PACKAGE_NAME, type: 'application/json', flags, extras }).then(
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
export const PavoPayIntent: Transport = {
  pair: () => Promise.resolve({ status: true, data: 'OK' }),
  send: SendIntent,
};
