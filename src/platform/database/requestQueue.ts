import type { Steps } from './engine';
import type { Request } from './protocol';

/** One of these for each request. */
export interface Task {
  /** It may be answered while a job in steps pauses. */
  isRead: boolean;
  /** Does the work; `finish` takes the result of `perform` and runs it to its end. */
  run(finish: (result: unknown) => Promise<unknown>): Promise<unknown>;
}

export const isRead = (request: Request): boolean =>
  request.do === 'run' && /^\s*SELECT\b/i.test(request.sql);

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
  const waiting: { isRead: boolean; start(): Promise<void> }[] = [];
  let isBusy = false;

  async function finish(result: unknown): Promise<unknown> {
    if (!isSteps(result)) return result;
    const channel = new MessageChannel();
    try {
      let step = result.next();
      for (; !step.done; step = result.next()) {
        await nextTask(channel);
        while (waiting[0]?.isRead) await waiting.shift()?.start();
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

  return ({ isRead, run }) =>
    new Promise((resolve, reject) => {
      waiting.push({ isRead, start: () => run(finish).then(resolve, reject) });
      if (!isBusy) void work();
    });
}
