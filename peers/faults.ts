/** How the back office is told to misbehave. */
export interface Fault {
  /** The service method; every method when left out. */
  method?: string;
  /** Only requests of this data type or upload step. */
  veri_tipi?: number;
  /**
   * slow: answers after `ms`. drop: hangs up. drop-after: does the work, then hangs up. fail: the web
   * server's own error page. nonsense: an unreadable reply. status: the service's reply with this
   * `status`, nothing done. refuse: sends back the first `count` documents or records, all when left out.
   */
  kind: 'slow' | 'drop' | 'drop-after' | 'fail' | 'nonsense' | 'status' | 'refuse';
  /** How many requests it hits; 1 when left out. */
  times?: number;
  /** How many it lets pass before. */
  after?: number;
  ms?: number;
  status?: number;
  count?: number;
}

export function createFaults() {
  let faults: (Fault & { times: number; after: number })[] = [];
  return {
    add(more: readonly Fault[]) {
      faults.push(...more.map((fault) => ({ times: 1, after: 0, ...fault })));
    },
    clear() {
      faults = [];
    },
    /** The fault that this request meets, if any. */
    next(method: string, veri_tipi: unknown): Fault | undefined {
      const fault = faults.find(
        (one) =>
          (one.method ?? method) === method &&
          (one.veri_tipi === undefined || one.veri_tipi === veri_tipi),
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
