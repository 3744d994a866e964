interface Settlers<T> {
  resolve(value: T): void;
  reject(reason?: unknown): void;
}

export interface Deferred<T> extends Promise<T>, Settlers<T> {
  done(fn: (value: T) => void): Deferred<T>;
  always(fn: (outcome: unknown) => void): Deferred<T>;
}

/** A promise for scripts, which can be settled from outside too. What `fn` throws reaches the caller. */
export function Future<T>(
  fn?: (resolve: Settlers<T>['resolve'], reject: Settlers<T>['reject']) => void,
): Deferred<T> {
  const settlers: Settlers<T> = { resolve() {}, reject() {} };
  const promise = new Promise<T>((resolve, reject) => Object.assign(settlers, { resolve, reject }));
  const deferred: Deferred<T> = Object.assign(promise, settlers, {
    done(next: (value: T) => void) {
      promise.then(next, () => {});
      return deferred;
    },
    always(next: (outcome: unknown) => void) {
      promise.then(next, next);
      return deferred;
    },
  });
  fn?.(settlers.resolve, settlers.reject);
  return deferred;
}
