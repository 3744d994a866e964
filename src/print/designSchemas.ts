import * as v from 'valibot';

/** The leading whole number of a number or a text; undefined where there is none. */
export const wholeNumber = v.optional(
  v.pipe(
    v.unknown(),
    v.transform((value) => {
      const number = Number.parseInt(String(value), 10);
      return Number.isNaN(number) ? undefined : number;
    }),
  ),
);

/** A row, a column or a size: missing counts as 0. */
export const place = v.optional(
  v.pipe(
    wholeNumber,
    v.transform((number) => number ?? 0),
  ),
  0,
);

export const listOfEntries = <Entry extends v.GenericSchema>(entry: Entry) =>
  v.nullish(v.array(entry), []);
