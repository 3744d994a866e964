import type * as v from 'valibot';
import { isNumeric } from '../base/numbers';
import { isRecord, parsePayload } from '../base/payload';
import { read } from '../base/schemas';

/* The back office's reply format. It stands here because the database worker reads replies too. */

export interface Reply<Body> {
  /** NaN when the reply has none, so that a broken reply is never taken for status 0. */
  status: number;
  /** Status 0: the server no longer accepts this user, who has to be signed out. */
  userRefused: boolean;
  /** Undefined when the reply does not fit the schema. */
  body: Body | undefined;
}

/** Every method wraps its payload in `{ d }`. */
export const payloadOf = (envelope: unknown): unknown =>
  isRecord(envelope) ? envelope.d : undefined;

/** Reads a payload that carries a status number, whether it came as a record or as JSON text. */
export function readReply<Schema extends v.GenericSchema>(
  payload: unknown,
  schema: Schema,
): Reply<v.InferOutput<Schema>> {
  const reply = parsePayload(payload);
  const status = isRecord(reply) && isNumeric(reply.status) ? Number(reply.status) : Number.NaN;
  return { status, userRefused: status === 0, body: read(schema, reply) };
}
