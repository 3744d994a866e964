import * as v from 'valibot';
import type { Numeral } from '../../base/numbers';
import { anyList, asNumber, asText } from '../../base/schemas';
import { readReply } from '../../domain/reply';
import type { Text } from '../../languages';
import { withCardCodes } from '../../store/cardCodes';
import { cachedData } from '../../store/referenceCache';
import { kickPelmorUser } from '../account/account';
import { postToBackOffice } from '../request';
import { readable, UnusableRow } from './readable';
import { texts } from './texts';

/* Queries that are answered with rows, each a list of values in a fixed order. */

// The user waits in front of a dialog.
export const QUERY_TIMEOUT = 60_000;

const RowsReply = v.object({ status: v.unknown(), data: anyList });

export type Answer<Row> =
  | { outcome: 'found'; rows: Row[] }
  /** Refused: no request was made. */
  | { outcome: 'refused' | 'failed'; message: Text }
  | { outcome: 'signedOut' };

export type Decoder<Row> = (values: readonly unknown[]) => Row;

/** The members of a row: where each stands, and how it is read. */
type Positions = Readonly<Record<string, readonly [position: number, schema: v.GenericSchema]>>;
type RowOf<P extends Positions> = { -readonly [Name in keyof P]: v.InferOutput<P[Name][1]> };

export function positional<const P extends Positions>(positions: P): Decoder<RowOf<P>> {
  const members = Object.entries(positions);
  return (values) =>
    Object.fromEntries(
      members.map(([name, [position, schema]]) => [name, v.parse(schema, values[position])]),
    ) as RowOf<P>;
}

/** Reads one of the four units whose names and factors stand in pairs from this position on. */
export function unitsFrom(first: number) {
  const units = [0, 2, 4, 6].map((n) =>
    positional({ birimadi: [first + n, asText], factor: [first + n + 1, asNumber] }),
  );
  return (birim_id: number, values: readonly unknown[]) => {
    const { birimadi = '', factor = 1 } = units[birim_id - 1]?.(values) ?? {};
    if (factor === 0 && birim_id > 1) throw new UnusableRow(`No factor for ${birimadi}`);
    // Stock cards keep the factors of units 2 to 4 negative; a line's would move stock the wrong way.
    return { birimadi, birim_katsayi: Math.abs(factor) || 1 };
  };
}

/**
 * The rate of an order's currency, which `column` of the currencies names. One that did not come is the
 * device's own; without any, a foreign amount has no price.
 */
export function rateOf(column: 'id' | 'kur_no', currency: Numeral, rate: number): number {
  if (rate > 0) return rate;
  const { DOVIZ } = cachedData;
  const known = DOVIZ.find((row) => String(row[column]) === String(currency));
  if (!known && DOVIZ.length > 0 && Number(currency) !== 0) {
    throw new UnusableRow(`No rate for the currency ${currency}`);
  }
  return Number(known?.carpan ?? 1);
}

/** For a query to which no rows are no answer. */
export const failIfEmpty = <Row>(answer: Answer<Row>, message: Text): Answer<Row> =>
  answer.outcome === 'found' && answer.rows.length === 0 ? { outcome: 'failed', message } : answer;

export async function askRows<Row>(
  method: string,
  body: object,
  decode: Decoder<Row>,
  signOut = () => kickPelmorUser(true),
): Promise<Answer<Row>> {
  let payload: unknown;
  try {
    payload = await postToBackOffice(method, body, { timeout: QUERY_TIMEOUT });
  } catch {
    return { outcome: 'failed', message: texts.serverUnreachable };
  }
  const reply = readReply(payload, RowsReply);
  if (reply.userRefused) {
    await signOut();
    return { outcome: 'signedOut' };
  }
  const rows = reply.status === 1 ? reply.body?.data : undefined;
  if (!rows) return { outcome: 'failed', message: texts.unidentifiedError };
  const read = readable(rows, (row) => decode(v.parse(anyList, row)));
  return { outcome: 'found', rows: await withCardCodes(read) };
}
