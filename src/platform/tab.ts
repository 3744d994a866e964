import { hasBridge } from './bridge';

const PATIENCE = 2_000;
const SECOND = 1_000;
const MINUTE = 60 * SECOND;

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

/**
 * Calls when a new day has begun, or as soon after that as the page is in view and nothing is in the way. Days that
 * have passed meanwhile are one.
 */
export function onNewDay(fn: () => void, signal?: AbortSignal, isFree = () => true): void {
  let day = new Date().toDateString();
  let next: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    clearTimeout(next);
    const today = new Date().toDateString();
    const isDue = today !== day && !document.hidden;
    const isTold = isDue && isFree();
    // Out of view it sleeps, until it is seen again.
    if (!document.hidden) next = setTimeout(look, isDue && !isTold ? SECOND : MINUTE);
    if (!isTold) return;
    day = today;
    fn();
  };
  look();
  document.addEventListener('visibilitychange', look, { ...(signal && { signal }) });
  signal?.addEventListener('abort', () => clearTimeout(next), { once: true });
}

/** Calls whenever the page goes out of view: from then on it may be ended without warning. */
export function onHidden(fn: () => void, signal?: AbortSignal): void {
  document.addEventListener('visibilitychange', () => document.hidden && fn(), {
    ...(signal && { signal }),
  });
}
