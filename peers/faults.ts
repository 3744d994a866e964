import * as v from 'valibot';
import { fold } from '../src/base/text';

/** How a stand-in is told to misbehave. */
export const Fault = v.object({
  /** The service method; every method when left out. */
  method: v.optional(v.string()),
  /** Only requests of this data type or upload step. */
  veri_tipi: v.optional(v.number()),
  /**
   * slow: answers after `ms`. drop: hangs up. drop-after: does the work, then hangs up. fail: the web
   * server's own error page. nonsense: an unreadable reply. status: the service's reply with this
   * `status`, nothing done. first-page: takes no notice of the page that is asked for. refuse: sends back
   * the first `count` documents or records, all when left out. copied: does the work, but its reply is lost;
   * a browser then sends the request again by itself, and that copy is refused with `status`. halfway: takes the
   * first `count` records, breaks down, and answers with `status`.
   */
  kind: v.picklist([
    'slow',
    'drop',
    'drop-after',
    'fail',
    'nonsense',
    'status',
    'first-page',
    'refuse',
    'copied',
    'halfway',
  ]),
  /** Only requests that hold this text: all of them, until they come without it. */
  marked: v.optional(v.string()),
  /** How many requests it hits; 1 when left out. */
  times: v.optional(v.number()),
  /** How many it lets pass before. */
  after: v.optional(v.number()),
  ms: v.optional(v.number()),
  status: v.optional(v.number()),
  count: v.optional(v.number()),
});
export type Fault = v.InferOutput<typeof Fault>;

export type Faults = ReturnType<typeof createFaults>;

export function createFaults() {
  let faults: (Fault & { times: number; after: number })[] = [];
  return {
    add(more: readonly Fault[]) {
      const usual = ({ marked }: Fault) => (marked === undefined ? 1 : Number.POSITIVE_INFINITY);
      faults.push(...more.map((fault) => ({ times: usual(fault), after: 0, ...fault })));
    },
    /** The office is well again. */
    end(): void {
      faults = [];
    },
    pending: (): readonly Fault[] => faults,
    /** The fault that this request meets, if any. */
    next(method: string, veri_tipi: unknown, contents = ''): Fault | undefined {
      const fault = faults.find(
        (one) =>
          (one.method ?? method) === method &&
          (one.veri_tipi === undefined || one.veri_tipi === veri_tipi) &&
          // Terminals write notes in capitals.
          (!one.marked || fold(contents).includes(fold(one.marked))),
      );
      if (!fault) return undefined;
      if (fault.after > 0) {
        fault.after--;
        return undefined;
      }
      fault.times--;
      faults = faults.filter((one) => one.times > 0);
      return fault;
    },
  };
}
