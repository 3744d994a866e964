/** Runs tasks one at a time, in the order they were added. */
export class Queue {
  private last: Promise<unknown> = Promise.resolve();
  private waiting = 0;

  /** A task that fails rejects its own promise; later tasks still run. */
  add<T>(work: () => Promise<T>): Promise<T> {
    const done = this.last.then(work);
    const ended = () => {
      this.waiting -= 1;
    };
    this.waiting += 1;
    this.last = done.then(ended, ended);
    return done;
  }

  /** For a task that takes no time: it runs at once, unless there are others. */
  addShort(work: () => void): void {
    if (this.waiting === 0) work();
    else this.add(async () => work()).catch(console.error);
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
