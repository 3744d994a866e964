import type { Engine } from '../../platform/database';
import type { MasterTable } from '../schema/masterSchema';
import { dataSets } from './dataSets';
import type { Came, Unread } from './values';

/** So many are listed: enough to find what thousands of unreadable rows have in common. */
const NAMED = 100;

/** Keeps the list of what could not be read true to the rows as they last came. */
export function noteUnread(
  engine: Engine,
  veri_tipi: number,
  unread: readonly Unread[],
  /** The rows that came; undefined: all of the data set come anew. */
  came?: () => Came,
): void {
  const old = 'FROM OKUNAMAYAN_KAYITLAR WHERE veri_tipi = ?1';
  const isListed = engine.rows(`SELECT 1 ${old} LIMIT 1`, [veri_tipi]).length > 0;
  if (isListed && came) {
    const { ids, names } = came();
    // An item has many prices: its name tells only those rows that have no id.
    engine.run(
      `DELETE ${old} AND CASE IFNULL(satir_id, '') WHEN '' THEN kayit IN (SELECT value FROM json_each(?3))
         ELSE satir_id IN (SELECT value FROM json_each(?2)) END`,
      [veri_tipi, JSON.stringify(ids), JSON.stringify(names)],
    );
  } else if (isListed) {
    engine.run(`DELETE ${old}`, [veri_tipi]);
  }
  nameUnread(engine, veri_tipi, unread);
}

/** Adds to that list. */
export function nameUnread(engine: Engine, veri_tipi: number, unread: readonly Unread[]): void {
  for (const { satir_id, kayit, alan, deger } of unread.slice(0, NAMED)) {
    engine.run(
      `INSERT INTO OKUNAMAYAN_KAYITLAR (veri_tipi, satir_id, kayit, alan, deger)
       VALUES (?, ?, ?, ?, ?)`,
      [veri_tipi, satir_id, kayit, alan, deger.slice(0, 50)],
    );
  }
}

/** Of rows that the back office has deleted there is nothing left to mend. */
export function forgetUnread(engine: Engine, table: MasterTable, ids: readonly unknown[]): void {
  const set = [...dataSets.values()].find((it) => it.table.toLowerCase() === table.toLowerCase());
  engine.run(
    `DELETE FROM OKUNAMAYAN_KAYITLAR
     WHERE veri_tipi = ? AND satir_id IN (SELECT value || '' FROM json_each(?))`,
    [set?.type ?? null, JSON.stringify(ids)],
  );
}
