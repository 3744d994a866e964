import { once } from 'node:events';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import * as v from 'valibot';
import { parsePayload } from '../../src/base/payload';
import { selfSigned } from '../certificate';
import { catching, readBody, sendJson } from '../http';
import { action, type StandIn } from '../standIn';
import { deviceOperations } from './device';
import { PAYMENT_APP, SERIAL_NUMBER, TERMINAL_IP } from './identity';
import { createSales, type Operation, type Reply, refuse, type Tender } from './sales';
import { terminalSection } from './section';

const ACTION = 'pavopay.intent.action.';
const NEW_TASK = 0x10000000;
const WRONG_TIME = 'Pos ve harici cihaz zaman uyuşmazlığı. Tolerans aralığı 300 saniyedir.';

const Request = v.looseObject({
  TransactionHandle: v.object({
    SerialNumber: v.string(),
    TransactionDate: v.pipe(v.string(), v.regex(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.000000$/)),
    TransactionSequence: v.number(),
    Fingerprint: v.pipe(v.string(), v.length(20)),
  }),
});

const Intent = v.object({
  action: v.string(),
  package: v.literal(PAYMENT_APP.package),
  type: v.literal('application/json'),
  flags: v.strictTuple([v.literal(NEW_TASK)]),
  extras: v.pipe(v.record(v.string(), v.string()), v.entries(1)),
});

/** The next payment or void is done, but this is what goes back. */
const MISHAPS = {
  silence: () => [],
  twice: (reply: Reply) => [reply, reply],
  nonsense: () => [undefined],
  /** An error after the fact. */
  jammed: () => [refuse('Kağıt bitti.')],
  /** Only a question about the sale tells how it was paid. */
  brief: ({ Data, ...reply }: Reply) => [{ ...reply, Data: { ...Data, AddedPayments: undefined } }],
  /** Likewise, of cash only what was given. */
  given: ({ Data, ...reply }: Reply) => {
    const CashPayment = { GivenAmount: 400 };
    const given = {
      StatusId: 2,
      PaymentTypeId: 1,
      PaymentMediatorId: 1,
      PaymentAmount: 400,
      CashPayment,
    };
    return [{ ...reply, Data: { ...Data, AddedPayments: [given] } }];
  },
} satisfies Record<string, (reply: Reply) => (Reply | undefined)[]>;
export type Mishap = keyof typeof MISHAPS;

/** A payment terminal on a port of its own, and as an app on the stand-in handheld. */
export function createPaymentTerminal() {
  let present: ((tender: Tender) => void) | undefined;
  let prepared: Tender | undefined;
  let mishap: Mishap | undefined;
  let sequence = 0;

  function customer(): Promise<Tender> {
    const tender = prepared;
    prepared = undefined;
    return new Promise((resolve) => {
      if (tender) resolve(tender);
      else present = resolve;
    });
  }
  let serialNumber = SERIAL_NUMBER;
  let isStrict = true;
  let isOnTime = true;
  let sales = createSales(customer);
  const others = new Map<string, typeof sales>();
  const operations = () => [
    ...sales.operations,
    ...deviceOperations(serialNumber, () => sales.waiting() && tender('decline')),
  ];

  /** What goes back: as a rule one reply. */
  async function serve({ name, run }: Operation, sale: unknown): Promise<(Reply | undefined)[]> {
    let reply: Reply;
    try {
      reply = await run(sale);
    } catch (error) {
      if (!v.isValiError(error)) throw error;
      reply = refuse(`Geçersiz istek: ${v.summarize(error.issues)}`);
    }
    if (!mishap || !['CompleteSale', 'CurrentSale', 'CancelSale'].includes(name)) return [reply];
    const replies = MISHAPS[mishap](reply);
    mishap = undefined;
    return replies;
  }

  const overHttps = catching(async (request, response) => {
    const operation = operations().find(({ name }) => request.url === `/${name}`);
    const body = v.safeParse(Request, await readBody(request));
    if (!operation || !body.success) return sendJson(response, 400, refuse('Geçersiz istek.'));
    const { TransactionHandle: handle, ...members } = body.output;
    const send = (reply: Reply) =>
      sendJson(response, 200, {
        ...reply,
        TransactionHandle: { ...handle, TransactionSequence: sequence },
      });

    if (isStrict && handle.SerialNumber !== serialNumber) return send(refuse('Cihaz bulunamadı.'));
    if (!isOnTime) return send(refuse(WRONG_TIME));
    if (handle.TransactionSequence <= sequence)
      return send(refuse('İşlem sırası numarası hatası.'));
    sequence = handle.TransactionSequence;
    const replies = await serve(operation, members[operation.member ?? 'Sale']);
    if (replies[0]) await send(replies[0]);
    else if (replies.length > 0) response.end('<html>');
  });

  const asApp = catching(async (request, response) => {
    const intent = v.safeParse(Intent, await readBody(request));
    const operation = operations().find(
      (it) => intent.success && intent.output.action === ACTION + it.action,
    );
    if (!intent.success || !operation) return sendJson(response, 400, []);
    const replies = await serve(
      operation,
      parsePayload(intent.output.extras[operation.member ?? 'Sale']),
    );
    const intents = replies.map((reply) => ({
      action: `${intent.output.action}.result`,
      extras: reply ? { ...reply, Data: JSON.stringify(reply.Data) } : { Data: '<html>' },
    }));
    await sendJson(response, 200, intents);
  });

  /** The customer pays, or does not: for the sale that waits, else for the next. */
  function tender(means: Tender, next?: Mishap): void {
    mishap = next;
    prepared = present ? undefined : means;
    present?.(means);
    present = undefined;
  }

  const standIn: StandIn = {
    routes: { [PAYMENT_APP.url]: asApp },
    actions: () => ({
      tender: action(
        v.object({
          means: v.picklist(['card', 'cash', 'decline']),
          reply: v.optional(v.literal('nonsense')),
        }),
        ({ means, reply }) => sales.waiting() && tender(means, reply),
      ),
    }),
    sections: () => [terminalSection(sales.ledger, sales.waiting())],
    reset() {
      tender('decline');
      prepared = undefined;
      sales = createSales(customer);
    },
  };

  return {
    ...standIn,
    ledger: () => sales.ledger,
    isWaiting: () => sales.waiting() !== undefined,
    tender,
    /**
     * Another terminal takes its place, or it comes back. Each has its own sales. One that is not strict answers
     * also when it is called by another's name.
     */
    exchange(by: string, strict = true) {
      isStrict = strict;
      others.set(serialNumber, sales);
      serialNumber = by;
      sales = others.get(by) ?? createSales(customer);
    },
    /** The next customer has not made up his mind. */
    hesitate() {
      prepared = mishap = undefined;
    },
    /** The end of its day: it forgets what it has sold. */
    closeDay: () => sales.closeDay(),
    /** Its clock and that of who talks to it are too far apart, or no longer. */
    setClock(isRight: boolean) {
      isOnTime = isRight;
    },
    /** As if another device had talked to it. */
    skipSequence() {
      sequence += 40;
    },
    /** Opens its port; `target` is how the relay reaches it, pinned to a certificate of its own. */
    async listen() {
      const tls = await selfSigned('terminal.invalid');
      const server = createServer(tls, overHttps);
      await once(server.listen(0, '127.0.0.1'), 'listening');
      const address = `https://127.0.0.1:${(server.address() as AddressInfo).port}`;
      return {
        server,
        target: { origin: `https://${TERMINAL_IP}:4568`, address, certificate: tls.cert },
      };
    },
  };
}
