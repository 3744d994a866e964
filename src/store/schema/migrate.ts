/*
 * Brings an attached SQLite file to its declaration by comparing what is there with what is
 * declared. bringUpToDate returns early for a newer or complete file and otherwise works in one
 * transaction: tables, indexes, triggers, upgrades, version. The order matters: a rebuilt table
 * loses its indexes and triggers, which are therefore made afterwards, and upgrades can count on
 * all that is declared. Table and column names are compared through `fold`, as the file may spell
 * them in another case.
 */
import type { Database, Runner } from '../../platform/database';
import { type Columns, type Declaration, INDEX_COPY, type Index } from './declaration';

/**
 * Adds what the file attached as `schema` lacks of its declaration. One transaction, version included,
 * so a failed run is simply repeated. `isComplete`: a file of this version has been through this already.
 */
export async function bringUpToDate(
  db: Database,
  schema: string,
  declaration: Declaration,
  isComplete = false,
): Promise<void> {
  const stored = await db.row<{ user_version: number }>(`PRAGMA ${schema}.user_version`);
  // With 5 declared, a new file at 0 gives -5 and is worked on, 5 gives 0 and is skipped only if
  // `isComplete`, and 6 gives 1 and is left alone.
  const ahead = (stored?.user_version ?? 0) - declaration.user_version;
  if (ahead > 0 || (ahead === 0 && isComplete)) return;

  await db.transaction(async (tx) => {
    // Read before anything is created, so that `where` below asks for tables the file already had.
    const layout = await readLayout(tx, schema);
    for (const [table, columns] of Object.entries(declaration.tables)) {
      const present = layout.get(fold(table));
      if (present) await completeTable(tx, `${schema}.${table}`, columns, present);
      else await createTable(tx, `${schema}.${table}`, columns);
    }
    for (const index of declaration.indexes) await createIndex(tx, schema, index);
    for (const [name, what] of Object.entries(declaration.triggers ?? {})) {
      // An existing trigger isn't compared but made anew, so a changed body takes effect.
      await tx.run(`DROP TRIGGER IF EXISTS ${schema}.${name}`);
      await tx.run(`CREATE TRIGGER ${schema}.${name} ${what}`);
    }
    for (const upgrade of declaration.upgrades ?? []) {
      // `below` is held against the version read at the start. A new file at 0 goes through these
      // upgrades too, so their SQL has to cope with empty tables.
      const isMeant =
        'where' in upgrade
          ? layout.has(fold(upgrade.where))
          : stored && stored.user_version < upgrade.below;
      if (isMeant) await tx.run(upgrade.sql(schema));
    }
    await tx.run(`PRAGMA ${schema}.user_version = ${declaration.user_version}`);
  });
}

// SQLite names are case-insensitive.
const fold = (name: string) => name.toLowerCase();
/**
 * Columns that only the file knows may have odd names: a"b becomes "a""b".
 */
const quote = (name: string) => `"${name.replaceAll('"', '""')}"`;

/**
 * Keys are folded, but column names stay as the file spells them, since rebuildTable carries
 * undeclared ones over under their own names.
 */
async function readLayout(tx: Runner, schema: string): Promise<Map<string, string[]>> {
  const layout = new Map<string, string[]>();
  const rows = await tx.rows<{ tableName: string; columnName: string }>(
    `SELECT t.name AS tableName, c.name AS columnName
     FROM ${schema}.sqlite_schema t JOIN pragma_table_info(t.name, '${schema}') c
     WHERE t.type = 'table'`,
  );
  for (const { tableName, columnName } of rows) {
    const columns = layout.get(fold(tableName));
    if (columns) columns.push(columnName);
    else layout.set(fold(tableName), [columnName]);
  }
  return layout;
}

async function createTable(tx: Runner, table: string, columns: Columns): Promise<void> {
  const list = Object.entries(columns).map(([name, type]) => `${quote(name)} ${type}`);
  await tx.run(`CREATE TABLE ${table} (${list.join(', ')})`);
}

async function completeTable(
  tx: Runner,
  table: string,
  declared: Columns,
  present: readonly string[],
): Promise<void> {
  const known = new Set(present.map(fold));
  const missing = Object.entries(declared).filter(([name]) => !known.has(fold(name)));
  // The rebuild brings in the other missing columns as well, hence the return.
  const key = missing.find(([, type]) => type.includes('PRIMARY KEY'));
  if (key) {
    await rebuildTable(tx, table, declared, present, key[0]);
    return;
  }
  for (const [name, type] of missing) {
    await tx.run(`ALTER TABLE ${table} ADD COLUMN ${quote(name)} ${withDefault(type)}`);
  }
}

/** Rows that are already there need a value for a new column that refuses NULL. */
function withDefault(type: string): string {
  // INTEGER NOT NULL becomes INTEGER NOT NULL DEFAULT 0, and TEXT NOT NULL gets ''. A default that
  // is declared stays.
  if (!type.includes('NOT NULL') || type.includes('DEFAULT')) return type;
  return `${type} DEFAULT ${/^(INT|DECIMAL)/.test(type) ? '0' : "''"}`;
}

/** SQLite can't add a primary key to a table, so its rows move to a new one, numbered as they stood. */
async function rebuildTable(
  tx: Runner,
  table: string,
  declared: Columns,
  present: readonly string[],
  key: string,
): Promise<void> {
  const columns: Record<string, string> = {};
  // The copy relies on these defaults: without one, a NULL in a column that refuses it would abort
  // the insert.
  for (const [name, type] of Object.entries(declared)) columns[name] = withDefault(type);
  const known = new Set(Object.keys(declared).map(fold));
  // Columns that aren't declared move along without a type, so their values aren't lost.
  for (const name of present) if (!known.has(fold(name))) columns[name] = '';

  // The same list names target and source, so values go by name, whatever the order of the
  // columns. The key isn't in it, as the old table lacks it.
  const kept = present.map(quote).join(', ');
  await createTable(tx, `${table}_new`, columns);
  // REPLACE puts the default where a column refuses NULL by now; the keys can't collide.
  await tx.run(
    `INSERT OR REPLACE INTO ${table}_new (${quote(key)}, ${kept}) SELECT rowid, ${kept} FROM ${table}`,
  );
  await tx.run(`DROP TABLE ${table}`);
  // RENAME TO takes a bare name: documents.doc2 is cut to doc2.
  await tx.run(`ALTER TABLE ${table}_new RENAME TO ${table.slice(table.indexOf('.') + 1)}`);
}

async function createIndex(tx: Runner, schema: string, index: Index): Promise<void> {
  // Appending ?3 to both sides lets the name itself pass, and also the name followed by
  // INDEX_COPY, but not one that merely begins alike. Columns aren't compared, so an index with
  // other columns needs a new name.
  const exists = await tx.row(
    `SELECT 1 FROM ${schema}.sqlite_schema WHERE type = 'index' AND tbl_name = ?1 COLLATE NOCASE
       AND substr(name || ?3, 1, length(?2 || ?3)) = ?2 || ?3 COLLATE NOCASE`,
    [index.table, index.name, INDEX_COPY],
  );
  if (exists) return;
  const columns = index.columns.join(', ');
  if (index.unique) {
    const table = `${schema}.${index.table}`;
    // A unique index can't be created over duplicates, so of each group the row with the highest
    // rowid stays. Rows with a NULL in one of the columns are spared, as the index holds NULLs to
    // be distinct.
    await tx.run(
      `DELETE FROM ${table}
       WHERE ${index.columns.map((column) => `${column} IS NOT NULL`).join(' AND ')}
         AND rowid NOT IN (SELECT MAX(rowid) FROM ${table} GROUP BY ${columns})`,
    );
  }
  // The schema belongs to the index name here; SQLite accepts none after ON.
  await tx.run(
    `CREATE ${index.unique ? 'UNIQUE ' : ''}INDEX ${schema}.${index.name} ON ${index.table} (${columns})`,
  );
}
