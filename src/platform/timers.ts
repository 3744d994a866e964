import * as v from 'valibot';
import { callBridge, hasBridge, listenBridge } from './bridge';

declare module './bridge' {
  interface BridgeCalls {
    'alarm.set'(args: { id: number; delay: number }): void;
    'alarm.cancel'(args: { id: number }): void;
  }
  interface BridgeEvents {
    alarm: { id: number };
  }
}

/**
 * Work that is done again and again. The time to the next turn runs from the end of the last one,
 * whatever became of it, so that a turn never overlaps another and a failure never ends the series.
 */
export interface Timer {
  /** First turn after one whole period. On a running timer the countdown starts over. */
  start(period: number): void;
  /** A turn that is under way ends undisturbed, and is the last. */
  stop(): void;
}

/** The longest wait that a browser keeps; it takes anything longer for none at all. */
const LONGEST = 2 ** 31 - 1;

export function createTimer(work: () => unknown): Timer {
  let period: number | undefined;
  let working = false;
  let cancel = (): void => {};

  const countDown = (): void => {
    cancel();
    if (period !== undefined && !working) cancel = ringAfter(Math.min(period, LONGEST), turn);
  };
  const turn = async (): Promise<void> => {
    working = true;
    try {
      await work();
    } catch (error) {
      console.error('A repeated task failed', error);
    } finally {
      working = false;
      countDown();
    }
  };

  return {
    start(milliseconds) {
      period = milliseconds;
      countDown();
    },
    stop() {
      period = undefined;
      cancel();
    },
  };
}

/** Ends when the page has nothing to do. */
export const whenIdle = (): Promise<unknown> =>
  new Promise((resolve) => {
    // Not every web view has it.
    if ('requestIdleCallback' in globalThis) requestIdleCallback(resolve);
    else setTimeout(resolve, 200);
  });

/** Ends, with the time, when what has been drawn so far is on the screen. */
export const whenPainted = (): Promise<number> =>
  new Promise((resolve) => {
    const end = () => resolve(performance.now());
    // An urgent task that a frame posts runs as soon as that frame has been painted.
    requestAnimationFrame(() => {
      if ('scheduler' in globalThis) void scheduler.postTask(end, { priority: 'user-blocking' });
      else setTimeout(end);
    });
  });

const alarms = new Map<number, () => void>();
let lastAlarm = 0;

/**
 * Rings once; the function handed back calls it off. A shell's alarm also rings while the screen is
 * off, where a browser puts its timers to sleep.
 */
function ringAfter(delay: number, ring: () => void): () => void {
  let timeout: ReturnType<typeof setTimeout> | undefined;
  if (!hasBridge()) {
    timeout = setTimeout(ring, delay);
    return () => clearTimeout(timeout);
  }

  if (lastAlarm === 0) {
    listenBridge('alarm', v.object({ id: v.number() }), ({ id }) => {
      const due = alarms.get(id);
      alarms.delete(id);
      due?.();
    });
  }
  lastAlarm += 1;
  const id = lastAlarm;
  alarms.set(id, ring);
  callBridge('alarm.set', { id, delay }).catch(() => {
    // A shell without alarms.
    if (alarms.delete(id)) timeout = setTimeout(ring, delay);
  });
  return () => {
    clearTimeout(timeout);
    if (alarms.delete(id)) void callBridge('alarm.cancel', { id }).catch(() => {});
  };
}
