import * as v from 'valibot';
import { readNumber } from './numbers';
import { isRecord, parsePayload } from './payload';

/* Building blocks for replies and stored values, in which a member may be missing or of another type. */

const converted = <T>(convert: (value: unknown) => T) =>
  v.optional(v.pipe(v.unknown(), v.transform(convert)), '');

/** Missing or null: the empty text. */
export const asText = converted((value) => String(value ?? ''));

const numeral = (missing: number) =>
  v.optional(
    v.pipe(
      v.unknown(),
      v.transform((value) => {
        const number = readNumber(value);
        return number === null ? missing : number;
      }),
      v.number(),
    ),
    missing,
  );

/** Missing: 0. What is no number is a fault of its record, and not guessed. */
export const asNumber = numeral(0);

/** A discount: what is above 100 % would pay the customer. */
export const asDiscount = v.pipe(asNumber, v.maxValue(100));

/** An exchange rate. Missing or 0: 1. */
export const asRate = v.pipe(
  numeral(1),
  v.transform((rate) => rate || 1),
);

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
