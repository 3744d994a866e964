const WORKER = '/sw.js';

/** Milliseconds that a start waits for a newer build. */
const PATIENCE = 3000;

/**
 * Brings in a version that was fetched during an earlier run. Only by the one tab that may run, and
 * before anything is open. True: the page reloads. What doesn't take over in time leaves this start to the
 * build that runs: a reload would only meet it again.
 */
export async function takeNewVersion(): Promise<boolean> {
  const registration = await navigator.serviceWorker?.getRegistration();
  if (!registration?.waiting) return false;
  const taken = new Promise<boolean>((resolve) => {
    const take = () => resolve(true);
    navigator.serviceWorker.addEventListener('controllerchange', take, { once: true });
    setTimeout(resolve, PATIENCE, false);
  });
  registration.waiting.postMessage({ type: 'SKIP_WAITING' });
  if (!(await taken)) return false;
  location.reload();
  return true;
}

/** Once it has all files, or has given up. */
async function isInstalled(installing: ServiceWorker): Promise<boolean> {
  await new Promise((resolve) =>
    installing.addEventListener('statechange', resolve, { once: true }),
  );
  return installing.state !== 'redundant';
}

/** Fetches a newer build, if the server has one. True: one waits for the next start. */
export async function fetchNewVersion(): Promise<boolean> {
  const registration = await navigator.serviceWorker?.getRegistration();
  if (!registration) return false;
  try {
    await registration.update();
  } catch (error) {
    if (!registration.waiting) throw error;
  }
  const { installing } = registration;
  if (installing && !(await isInstalled(installing))) {
    throw new Error('The new build was not fetched whole');
  }
  // The very first worker waits too, for a moment, but it brings the build that runs.
  const isWaiting = registration.waiting !== null && registration.active !== null;
  // One that has taken over too late for this start waits no more.
  return isWaiting || isReplaced();
}

/** Whether the code of screens comes from the device. */
export const hasApplication = (): boolean => navigator.serviceWorker?.controller != null;

/** The script and the style sheet that the running build starts with: each build has another pair. */
const ownFiles = (): string[] =>
  ['script[type=module]', 'link[rel=stylesheet][href^="/assets/"]'].flatMap((selector) => {
    const element = document.querySelector(selector);
    return element?.getAttribute('src') ?? element?.getAttribute('href') ?? [];
  });

/** Whether a restart would bring another build than the one that runs. */
export async function isReplaced(): Promise<boolean> {
  const own = ownFiles();
  try {
    // The screen stays covered meanwhile.
    const reply = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(10_000) });
    const page = await reply.text();
    return reply.ok && own.some((file) => !page.includes(file));
  } catch {
    return false;
  }
}

/** Each build has a cache, and they are listed as they were made. No page runs from an earlier one. */
async function dropEarlierBuilds(): Promise<void> {
  // A hard reload brings a page from the server, and its build may have been kept in part only.
  if (!hasApplication()) return;
  const own = ownFiles();
  const names = await caches.keys();
  const isOwn = await Promise.all(
    names.map(async (cacheName) => {
      const found = await Promise.all(own.map((file) => caches.match(file, { cacheName })));
      return !found.includes(undefined);
    }),
  );
  for (const cacheName of names.slice(0, Math.max(isOwn.indexOf(true), 0))) {
    const registration = await navigator.serviceWorker.getRegistration();
    // An earlier build that the server has gone back to takes the cache that it had.
    if (registration?.installing || registration?.waiting) return;
    await caches.delete(cacheName);
  }
}

/** Milliseconds between two tries. What the first has fetched, the next need not fetch again. */
const AGAIN = 30_000;
/** Bytes. The application takes fewer. */
const ROOM = 6_000_000;

/** Tries it: what a browser says of free space is the same on every device. */
async function hasRoom(): Promise<boolean> {
  const name = 'room';
  try {
    await (await caches.open(name)).put('/room', new Response(new Uint8Array(ROOM)));
    return true;
  } catch {
    return false;
  } finally {
    await caches.delete(name).catch(console.warn);
  }
}

/** Keeps the whole application on the device, screens that were never opened included. `onFull` is called once. */
export function keepApplication(onFull: () => void): void {
  const workers = navigator.serviceWorker;
  if (!workers) return;
  let isAsked = false;
  const keep = async () => {
    try {
      const { active, installing } = await workers.register(WORKER);
      // The build that is kept opens offline, also where a newer one finds no room.
      if (active || !installing || (await isInstalled(installing))) return;
    } catch (error) {
      console.warn('The application is not kept for offline use', error);
    }
    // Once: on a bad connection it would write as much with every try.
    if (isAsked) return;
    isAsked = true;
    if (!(await hasRoom())) onFull();
  };
  void keep();
  // A connection that fails in the middle of it leaves no worker, and says so to nobody.
  const tries = setInterval(keep, AGAIN);
  void workers.ready.then(() => clearInterval(tries));
  dropEarlierBuilds().catch(console.warn);
}
