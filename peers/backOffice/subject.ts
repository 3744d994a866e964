import { isRecord } from '../../src/base/payload';
import type { Faults } from '../faults';
import type { Action, Section, StandIn } from '../standIn';
import type { Books } from './books';
import type { BackOfficeUser } from './data/users';
import type { Wholesaler } from './data/wholesaler';
import type { Journal } from './journal';
import type { OrderBook } from './orderBook';
import type { Json } from './values';

/** What all subjects share. */
export interface Office {
  wholesaler: Wholesaler;
  books: Books;
  journal: Journal;
  orderBook: OrderBook;
  faults: Faults;
  dataSet(type: number): DataSet | undefined;
  step(step: number): Step | undefined;
}

/**
 * What one subject adds to the back office. The function that returns it is called again at every
 * reset: it keeps the subject's state in its variables, and adds its accounts and rows as it runs.
 */
export interface Subject {
  /** Of the web service, by name. */
  methods?: Record<string, Method>;
  /** Those that anybody may call. Each gives what stands in `d` of the reply. */
  openMethods?: Record<string, OpenMethod>;
  /** Downloads by data type. Those that are just a table of the books need no entry. */
  dataSets?: Record<number, DataSet>;
  /** Uploads by step. */
  steps?: Record<number, Step>;
  /** What may happen at the wholesaler meanwhile. */
  changes?: Record<string, Action>;
  sockets?: StandIn['sockets'];
  section?(): Section;
  /** Before a reset: ends its timers and connections. */
  close?(): void;
}

export interface Call {
  user: BackOfficeUser;
  /** The request's own members, those of its one record included. */
  body: Json;
  /** So many documents or records are sent back, whatever they are. */
  refuse: number;
}

/** Rows, which are sent in pages, or a whole reply. */
export type DataSet = (user: BackOfficeUser, since: string) => unknown[] | Json;

export type OpenMethod = (body: Json, host: string) => unknown;

export type Step = (contents: unknown, call: Call) => Json;

/** Both functions give what stands in `d` of the reply. */
export interface Method {
  answer(call: Call): unknown;
  failure(status: number, error_message: string): unknown;
  /** The user's name is enough. */
  withoutPassword?: true;
  /** The tenant's key is enough: it runs as the tenant's first account. */
  withoutUser?: true;
}

/** A method that answers with JSON text inside the JSON. */
export const textMethod = (answer: (call: Call) => Json): Method => ({
  answer: (call) => JSON.stringify(answer(call)),
  failure: (status, error_message) => JSON.stringify({ status, error_message }),
});

/** A method that answers with rows and nothing around them. */
export const listMethod = (answer: (call: Call) => unknown): Method => ({
  answer,
  failure: (_, error_message) => ({ status: false, error_message }),
});

/** A method that answers with a status and its payload; undefined: nothing was found. */
export const recordMethod = (answer: (call: Call) => unknown): Method =>
  listMethod((call) => {
    const data = answer(call);
    return data === undefined
      ? { status: false, error_message: 'Kayıt bulunamadı' }
      : { status: true, data };
  });

/** A step that takes a list one by one; `reply` tells of those that were not taken. */
export const listStep =
  (take: (record: Json, call: Call) => boolean, reply: (refused: Json[]) => Json): Step =>
  (contents, call) => {
    if (!Array.isArray(contents) || !contents.every(isRecord)) return { status: 99 };
    return { status: 1, ...reply(contents.filter((it, i) => i < call.refuse || !take(it, call))) };
  };

/** A step that changes master data. A record that comes twice must do no harm. */
export const recordStep = (take: (record: Json, call: Call) => boolean): Step =>
  listStep(take, (itemList) => ({ itemList }));
