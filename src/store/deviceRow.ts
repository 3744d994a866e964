import type { Runner, SqlValue } from '../platform/database';
import type { MasterTable } from './schema/masterSchema';
import { table } from './tables';

/** From here on no row of the back office has an id. Its rows without one get theirs here: SQLite would give them its next. */
export const FREE_IDS = 2 ** 52;

/** Whether a row was made on the device. Its id is a text where the accounting system's are. */
export const isMadeHere = ({ id }: { id?: SqlValue }): boolean => Number(id) < 0;

/** Adds a row made on the device. Its id is negative, so that no row of the server has it. */
export async function insertDeviceRow(
  tx: Runner,
  name: MasterTable,
  row: Readonly<Record<string, SqlValue>>,
): Promise<void> {
  const columns = Object.keys(row);
  const id = `SELECT IFNULL(MIN(CAST(id AS INTEGER)), 0) - 1 FROM ${table(name)} WHERE id < 0`;
  await tx.run(
    `INSERT INTO ${table(name)} (id, ${columns.join(', ')})
     VALUES ((${id})${', ?'.repeat(columns.length)})`,
    Object.values(row),
  );
}
