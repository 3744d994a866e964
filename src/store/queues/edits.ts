import * as v from 'valibot';
import { json } from '../../base/schemas';
import type { Engine, SqlValue, Statement } from '../../platform/database';
import { GIVEN, type Register, registerOf, registers } from '../cards/registers';
import type { Stage } from '../import/dataSets';
import { type MasterTable, masterTables } from '../schema/masterSchema';
import { isSearched, noteChangedRows, searchSources } from '../search/searchJobs';

/*
 * An edit is what the user has changed, not the row he looked at. Until the server has accepted it, it lies
 * over the server's rows, however often these are downloaded. The database worker uses this too.
 */

/** The values that an edit has put into a row, and the columns by which that row is found. */
export interface RowEdit {
  table: MasterTable;
  where: Readonly<Record<string, SqlValue>>;
  set: Readonly<Record<string, SqlValue>>;
}

/** The member of a waiting record that never leaves the device: its `RowEdit`s, oldest first. */
export const EDITS = 'cihaz_degisiklikleri';

const Values = v.record(v.string(), v.nullable(v.union([v.string(), v.number()])));
const Edit = json(v.object({ where: Values, set: Values }));

export function editStatement(holder: string, { table, where, set }: RowEdit): Statement {
  const list = (values: object, sign: string) =>
    Object.keys(values).map((column) => `${column} ${sign} ?`);
  const name = registerOf(table);
  const { facts }: Pick<Register, 'facts'> = name ? registers[name] : { facts: [] };
  const changes = list(set, '=');
  if (facts.some((fact) => fact in set)) {
    changes.push(`${GIVEN} = coalesce(${GIVEN}, json_array(${facts.join(', ')}))`);
  }
  return {
    sql: `UPDATE ${holder} SET ${changes.join(', ')} WHERE ${list(where, 'IS').join(' AND ')}`,
    args: [...Object.values(set), ...Object.values(where)],
  };
}

/** Lays the edits that wait over the rows in `holder`. False: there was nothing to lay. */
export function layEdits(
  engine: Engine,
  table: MasterTable,
  holder: MasterTable | Stage,
  queues: readonly string[],
): boolean {
  const codes: unknown[] = [];
  for (const key of queues) {
    const waiting = engine.rows<{ edit: string }>(
      `SELECT e.value AS edit FROM doc, json_each(doc._value) r, json_each(r.value, '$.${EDITS}') e
       WHERE doc._id = ? AND e.value ->> 'table' = ?`,
      [key, table.replace(/_Guid$/, '')],
    );
    for (const { where, set } of waiting.map(({ edit }) => v.parse(Edit, edit))) {
      // A restored backup may come from elsewhere: only declared columns get into the statement.
      if (![...Object.keys(where), ...Object.keys(set)].every((it) => it in masterTables[table])) {
        continue;
      }
      const { sql, args } = editStatement(holder, { table, where, set });
      if (engine.run(sql, args).changes > 0) {
        codes.push(isSearched(table) ? where[searchSources[table].code] : '');
      }
    }
  }
  noteChangedRows(engine, table, codes);
  return codes.length > 0;
}
