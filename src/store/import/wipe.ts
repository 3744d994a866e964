import * as v from 'valibot';
import { json } from '../../base/schemas';
import { clearStorage, getlocalstorage, type StorageValues } from '../../base/storage';
import { ASKIDA_FATURA } from '../../domain/suspendedInvoice';
import type { Row, Runner } from '../../platform/database';
import { db } from '../databases';
import { backupLabelPrintDoc, getLabelPrintDoc } from '../documents/labelQueueBackup';
import { type MasterTable, masterTables } from '../schema/masterSchema';
import { forgetSearchIndex } from '../search/searchJobs';
import { RETIRED, STAGES } from './dataSets';
import { unsent } from './deviceRows';
import { forgetDigests } from './digests';

const UNSENT_ROWS = 'gonderilmemis_kayitlar';
const UnsentRows = v.record(
  v.string(),
  v.array(v.record(v.string(), v.nullable(v.union([v.string(), v.number()])))),
);

/**
 * Empties the key-value storage, then the master data. If the second step fails it throws, and the
 * next set-up deletes the remaining rows, because the storage no longer marks the data as ready.
 */
export async function wipePelmorData(): Promise<void> {
  // How far printing has come stands in the storage, the queue itself does not.
  const items = await getLabelPrintDoc();
  if (items) await backupLabelPrintDoc({ items, sadece_evrak: false }).catch(console.error);
  await db.transaction(async (tx) => {
    if (getlocalstorage('dbok') === '1') {
      await keepUnsentRows(tx);
      await keepSuspendedInvoice(tx);
    }
    await tx.run('DELETE FROM main.storage');
  });
  clearStorage();
  await db.transaction(emptyMasterData);
  // On a full device it may fail; the data is gone from the tables all the same.
  await eraseDeleted().catch(console.error);
}

/** Deleted rows stay readable in their file until it is rebuilt, and in its journal until that is cut. */
export async function eraseDeleted(): Promise<void> {
  for (const file of ['main', 'master']) {
    await db.run(`PRAGMA ${file}.journal_size_limit = 0`);
    await db.run(`VACUUM ${file}`);
  }
}

export async function emptyMasterData(tx: Runner): Promise<void> {
  for (const table of [...STAGES, RETIRED]) {
    await tx.run(`DROP TABLE IF EXISTS master.${table}`);
  }
  for (const table of Object.keys(masterTables)) {
    for (const { sql, args } of [...forgetDigests(table), ...forgetSearchIndex(table)]) {
      await tx.run(sql, args);
    }
    await tx.run(`DELETE FROM master.${table}`);
  }
}

/**
 * Unsent rows made on the device exist nowhere else, so they are saved in the tenant's document file.
 */
async function keepUnsentRows(tx: Runner): Promise<void> {
  const kept: Partial<Record<MasterTable, Row[]>> = {};
  for (const table of Object.keys(masterTables) as MasterTable[]) {
    const condition = unsent(table);
    const rows = condition ? await tx.rows(`SELECT * FROM ${table} WHERE ${condition}`) : [];
    if (rows.length > 0) kept[table] = rows;
  }
  if (Object.keys(kept).length === 0) return;
  await tx.run('INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)', [
    UNSENT_ROWS,
    JSON.stringify(kept),
  ]);
}

/** Nobody gets round it by signing out: its customer still has to pay. */
async function keepSuspendedInvoice(tx: Runner): Promise<void> {
  const fatura = getlocalstorage(ASKIDA_FATURA);
  if (fatura === '') return;
  await tx.run('INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)', [ASKIDA_FATURA, fatura]);
}

/** The value that brings back the suspended invoice of the tenant. Its row goes with `restoreUnsentRows`. */
export async function keptSuspendedInvoice(): Promise<StorageValues> {
  const kept = await db.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [
    ASKIDA_FATURA,
  ]);
  return kept ? { [ASKIDA_FATURA]: kept._value } : {};
}

/** Restores the rows saved at a sign-out into the tenant's emptied master data. */
export async function restoreUnsentRows(tx: Runner): Promise<void> {
  await tx.run('DELETE FROM doc WHERE _id = ?', [ASKIDA_FATURA]);
  const kept = await tx.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [
    UNSENT_ROWS,
  ]);
  if (!kept) return;
  const rows = v.parse(json(UnsentRows), kept._value);
  for (const [table, declared] of Object.entries(masterTables)) {
    for (const row of rows[table] ?? []) {
      // A log entry may have got any number meanwhile.
      const columns = Object.keys(declared).filter(
        (it) => it in row && !(table === 'LOG' && it === 'id'),
      );
      // After a download the server may have a row that was new here, but not yet what was done with its own.
      const isNew = Number(row.id) < 0;
      const conflict = isNew ? 'IGNORE' : 'REPLACE';
      const other = isNew
        ? await tx.row(`SELECT * FROM ${table} WHERE id = ?`, [row.id ?? null])
        : undefined;
      // Under another address, another new row may have got the same id.
      if (other && columns.some((column) => other[column] !== row[column])) {
        const next = await tx.row<{ id: number }>(
          `SELECT MIN(CAST(id AS INTEGER)) - 1 AS id FROM ${table}`,
        );
        row.id = next?.id ?? null;
      }
      await tx.run(
        `INSERT OR ${conflict} INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
        columns.map((column) => row[column] ?? null),
      );
    }
  }
  await tx.run('DELETE FROM doc WHERE _id = ?', [UNSENT_ROWS]);
}
