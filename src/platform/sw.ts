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
/** What this worker uses of its surroundings, which are no page's. */
declare const self: {
  /** Written in by the build. A file without a revision has it in its name. */
  readonly __WB_MANIFEST: readonly { url: string; revision: string | null }[];
  readonly clients: { claim(): Promise<void> };
  skipWaiting(): Promise<void>;
  addEventListener(type: 'install' | 'activate', listener: (event: Work) => void): void;
  addEventListener(type: 'fetch', listener: (event: Fetch) => void): void;
  addEventListener(type: 'message', listener: (event: MessageEvent) => void): void;
};

const files = self.__WB_MANIFEST;
/** Each build has a cache of its own: a newer one takes no file from a running page. */
const cacheName = files.map(({ revision }) => revision ?? '').join('');
const PAGE = 'index.html';

const isOwn = (url: string): boolean => files.some((file) => file.url === url);

/**
 * The reply, if it can be this file. A gateway that wants a sign-in answers with a page of its own, whatever it is
 * asked for: with status 200, and at times with the type of the file.
 */
async function genuine(url: string, reply: Response | undefined): Promise<Response | undefined> {
  if (!reply?.ok) return undefined;
  const text = (await reply.clone().text()).replace(/^(\s|<!--[\s\S]*?-->)+/, '');
  if (url === PAGE) {
    // The one that starts this build, and no other.
    const named = text.match(/["'=]\/assets\/[\w.-]+/g);
    return named?.every((it) => isOwn(it.slice(2))) ? reply : undefined;
  }
  // Of all other files, only a drawing begins like that.
  const isPage = text.startsWith('<') && !(url.endsWith('.svg') && /^<(svg|\?xml)/.test(text));
  return isPage ? undefined : reply;
}

async function keepBuild(): Promise<void> {
  const cache = await caches.open(cacheName);
  try {
    // The page last: what has broken off has none, and is never started.
    const pageLast = files.toSorted((a, b) => Number(a.url === PAGE) - Number(b.url === PAGE));
    for (const { url, revision } of pageLast) {
      // What an earlier try has fetched, or an earlier build had, is not paid for again.
      if (await genuine(url, await cache.match(url))) continue;
      let reply: Response | undefined;
      if (revision === null) {
        reply =
          (await genuine(url, await caches.match(url))) ??
          (await genuine(url, await fetch(url).catch(() => undefined)));
      }
      // The browser itself may have kept a gateway's page under this name, or the way to it.
      reply ??= await genuine(url, await fetch(url, { cache: 'reload' }));
      if (!reply) throw new Error(`${url} did not come`);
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
  return file.startsWith('assets/') || isOwn(file) ? file : undefined;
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
