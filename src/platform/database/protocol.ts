/*
 * Defines the requests that the client sends and maps each to a call on the engine. The result
 * comes back at once, but for a job in steps it is a generator that the caller still has to run to
 * its end.
 */
import type { Engine, Jobs } from './engine';
import type { SqlValue, Statement } from './types';

/** What the page asks of the connection, wherever that runs. */
export type Request =
  | { do: 'run'; sql: string; args: readonly SqlValue[] }
  | { do: 'batch'; statements: readonly Statement[]; isAside?: boolean }
  | { do: 'begin' | 'commit' | 'rollback' | 'close' }
  | { do: 'job'; name: string; input: unknown }
  | { do: 'attach'; name: string; file: string }
  | { do: 'detach'; name: string };

export type Send = (request: Request) => Promise<unknown>;

export function perform(engine: Engine, jobs: Jobs, request: Request): unknown {
  switch (request.do) {
    case 'run':
      return engine.run(request.sql, request.args);
    case 'batch':
      return engine.batch(request.statements);
    case 'job': {
      const job = jobs[request.name];
      if (!job) throw new Error(`No such database job: ${request.name}`);
      return job(engine, request.input as never);
    }
    case 'attach':
      return engine.attach(request.name, request.file);
    case 'detach':
      return engine.detach(request.name);
    default:
      // The names left over are also the engine's method names, so a new one in that union needs a
      // method of the same name.
      return engine[request.do]();
  }
}
