import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { isDeviceFull } from '../platform/database';
import { showAlert } from './dialogs';

/** What the user is told of a failure that nobody expected. */
export const unexpectedText = (error: unknown): string =>
  isDeviceFull(error) ? ceviriGetir(words.deviceFull) : 'Tanımlanamayan bir hata oluştu!';

export interface Guarded<Args extends unknown[], Result> {
  /** Resolves with undefined when the call was ignored or the action failed. */
  (...args: Args): Promise<Result | undefined>;
  readonly running: boolean;
}

/**
 * Ignores calls while the action runs, such as the second tap of two, and shows an unexpected failure.
 * `changed` is called when it begins and ends: pass `page.redraw` if the page draws `running`.
 */
export function oneAtATime<Args extends unknown[], Result>(
  action: (...args: Args) => Result | Promise<Result>,
  changed?: () => void,
): Guarded<Args, Result> {
  const run = async (...args: Args) => {
    if (guarded.running) return undefined;
    guarded.running = true;
    try {
      changed?.();
      return await action(...args);
    } catch (error) {
      console.error(error);
      void showAlert(unexpectedText(error));
      return undefined;
    } finally {
      guarded.running = false;
      changed?.();
    }
  };
  const guarded = Object.assign(run, { running: false });
  return guarded;
}
