/*
 * Two plain reads of the database, for the activity log and for the size of a master table.
 */
import type { Row } from '../platform/database';
import { db } from './databases';
import type { MasterTable } from './schema/masterSchema';

/* What support staff look at. */

export interface Activity {
  log_tipi: string;
  /**
   * Compared as text with a local "YYYY-MM-DD HH:MM:SS", so it has to be written in that form.
   */
  log_tarihi: string;
}

/** The activity log of the last month, newest first. */
export const recentActivity = (): Promise<Activity[]> =>
  db.rows(
    `SELECT log_tipi, log_tarihi FROM LOG
     WHERE log_tarihi > datetime('now', 'localtime', '-1 month') ORDER BY id DESC`,
  );

/**
 * For an empty table the count is 0 and "first" is left out.
 */
export async function countRows(name: MasterTable): Promise<{ count: number; first?: Row }> {
  const counted = await db.row<{ count: number }>(`SELECT count(*) AS count FROM master.${name}`);
  const first = await db.row(`SELECT * FROM master.${name} LIMIT 1`);
  return { count: counted?.count ?? 0, ...(first && { first }) };
}
