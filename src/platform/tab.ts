import { hasBridge } from './bridge';

const PATIENCE = 2_000;
const MINUTE = 60_000;

/**
 * Takes the one place that the terminal has on this device, until the page goes. False: another tab
 * has it. A page that is just being reloaded gives it up within moments.
 */
export async function becomeOnlyTab(): Promise<boolean> {
  const patience = AbortSignal.timeout(PATIENCE);
  return new Promise((resolve, reject) => {
    navigator.locks
      .request('terminal', { signal: patience }, () => {
        resolve(true);
        return new Promise(() => {});
      })
      .catch((error) => (patience.aborted ? resolve(false) : reject(error)));
  });
}

/** Ends when the tab that has the place is gone. */
export async function otherTabGone(): Promise<void> {
  await navigator.locks.request('terminal', () => {});
}

const stay = (event: Event): void => event.preventDefault();

/** What would be lost with the page. */
const guards = new Set<unknown>();
let whenFree: (() => void)[] = [];

export const isPageGuarded = (): boolean => guards.size > 0;

/** Has the browser ask before the page is closed or loaded anew, as long as that would lose work. */
export function guardPage(isGuarded: boolean, work: unknown = 'document'): void {
  if (isGuarded) guards.add(work);
  else guards.delete(work);
  globalThis.onbeforeunload = isPageGuarded() ? stay : null;
  if (isPageGuarded()) return;
  const waiting = whenFree;
  whenFree = [];
  for (const fn of waiting) fn();
}

/** Work that must come to its end, such as a payment. */
export async function guarded<T>(work: () => Promise<T>): Promise<T> {
  guardPage(true, work);
  try {
    return await work();
  } finally {
    guardPage(false, work);
  }
}

/** Runs at once, or as soon as nothing would be lost with the page. */
export function oncePageIsFree(fn: () => void): void {
  if (isPageGuarded()) whenFree.push(fn);
  else fn();
}

/** The application itself loads the page anew. */
export function releasePage(): void {
  globalThis.onbeforeunload = null;
}

/** Whether this browser can keep the databases at all. */
export const canStore = (): boolean =>
  isSecureContext && 'locks' in navigator && 'getDirectory' in (navigator.storage ?? {});

/** Asks the browser not to clear the data when space runs short. False: it may. */
export async function keepStorage(): Promise<boolean> {
  const isKept = await navigator.storage.persist?.().catch(() => false);
  // What a shell keeps is its own affair, and that of the device's settings.
  return isKept === true || hasBridge();
}

/** Calls when a new day has begun, or as soon as the page is in view again after that. */
export function onNewDay(fn: () => void, signal: AbortSignal): void {
  let day = new Date().toDateString();
  const look = () => {
    const today = new Date().toDateString();
    if (today === day || document.hidden) return;
    day = today;
    fn();
  };
  document.addEventListener('visibilitychange', look, { signal });
  const timer = setInterval(look, MINUTE);
  signal.addEventListener('abort', () => clearInterval(timer), { once: true });
}

/** Calls whenever the page goes out of view: from then on it may be ended without warning. */
export function onHidden(fn: () => void, signal?: AbortSignal): void {
  document.addEventListener('visibilitychange', () => document.hidden && fn(), {
    ...(signal && { signal }),
  });
}
