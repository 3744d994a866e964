import type { Request } from './protocol';
import type { Steps } from './types';

/**
 * A read may be answered while a job in steps pauses, and a write aside lets the reads behind it pass then.
 * All else keeps its turn.
 */
type Kind = 'read' | 'aside' | 'other';

/** One of these for each request. */
export interface Task {
  kind: Kind;
  /** Does the work; `finish` takes the result of `perform` and runs it to its end. */
  run(finish: (result: unknown) => Promise<unknown>): Promise<unknown>;
}

export function requestKind(request: Request): Kind {
  if (request.do === 'run' && /^\s*SELECT\b/i.test(request.sql)) return 'read';
  return request.do === 'batch' && request.isAside ? 'aside' : 'other';
}

/** Milliseconds that a job waits for the next read: a scan asks one thing after the other. */
const LULL = 10;

const isSteps = (result: unknown): result is Steps<unknown> =>
  Object.prototype.toString.call(result) === '[object Generator]';

/** Lets waiting messages in. A timer would take 4 ms at least. */
const nextTask = ({ port1, port2 }: MessageChannel) =>
  new Promise((resolve) => {
    port1.onmessage = resolve;
    port2.postMessage(0);
  });

/** Starts tasks in the order of their arrival, each when the last has ended or pauses for a read. */
export function createRequestQueue(): (task: Task) => Promise<unknown> {
  const waiting: { kind: Kind; start(): Promise<void> }[] = [];
  let isBusy = false;
  let wake = () => {};

  const nextTurn = () => waiting.findIndex(({ kind }) => kind !== 'aside');

  function nextRead() {
    const at = nextTurn();
    return waiting[at]?.kind === 'read' ? waiting.splice(at, 1)[0] : undefined;
  }

  async function lull(): Promise<void> {
    if (nextTurn() >= 0) return;
    await new Promise<void>((resolve) => {
      wake = resolve;
      setTimeout(resolve, LULL);
    });
  }

  async function finish(result: unknown): Promise<unknown> {
    if (!isSteps(result)) return result;
    const channel = new MessageChannel();
    try {
      let step = result.next();
      for (; !step.done; step = result.next()) {
        await nextTask(channel);
        for (let read = nextRead(); read; read = nextRead()) {
          await read.start();
          await lull();
        }
      }
      return step.value;
    } finally {
      channel.port1.close();
    }
  }

  async function work(): Promise<void> {
    isBusy = true;
    while (waiting.length > 0) await waiting.shift()?.start();
    isBusy = false;
  }

  return ({ kind, run }) =>
    new Promise((resolve, reject) => {
      waiting.push({ kind, start: () => run(finish).then(resolve, reject) });
      wake();
      if (!isBusy) void work();
    });
}
