/*
 * Carries requests to a worker as numbered messages and matches each answer to its promise by that
 * number, so answers may come in any order. The file is opened first: if that fails, the caller
 * gets the error and no client is made.
 */
import { createClient } from './client';
import { type Database, DatabaseError } from './types';
import type { Answer, Message } from './worker';

export type { Jobs } from './engine';

export { Engine } from './engine';
export * from './types';

/** Opens `file` in the origin's private storage, through the worker that serves it. */
export async function openDatabase(worker: Worker, file: string): Promise<Database> {
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  let lastId = 0;

  worker.addEventListener('message', ({ data }: MessageEvent<Answer>) => {
    const request = waiting.get(data.id);
    waiting.delete(data.id);
    if (data.error) request?.reject(new DatabaseError(data.error.message, data.error.code));
    else request?.resolve(data.value);
  });
  // This event names no request, so everything still unanswered is rejected, with code 0 as there
  // is no SQLite result.
  worker.addEventListener('error', (event) => {
    for (const request of waiting.values()) request.reject(new DatabaseError(event.message, 0));
    waiting.clear();
  });

  const send = (request: Message['request']) =>
    new Promise<unknown>((resolve, reject) => {
      lastId += 1;
      waiting.set(lastId, { resolve, reject });
      worker.postMessage({ id: lastId, request } satisfies Message);
    });

  await send({ do: 'open', file });
  return createClient(send);
}
