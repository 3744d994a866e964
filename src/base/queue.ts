/** Runs tasks one at a time, in the order they were added. */
export class Queue {
  private last: Promise<unknown> = Promise.resolve();

  /** A task that fails rejects its own promise; later tasks still run. */
  add<T>(work: () => Promise<T>): Promise<T> {
    const done = this.last.then(work);
    this.last = done.catch(() => undefined);
    return done;
  }

  /** Resolves when the queue is empty, tasks added meanwhile included. */
  async idle(): Promise<void> {
    let awaited: unknown;
    while (awaited !== this.last) {
      awaited = this.last;
      await awaited;
    }
  }
}
