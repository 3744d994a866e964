import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { Engine, type Jobs } from './engine';
import { perform, type Request } from './protocol';
import { createRequestQueue, requestKind, type Task } from './requestQueue';
import { keepReserve, releaseReserve, watchFiles } from './space';
import { isDeviceFull, SQLITE_FULL } from './types';

export interface Message {
  id: number;
  request: Request | { do: 'open'; file: string };
}

export interface Answer {
  id: number;
  value?: unknown;
  error?: { message: string; code: number };
}

// One commit over three files needs their journals and one more beside them. No more spare files than
// that: they are used in turn, and each then claims space.
const FREE_FILES = 6;
// The package's types lack the last two members.
const POOL = {
  directory: '/database',
  initialCapacity: FREE_FILES + 6,
  // Else a pool that fails to open is deleted with every document in it.
  preserveOnInitFailure: true,
  forceReinitIfPreviouslyFailed: true,
};
// A reloaded page's old worker lets go of the files only after a while.
const PATIENCE = 10_000;

/** Serves the database to the page that started this worker. */
export function serveDatabase(jobs: Jobs): void {
  let addSpareFiles = async () => {};
  let engine: Promise<Engine> | undefined;
  let wasRefused = false;
  watchFiles(() => {
    wasRefused = true;
  });

  async function open(file: string): Promise<Engine> {
    const [sqlite3] = await Promise.all([sqlite3InitModule(), keepReserve()]);
    // That the reserve had no room is no failure.
    wasRefused = false;
    const until = Date.now() + PATIENCE;
    for (;;) {
      try {
        const pool = await sqlite3.installOpfsSAHPoolVfs(POOL);
        addSpareFiles = async () => {
          await pool.reserveMinimumCapacity(pool.getFileCount() + FREE_FILES);
        };
        return new Engine(sqlite3, new pool.OpfsSAHPoolDb(file));
      } catch (error) {
        if (Date.now() > until || !isHeldFile(error)) throw error;
        await new Promise((resolve) => setTimeout(resolve, 100));
      }
    }
  }

  async function answer({ request }: Message): Promise<unknown> {
    if (request.do === 'open') {
      engine = open(request.file);
      await engine;
      return undefined;
    }
    if (!engine) throw new Error('The database is not open');
    const connection = await engine;
    if (request.do === 'attach') await addSpareFiles();
    return perform(connection, jobs, request);
  }

  const enqueue = createRequestQueue();
  addEventListener('message', ({ data }: MessageEvent<Message>) => {
    const run: Task['run'] = async (finish) => {
      const reply: Answer = { id: data.id };
      wasRefused = false;
      try {
        reply.value = await finish(await answer(data));
      } catch (error) {
        const isFull = wasRefused || isDeviceFull(error);
        // What waits can then still be sent.
        if (isFull) await releaseReserve();
        reply.error = {
          message: error instanceof Error ? error.message : String(error),
          code: isFull ? SQLITE_FULL : ((error as { resultCode?: number }).resultCode ?? 0),
        };
      }
      postMessage(reply);
    };
    void enqueue({ kind: data.request.do === 'open' ? 'other' : requestKind(data.request), run });
  });
}

function isHeldFile(error: unknown): boolean {
  return error instanceof DOMException && error.name === 'NoModificationAllowedError';
}
