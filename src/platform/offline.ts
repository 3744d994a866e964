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

/** Keeps the whole application on the device, screens that were never opened included. */
export async function keepApplication(): Promise<void> {
  try {
    await navigator.serviceWorker?.register(WORKER);
  } catch (error) {
    console.warn('The application is not kept for offline use', error);
  }
}
