import type { ServerResponse } from 'node:http';
import type { InferInput } from 'valibot';
import { createFaults, type Fault } from '../faults';
import type { Handler } from '../http';
import { type Action, joinTables, type StandIn } from '../standIn';
import { createBooks } from './books';
import type { Wholesaler } from './data/wholesaler';
import { createJournal, type Received } from './journal';
import { createOrderBook } from './orderBook';
import { createService, SERVICE } from './service';
import type { Office, Subject } from './subject';
import { SUBJECTS } from './subjects';

type ChangesOf<S> = S extends { changes: infer Changes extends Record<string, Action> }
  ? {
      [Name in keyof Changes]: { change: Name } & InferInput<Changes[Name]['schema']>;
    }[keyof Changes]
  : never;

/** What may happen at the wholesaler between two downloads: the `changes` of all subjects. */
type DataChange = ChangesOf<ReturnType<(typeof SUBJECTS)[number]>>;

export interface BackOffice extends StandIn {
  /** Serves the web service. */
  handle: Handler;
  misbehave(faults: readonly Fault[]): void;
  change(change: DataChange): void;
  /** The booked documents, and how often each arrived. */
  received(): Received[];
}

export interface BackOfficeOptions {
  wholesaler: Wholesaler;
  /** Tenant keys besides the address of the request: other names of this server. */
  tenants?: readonly string[];
  /** Told before the reply to a user who has signed in. */
  onSignIn?(response: ServerResponse, page?: string): void;
}

function open(wholesaler: Wholesaler) {
  const office: Office = {
    wholesaler,
    books: createBooks(wholesaler),
    journal: createJournal(wholesaler),
    orderBook: createOrderBook(wholesaler),
    faults: createFaults(),
    dataSet: (type) => dataSets.get(String(type)),
    step: (step) => steps.get(String(step)),
  };
  const subjects = SUBJECTS.map((subject): Subject => subject(office));
  const dataSets = joinTables(subjects.map((it) => it.dataSets));
  const steps = joinTables(subjects.map((it) => it.steps));
  const methods = joinTables(subjects.map((it) => it.methods));
  const openMethods = joinTables(subjects.map((it) => it.openMethods));
  const changes = joinTables(subjects.map((it) => it.changes));
  const sockets = joinTables(subjects.map((it) => it.sockets));
  return { office, subjects, methods, openMethods, changes, sockets };
}

/**
 * Stands in for the web service that terminals talk to. It checks what it is sent as the real one
 * does, and can be told to misbehave and to change its data.
 */
export function createBackOffice({
  wholesaler,
  tenants = [],
  onSignIn,
}: BackOfficeOptions): BackOffice {
  let state = open(wholesaler);
  const handle = createService(() => state, tenants, onSignIn);
  return {
    handle,
    routes: { [SERVICE]: handle },
    sockets: Object.fromEntries(
      [...state.sockets.keys()].map((path) => [
        path,
        (...upgrade) => state.sockets.get(path)?.(...upgrade),
      ]),
    ),
    actions: () => Object.fromEntries(state.changes),
    sections: () => state.subjects.flatMap((subject) => subject.section?.() ?? []),
    misbehave: (faults) => state.office.faults.add(faults),
    change: (change) => void state.changes.get(change.change)?.run(change),
    received: () => state.office.journal.received(),
    reset() {
      for (const subject of state.subjects) subject.close?.();
      wholesaler.reset();
      state = open(wholesaler);
    },
  };
}
