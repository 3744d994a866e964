import type { Engine, Statement } from '../../platform/database';
import { markOf } from '../schema/declaration';
import { dbEntities } from '../schema/masterSchema';

/*
 * The digests of the pages that a table was last replaced by. They stand only while the table holds
 * exactly those pages: triggers remove them at its first change, whoever makes it. They are not declared
 * with the master tables, because a restore would bring them back without their triggers.
 */

export const CREATE_DIGESTS = `CREATE TABLE IF NOT EXISTS master.page_digests
  (name TEXT, page INTEGER, digest TEXT, PRIMARY KEY (name, page)) WITHOUT ROWID`;

const CHANGES = ['INSERT', 'UPDATE', 'DELETE'];

const MARK = markOf(dbEntities);

/**
 * Of a reply, whose text is given too, without its time: that is blotted out among the bytes, as encoding
 * a changed text takes long. Under another schema the same reply may give other rows.
 */
export async function digestOf(reply: ArrayBuffer, text: string): Promise<string> {
  const bytes = new Uint8Array(reply.slice());
  const time = /serverTime\W+[^"\\]*/.exec(text);
  if (time) {
    const rest = new TextEncoder().encode(text.slice(time.index)).length;
    const start = bytes.length - rest;
    bytes.fill(0, start, start + time[0].length);
  }
  const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  return `${MARK} ${btoa(String.fromCharCode(...hash))}`;
}

export const DIGEST_OF_PAGE =
  'SELECT digest FROM master.page_digests WHERE name = ? COLLATE NOCASE AND page = ?';

/** Before many rows of a table change, so that the triggers don't run for each. */
export const forgetDigests = (table: string): Statement[] => [
  ...CHANGES.map((change) => ({ sql: `DROP TRIGGER IF EXISTS master.${table}_${change}` })),
  { sql: 'DELETE FROM master.page_digests WHERE name = ?', args: [table] },
];

/** A page that a resumed download brings again, but changed, leaves rows that no digest stands for. */
export function noteDigest(engine: Engine, stage: string, page: number, digest: string): void {
  engine.run(
    `INSERT INTO master.page_digests VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET digest = '' WHERE digest <> excluded.digest`,
    [stage, page, digest],
  );
}

/** Call when the rows of the staging table have become those of `table`. */
export function adoptDigests(engine: Engine, stage: string, table: string): void {
  engine.run('UPDATE master.page_digests SET name = ? WHERE name = ?', [table, stage]);
  for (const change of CHANGES) {
    engine.run(
      `CREATE TRIGGER master.${table}_${change} AFTER ${change} ON ${table}
       BEGIN DELETE FROM page_digests WHERE name = '${table}'; END`,
    );
  }
}
