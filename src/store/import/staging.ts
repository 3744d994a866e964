import type { Engine, Steps } from '../../platform/database';
import { noteMissing } from '../cards/gone';
import { layEdits } from '../queues/edits';
import { editQueues } from '../queues/queues';
import { INDEX_COPY } from '../schema/declaration';
import type { MasterTable } from '../schema/masterSchema';
import { forgetSearchIndex } from '../search/searchJobs';
import { type DataSet, dataSet, nextOf, RETIRED, type Stage } from './dataSets';
import { adoptDigests, forgetDigests } from './digests';
import { layOver, ownMoves } from './ownMoves';
import { renumberDocuments, type Succession, takeAlong } from './takeAlong';
import { unsent } from './unsentRows';

/*
 * A set that replaces a table is collected beside it. One of several pages gets all indexes there, but not
 * those of searches, and takes the table's place by a rename. One of a single page is collected in memory
 * and copied.
 */

interface Part {
  type: 'table' | 'index';
  name: string;
  sql: string;
}

/** A table and its indexes, in the order of their creation: the planner breaks ties by it. */
const layoutOf = (engine: Engine, table: string): Part[] =>
  engine.rows<Part>(
    `SELECT type, name, sql FROM master.sqlite_schema
     WHERE tbl_name = ? COLLATE NOCASE AND type IN ('table', 'index') AND sql IS NOT NULL
     ORDER BY type DESC, rowid`,
    [table],
  );
const columnsOf = ({ sql }: Part): string => sql.slice(sql.indexOf('('));

/** An index can't be renamed, so each copy gets the declared name and a number that is free. */
function freeName(engine: Engine, index: string): string {
  const [declared] = index.split(INDEX_COPY);
  for (let copy = 1; ; copy++) {
    const name = `${declared}${INDEX_COPY}${copy}`;
    if (engine.rows('SELECT 1 FROM master.sqlite_schema WHERE name = ?', [name]).length === 0) {
      return name;
    }
  }
}

/** Makes an empty table like `table`, its indexes included. */
export function openStage(
  engine: Engine,
  table: MasterTable,
  stage: Stage,
  isSmall: boolean,
): void {
  for (const old of [`temp.${stage}`, `master.${stage}`]) {
    engine.run(`DROP TABLE IF EXISTS ${old}`);
  }
  engine.batch(forgetDigests(stage));
  const schema = isSmall ? 'temp' : 'master';
  for (const part of layoutOf(engine, table)) {
    const unique = /^CREATE UNIQUE/i.test(part.sql) ? 'UNIQUE' : '';
    engine.run(
      part.type === 'table'
        ? `CREATE TABLE ${schema}.${stage} ${columnsOf(part)}`
        : `CREATE ${unique} INDEX ${schema}.${freeName(engine, part.name)} ON ${stage} ${columnsOf(part)}`,
    );
  }
}

/** Adds to the staging table what only this device knows. False: there was nothing. */
function keepLocalRows(engine: Engine, table: MasterTable, stage: Stage, set: DataSet): boolean {
  let changes = 0;
  const { key, columns = {} } = set.knownBetter ?? {};
  for (const [column, condition] of Object.entries(columns)) {
    changes += engine.run(
      `UPDATE ${stage} SET ${column} = old.${column}
       FROM (SELECT ${key}, ${column} FROM ${table} WHERE ${condition}) old
       WHERE old.${key} = ${stage}.${key} AND old.${column} IS NOT ${stage}.${column}`,
    ).changes;
  }
  const kept = [set.keep, unsent(table)].filter((condition) => condition !== undefined);
  if (kept.length > 0) {
    changes += engine.run(
      `INSERT OR IGNORE INTO ${stage} SELECT * FROM ${table}
       WHERE ${kept.map((it) => `(${it})`).join(' OR ')}`,
    ).changes;
  }
  return changes > 0;
}

function swap(engine: Engine, table: MasterTable, stage: Stage): void {
  const shapeOf = (name: string) => layoutOf(engine, name).map(columnsOf).join();
  // An update of the terminal may have come between two pages.
  if (shapeOf(stage) !== shapeOf(table)) throw new Error(`${table} has changed its layout`);
  engine.run(`DROP TABLE IF EXISTS master.${RETIRED}`);
  engine.run(`ALTER TABLE master.${table} RENAME TO ${RETIRED}`);
  engine.run(`ALTER TABLE master.${stage} RENAME TO ${table}`);
}

export function replaceTable(
  engine: Engine,
  table: MasterTable,
  stage: Stage,
  set: DataSet,
  isSmall: boolean,
): void {
  const own = set.movedHere ? ownMoves(engine) : [];
  layOver(engine, stage, own);
  const hasEdits = layEdits(engine, table, stage, editQueues);
  const hasLocalRows = keepLocalRows(engine, table, stage, set) || hasEdits || own.length > 0;
  noteMissing(engine, table, stage);
  engine.batch([...forgetDigests(table), ...forgetSearchIndex(table)]);
  if (isSmall) {
    engine.run(`DELETE FROM ${table}`);
    engine.run(`INSERT INTO ${table} SELECT * FROM ${stage}`);
    engine.run(`DROP TABLE ${stage}`);
  } else {
    swap(engine, table, stage);
  }
  // What was kept may be due to go next time, though the same pages come.
  if (!hasLocalRows) adoptDigests(engine, stage, table);
}

/** A data set of another accounting system, the table that it fills, and the one that has served so far. */
export type CollectedSet = readonly [veri_tipi: number, table: MasterTable, old: MasterTable];

/** Puts what was collected beside the tables in their places. */
export function replaceAll(
  engine: Engine,
  sets: readonly CollectedSet[],
  vat: Readonly<Record<string, string>>,
): void {
  const successions = sets.map(([, table, old]): Succession => [old, nextOf(table)]);
  takeAlong(engine, successions, vat);
  renumberDocuments(engine, successions, vat);
  for (const [veri_tipi, table, old] of sets) {
    replaceTable(engine, table, nextOf(table), dataSet(veri_tipi), false);
    if (old === table) continue;
    engine.batch([...forgetDigests(old), ...forgetSearchIndex(old)]);
    engine.run(`DELETE FROM ${old}`);
  }
}

/** Frees the space of a replaced table, an index at a time. */
export function* dropRetired(engine: Engine): Steps {
  for (const { type, name } of layoutOf(engine, RETIRED).reverse()) {
    engine.run(`DROP ${type} master.${name}`);
    yield;
  }
}
