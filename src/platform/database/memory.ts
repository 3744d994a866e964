import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { createClient } from './client';
import { Engine, type Jobs } from './engine';
import { perform } from './protocol';
import { createRequestQueue, requestKind } from './requestQueue';
import { type Database, DatabaseError } from './types';

/** The same engine without files, for tests and benchmarks in Node.js. */
export async function openMemoryDatabase(jobs: Jobs = {}): Promise<Database> {
  const sqlite3 = await sqlite3InitModule();
  const engine = new Engine(sqlite3, new sqlite3.oo1.DB(':memory:'));
  const enqueue = createRequestQueue();
  return createClient(async (request) => {
    const inMemory = request.do === 'attach' ? { ...request, file: ':memory:' } : request;
    // What a job gets and gives passes between two threads on a device.
    const copied = <T>(value: T): T => (request.do === 'job' ? structuredClone(value) : value);
    try {
      return await enqueue({
        kind: requestKind(request),
        run: async (finish) => copied(await finish(perform(engine, jobs, copied(inMemory)))),
      });
    } catch (error) {
      throw error instanceof sqlite3.SQLite3Error
        ? new DatabaseError(error.message, error.resultCode)
        : error;
    }
  });
}
