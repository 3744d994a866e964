import * as v from 'valibot';
import { isRecord, parsePayload } from './payload';

/* Building blocks for replies and stored values, in which a member may be missing or of another type. */

const converted = <T>(convert: (value: unknown) => T) =>
  v.optional(v.pipe(v.unknown(), v.transform(convert)), '');

/** Missing or null: the empty text. */
export const asText = converted((value) => String(value ?? ''));

/** Missing or not a number: 0. */
export const asNumber = converted((value) => Number(value) || 0);

/** An exchange rate. Missing, 0 or not a number: 1. */
export const asRate = converted((value) => Number(value) || 1);

/** An id that may be a number or a text, and has to go back to the server as it came. */
export const numberOrText = converted((value) =>
  typeof value === 'number' ? value : String(value ?? ''),
);

/** These two neither copy nor look inside: a downloaded page has thousands of rows. */
export const anyList = v.custom<unknown[]>(Array.isArray);
export const anyRecord = v.custom<Record<string, unknown>>(isRecord);

/** A value that may also come as its JSON text. */
export const json = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.pipe(v.unknown(), v.transform(parsePayload), schema);

/** The checked value; undefined when it does not fit the schema. */
export function read<Schema extends v.GenericSchema>(
  schema: Schema,
  value: unknown,
): v.InferOutput<Schema> | undefined {
  const result = v.safeParse(schema, value);
  return result.success ? result.output : undefined;
}
