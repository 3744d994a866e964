/** Work that is done one after the other, in the order in which it came. */
export class Queue {
  private last: Promise<unknown> = Promise.resolve();

  /** Work that fails tells whoever has brought it, and holds up nobody. */
  add<T>(work: () => Promise<T>): Promise<T> {
    const done = this.last.then(work);
    this.last = done.catch(() => undefined);
    return done;
  }

  /** Ends when nothing is left, of what has come meanwhile either. */
  async idle(): Promise<void> {
    let awaited: unknown;
    while (awaited !== this.last) {
      awaited = this.last;
      await awaited;
    }
  }
}
