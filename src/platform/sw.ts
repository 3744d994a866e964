/*
 * Keeps the build on the device, so that every screen opens without a connection. A newer build waits until the
 * application starts again: nobody loses a page to it.
 */

interface Work extends Event {
  waitUntil(work: Promise<unknown>): void;
}
interface Fetch extends Event {
  readonly request: Request;
  respondWith(reply: Promise<Response>): void;
}
interface BuiltFile {
  readonly url: string;
  /** The beginning of its SHA-256. */
  readonly revision: string;
}
/** What this worker uses of its surroundings, which are no page's. */
declare const self: {
  /** Written in by the build. */
  readonly __WB_MANIFEST: readonly BuiltFile[];
  readonly clients: { claim(): Promise<void> };
  skipWaiting(): Promise<void>;
  addEventListener(type: 'install' | 'activate', listener: (event: Work) => void): void;
  addEventListener(type: 'fetch', listener: (event: Fetch) => void): void;
  addEventListener(type: 'message', listener: (event: MessageEvent) => void): void;
};

const files = self.__WB_MANIFEST;
const PAGE = 'index.html';
const ASSETS = 'assets/';
/** Each build has a cache of its own: a newer one takes no file from a running page. */
const cacheName = files
  .map(({ url, revision }) => (url.startsWith(ASSETS) ? '' : revision))
  .join('');

const isOwn = (url: string): boolean => files.some((file) => file.url === url);

/**
 * The reply, if it is this file. A gateway that wants a sign-in answers with a page of its own, whatever it is
 * asked for: with status 200, and at times with the type of the file.
 */
async function built(
  { url, revision }: BuiltFile,
  reply: Response | undefined,
): Promise<Response | undefined> {
  if (!reply?.ok) return undefined;
  const copy = reply.clone();
  if (url === PAGE) {
    // Proxies write into pages. It is the one that starts this build, and no other.
    const named = (await copy.text()).match(/["'=]\/assets\/[\w.-]+/g);
    return named?.every((it) => isOwn(it.slice(2))) ? reply : undefined;
  }
  const hash = await crypto.subtle.digest('SHA-256', await copy.arrayBuffer());
  return btoa(String.fromCharCode(...new Uint8Array(hash))).startsWith(revision)
    ? reply
    : undefined;
}

async function keepBuild(): Promise<void> {
  const cache = await caches.open(cacheName);
  try {
    for (const file of files) {
      const { url } = file;
      // What an earlier try has fetched, or an earlier build had, is not paid for again.
      if (await built(file, await cache.match(url))) continue;
      const reply =
        (await built(file, await caches.match(url))) ??
        (await built(file, await fetch(url).catch(() => undefined))) ??
        // The browser itself may have kept something else under this name.
        (await built(file, await fetch(url, { cache: 'reload' })));
      if (!reply) throw new Error(`${url} is not what was built`);
      // A browser opens no page from a reply that a proxy has redirected.
      await cache.put(url, reply.redirected ? new Response(reply.body, reply) : reply);
    }
  } catch (error) {
    // The room that is left belongs to documents. A cache itself would go only with this worker.
    if ((error as Error).name === 'QuotaExceededError') {
      for (const file of await cache.keys()) await cache.delete(file);
    }
    throw error;
  }
}

/** The file of the build that answers a request, if one does. */
function fileFor({ method, mode, url }: Request): string | undefined {
  const { origin, pathname } = new URL(url);
  if (method !== 'GET' || origin !== location.origin) return undefined;
  // The demo's page is the server's, not a screen of the terminal.
  if (mode === 'navigate') return pathname.startsWith('/_demo') ? undefined : PAGE;
  const file = pathname.slice(1) || PAGE;
  // A page of an earlier build may ask for files that this one hasn't.
  return file.startsWith(ASSETS) || isOwn(file) ? file : undefined;
}

const answer = async (request: Request, file: string): Promise<Response> =>
  (await caches.match(file, { cacheName })) ?? (await caches.match(file)) ?? fetch(request);

self.addEventListener('install', (event) => event.waitUntil(keepBuild()));
// Else the run that begins with the sign-in could open no further screen without a connection.
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));
self.addEventListener('message', ({ data }) => {
  if (data?.type === 'SKIP_WAITING') void self.skipWaiting();
});
self.addEventListener('fetch', (event) => {
  const file = fileFor(event.request);
  if (file !== undefined) event.respondWith(answer(event.request, file));
});

export {};
