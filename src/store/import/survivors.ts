import * as v from 'valibot';
import { parsePayload } from '../../base/payload';
import { json, read } from '../../base/schemas';
import {
  getlocalstorage,
  type StorageValues,
  setlocalstorage,
  storageKeys,
} from '../../base/storage';
import { storedKinds } from '../../domain/storedKinds';
import { ASKIDA_FATURA, askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import { isSignedIn, userText } from '../../domain/user';
import type { Row, Runner } from '../../platform/database';
import { db } from '../databases';
import { GUNLUK_OZET } from '../documents/dailySummary';
import { LAST_READING } from '../queues/odometer';
import { type MasterTable, masterTables } from '../schema/masterSchema';
import { DB_TABLES, dataSet } from './dataSets';
import { unsent } from './deviceRows';

/*
 * What outlives a sign-out, though master data and storage are emptied. Meanwhile it waits in the document file.
 */

const UNSENT_ROWS = 'gonderilmemis_kayitlar';
const Rows = v.record(
  v.string(),
  v.array(v.record(v.string(), v.nullable(v.union([v.string(), v.number()])))),
);

/** Whose day the storage holds. The user himself is forgotten before his data are. */
const DAY_OWNER = 'gun_sahibi';
const dayOf = (kullanici_adi: string): string => `kullanici_gunu:${kullanici_adi}`;
const UserDay = v.object({ values: v.record(v.string(), v.string()), rows: Rows });

export function noteDayOwner(): void {
  if (isSignedIn()) setlocalstorage(DAY_OWNER, userText('kullanici_adi'));
}

export async function keepSurvivors(tx: Runner): Promise<void> {
  await keepUnsentRows(tx);
  await keepSuspendedInvoice(tx);
  await keepDay(tx);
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

/** He hands over his cash by the summary; the visits that he has closed stay closed. */
async function keepDay(tx: Runner): Promise<void> {
  const numbers = [...storedKinds.values()].flatMap(({ lastNumberKey = [] }) => lastNumberKey);
  const keys = [...storageKeys(GUNLUK_OZET), LAST_READING, ...numbers];
  const { keep } = dataSet(DB_TABLES.ROTA_TANIMLARI);
  const day = {
    values: Object.fromEntries(keys.map((key) => [key, getlocalstorage(key)])),
    rows: { ROTA_TANIMLARI: await tx.rows(`SELECT * FROM ROTA_TANIMLARI WHERE ${keep}`) },
  };
  await tx.run('INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)', [
    dayOf(getlocalstorage(DAY_OWNER)),
    JSON.stringify(day),
  ]);
}

/** What a document file keeps of the storage: the suspended invoice of the tenant, and the day of this user. */
export async function keptValues(file = 'documents'): Promise<StorageValues> {
  const kept = async (id: string) =>
    (await db.row<{ _value: string }>(`SELECT _value FROM ${file}.doc WHERE _id = ?`, [id]))
      ?._value;
  const fatura = await kept(ASKIDA_FATURA);
  const day = read(json(UserDay), await kept(dayOf(userText('kullanici_adi'))));
  return { ...day?.values, ...(fatura && { [ASKIDA_FATURA]: fatura }) };
}

/** The same, where the storage holds values of its own by now. */
export function joinedValues(kept: StorageValues): StorageValues {
  const values = Object.entries(kept).map(([key, theirs]) => {
    const own = getlocalstorage(key);
    const [a, b] = [parsePayload(own), parsePayload(theirs)];
    const isList = Array.isArray(a) && Array.isArray(b);
    return [key, isList ? JSON.stringify([...b, ...a]) : own || theirs];
  });
  const isPaid = kept[ASKIDA_FATURA] && !askida_fatura_var_mi();
  return {
    ...Object.fromEntries(values),
    ...(isPaid && { [ASKIDA_FATURA]: kept[ASKIDA_FATURA] }),
  };
}

/** Puts the rows that were kept back into the tenant's master data. `keptValues` has the rest. */
export async function restoreSurvivors(tx: Runner): Promise<void> {
  const kept = async (id: string) =>
    (await tx.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [id]))?._value;
  const day = dayOf(userText('kullanici_adi'));
  await restoreRows(tx, read(json(UserDay), await kept(day))?.rows ?? {});
  await restoreRows(tx, v.parse(json(Rows), (await kept(UNSENT_ROWS)) ?? '{}'));
  for (const id of [ASKIDA_FATURA, day, UNSENT_ROWS]) {
    await tx.run('DELETE FROM doc WHERE _id = ?', [id]);
  }
}

async function restoreRows(tx: Runner, rows: v.InferOutput<typeof Rows>): Promise<void> {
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
}
