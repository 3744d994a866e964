interface Settlers<T> {
  resolve(value: T): void;
  reject(reason?: unknown): void;
}

/** A promise as scripts know it. What follows from it by `then` is one too. */
export class Deferred<T> extends Promise<T> {
  done(fn: (value: T) => void): this {
    this.then(fn).catch(console.error);
    return this;
  }
  always(fn: (outcome: unknown) => void): this {
    this.then(fn, fn).catch(console.error);
    return this;
  }
}

/** A promise for scripts, which can be settled from outside too. What `fn` throws reaches the caller. */
export function Future<T>(
  fn?: (resolve: Settlers<T>['resolve'], reject: Settlers<T>['reject']) => void,
): Deferred<T> & Settlers<T> {
  const settlers: Settlers<T> = { resolve() {}, reject() {} };
  const deferred = new Deferred<T>((resolve, reject) =>
    Object.assign(settlers, { resolve, reject }),
  );
  fn?.(settlers.resolve, settlers.reject);
  return Object.assign(deferred, settlers);
}
