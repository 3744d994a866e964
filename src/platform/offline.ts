const WORKER = '/sw.js';

/**
 * Brings in a version that was fetched during an earlier run. Only by the one tab that may run, and
 * before anything is open: a running page would lose the code of screens that it has not loaded yet.
 * True: the page reloads.
 */
export async function takeNewVersion(): Promise<boolean> {
  const registration = await navigator.serviceWorker?.getRegistration();
  if (!registration?.waiting) return false;
  const taken = new Promise<void>((resolve) => {
    navigator.serviceWorker.addEventListener('controllerchange', () => resolve(), { once: true });
  });
  registration.waiting.postMessage({ type: 'SKIP_WAITING' });
  await Promise.race([taken, new Promise((resolve) => setTimeout(resolve, 3000))]);
  location.reload();
  return true;
}

/** Milliseconds between two tries. What the first has fetched, the next need not fetch again. */
const AGAIN = 30_000;

/** Keeps the whole application on the device, screens that were never opened included. */
export function keepApplication(): void {
  const workers = navigator.serviceWorker;
  if (!workers) return;
  const keep = () =>
    workers.register(WORKER).catch((error: unknown) => {
      console.warn('The application is not kept for offline use', error);
    });
  void keep();
  // A connection that fails in the middle of it leaves no worker, and says so to nobody.
  const tries = setInterval(keep, AGAIN);
  void workers.ready.then(() => clearInterval(tries));
}
