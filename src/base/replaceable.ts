/*
 * A company's script may put its own in place of an operation that is made here, and of those of a
 * document. Any other refuses it.
 */

/** An operation in whose place a script may put its own. Whoever calls it calls the one that counts. */
export interface Replaceable<Args extends unknown[], Answer> {
  (...args: Args): Answer;
  readonly standard: (...args: Args) => Answer;
  current: (...args: Args) => Answer;
}

export function replaceable<Args extends unknown[], Answer>(
  standard: (...args: Args) => Answer,
): Replaceable<Args, Answer> {
  const operation: Replaceable<Args, Answer> = Object.assign(
    (...args: Args) => operation.current(...args),
    { standard, current: standard },
  );
  return operation;
}

/** A script has tried to change what is not its to change. */
export class Unchangeable extends TypeError {}

export const isReplaceable = (value: unknown): value is Replaceable<unknown[], unknown> =>
  typeof value === 'function' && 'standard' in value;
