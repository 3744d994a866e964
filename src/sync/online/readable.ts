import * as v from 'valibot';
import { makePubSubContext } from '../../base/channel';

/** Rows of the back office that can't be read, each as the user can tell it to the company. */
export const onUnreadRows = makePubSubContext<readonly string[]>();

/** Thrown for a row whose values are well written, but can't be used together. */
export class UnusableRow extends Error {}

/** Enough to find the row at the back office. */
const TOLD = 5;

function nameOf(row: unknown): string {
  const values = Object.values(Object(row)).filter((value) => value !== '' && value !== null);
  return values.slice(0, TOLD).map(String).join(' ') || JSON.stringify(row);
}

/** The rows that can be read. The others are left out, logged and published. */
export function readable<Given, Row>(rows: readonly Given[], decode: (row: Given) => Row): Row[] {
  const unread: string[] = [];
  const read = rows.flatMap((row) => {
    try {
      return [decode(row)];
    } catch (error) {
      if (!(error instanceof v.ValiError || error instanceof UnusableRow)) throw error;
      console.warn('A row is unreadable', row, error.message);
      unread.push(nameOf(row));
      return [];
    }
  });
  if (unread.length > 0) onUnreadRows.publish(unread);
  return read;
}
