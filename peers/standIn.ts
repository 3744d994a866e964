import type { IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import * as v from 'valibot';
import type { Html } from './demo/html';
import type { Handler } from './http';

/*
 * A folder for each system that the terminal talks to, and a line for it in `demo/index.ts`; tests find it under that
 * name on their server. A section of the demo's page is put together from `demo/pieces.ts`.
 */

/** Something that happens at a stand-in because a test or a button of the demo's page says so. */
export interface Action<Schema extends v.GenericSchema = v.GenericSchema> {
  schema: Schema;
  /** Throws a `ValiError` for input that doesn't fit the schema. */
  run(input: unknown): void | Promise<void>;
}

/** A form of the page sends every value as a text. */
export const action = <Schema extends v.GenericSchema>(
  schema: Schema,
  run: (input: v.InferOutput<Schema>) => void | Promise<void>,
): Action<Schema> => ({ schema, run: (input) => run(v.parse(schema, input)) });

/** A part of the demo's page. */
export interface Section {
  title: string;
  content: Html;
}

/** A system that the terminal talks to, as the demo knows it. */
export interface StandIn {
  /** Its handlers, by how the path of a request begins. */
  routes?: Record<string, Handler>;
  /** Likewise for requests that open a socket. */
  sockets?: Record<string, (request: IncomingMessage, socket: Socket, head: Buffer) => void>;
  /** Each is run by a POST to `/_demo/<name>`. */
  actions?(): Record<string, Action>;
  /** Drawn anew for every request of the page. */
  sections?(): Section[];
  /** Back to the first day. */
  reset(): void;
}

/** One table out of many. A name that comes twice would silently hide a handler. */
export function joinTables<T>(tables: (Record<string, T> | undefined)[]): Map<string, T> {
  const joined = new Map<string, T>();
  for (const [name, entry] of tables.flatMap((table) => Object.entries(table ?? {}))) {
    if (joined.has(name)) throw new Error(`Two handlers for ${name}`);
    joined.set(name, entry);
  }
  return joined;
}
