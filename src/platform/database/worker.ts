import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { Engine, type Jobs } from './engine';
import { perform, type Request } from './protocol';

export interface Message {
  id: number;
  request: Request | { do: 'open'; file: string };
}

export interface Answer {
  id: number;
  value?: unknown;
  error?: { message: string; code: number };
}

// One commit over three files needs their journals and one more beside them.
const FREE_FILES = 12;
// Its last member makes the next try a new one; the package's types lack it.
const POOL = {
  directory: '/database',
  initialCapacity: FREE_FILES + 4,
  forceReinitIfPreviouslyFailed: true,
};
// A reloaded page's old worker lets go of the files only after a while.
const PATIENCE = 10_000;

/** Serves the database to the page that started this worker. */
export function serveDatabase(jobs: Jobs): void {
  let reserve = async () => {};
  let engine: Promise<Engine> | undefined;

  async function open(file: string): Promise<Engine> {
    const sqlite3 = await sqlite3InitModule();
    const until = Date.now() + PATIENCE;
    for (;;) {
      try {
        const pool = await sqlite3.installOpfsSAHPoolVfs(POOL);
        reserve = async () => {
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
    if (request.do === 'attach') await reserve();
    return perform(connection, jobs, request);
  }

  // One after the other: a request may take several steps, and none may overtake it.
  let last: Promise<unknown> = Promise.resolve();
  addEventListener('message', ({ data }: MessageEvent<Message>) => {
    last = last.then(async () => {
      const reply: Answer = { id: data.id };
      try {
        reply.value = await answer(data);
      } catch (error) {
        reply.error = {
          message: error instanceof Error ? error.message : String(error),
          code: (error as { resultCode?: number }).resultCode ?? 0,
        };
      }
      postMessage(reply);
    });
  });
}

function isHeldFile(error: unknown): boolean {
  return error instanceof DOMException && error.name === 'NoModificationAllowedError';
}
