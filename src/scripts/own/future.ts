interface Settlers<T> {
  /** What follows gets all the values. */
  resolve(value: T, ...more: unknown[]): void;
  reject(reason?: unknown): void;
}

/** A promise as scripts know it. What follows from it by `then` is one too. */
export class Deferred<T> extends Promise<T> {
  /** A promise itself has one value. */
  more: readonly unknown[] = [];

  // biome-ignore lint/suspicious/noThenProperty: a promise has one
  override then<Kept = T, Broken = never>(
    kept?: ((value: T, ...more: unknown[]) => Kept | PromiseLike<Kept>) | null,
    broken?: ((reason: unknown) => Broken | PromiseLike<Broken>) | null,
  ): Promise<Kept | Broken> {
    return super.then(kept && ((value) => kept(value, ...this.more)), broken);
  }
  done(fn: (value: T, ...more: unknown[]) => void): this {
    this.then(fn).catch(console.error);
    return this;
  }
  fail(fn: (reason: unknown) => void): this {
    this.catch(fn).catch(console.error);
    return this;
  }
  always(fn: (outcome: unknown, ...more: unknown[]) => void): this {
    this.then(fn, fn).catch(console.error);
    return this;
  }
}

/** A promise for scripts, which can be settled from outside too. What `fn` throws reaches the caller. */
export function Future<T>(
  fn?: (resolve: Settlers<T>['resolve'], reject: Settlers<T>['reject']) => void,
): Deferred<T> & Settlers<T> {
  const settlers: Settlers<T> = { resolve() {}, reject() {} };
  let isSettled = false;
  const deferred = new Deferred<T>((resolve, reject) => {
    const once = (settle: () => void) => {
      if (!isSettled) settle();
      isSettled = true;
    };
    settlers.resolve = (value, ...more) =>
      once(() => {
        deferred.more = more;
        resolve(value);
      });
    settlers.reject = (reason) => once(() => reject(reason));
  });
  fn?.(settlers.resolve, settlers.reject);
  return Object.assign(deferred, settlers);
}
