import { isRecord } from '../../src/base/payload';

/** Terminals send the same member now as a text, now as a number; the service takes both. */

export type Json = Record<string, unknown>;

export const text = (value: unknown) => String(value ?? '').trim();

/** NaN when it is missing. */
export const number = (value: unknown) => (text(value) === '' ? Number.NaN : Number(value));

/** As programs write a number that are set to Turkish. */
export const withComma = (value: unknown) => String(value).replace('.', ',');

export const list = (value: unknown): Json[] =>
  Array.isArray(value) ? value.filter(isRecord) : [];
