import * as v from 'valibot';
import { formatYYYYMMDD } from '../../base/dates';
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
import type { Row, Runner, Statement } from '../../platform/database';
import { type Register, registerNames, registers } from '../cards/registers';
import { db } from '../databases';
import { isMadeHere } from '../deviceRow';
import { type DlReport, entriesIn, GUNLUK_OZET, joinedSummary } from '../documents/dailySummary';
import { noteBackup } from '../documents/over';
import { EVRAK_AKTARIM_DURUM } from '../documents/row';
import { LAST_READING } from '../queues/odometer';
import { type MasterTable, masterTables } from '../schema/masterSchema';
import { table } from '../tables';
import { noteSystemOnce } from './accountingSystem';
import { DB_TABLES, dataSet } from './dataSets';
import { NAMED_CARDS, UNSENT_ROWS, USER_DAY, unsent } from './unsentRows';

/*
 * What outlives a sign-out, though master data and storage are emptied. Meanwhile it waits in the document file.
 */

const Rows = v.record(
  v.string(),
  v.array(v.record(v.string(), v.nullable(v.union([v.string(), v.number()])))),
);

/** Whose day the storage holds. The user himself is forgotten before his data are. */
const DAY_OWNER = 'gun_sahibi';
const dayOf = (kullanici_adi: string): string => USER_DAY + kullanici_adi;
const UserDay = v.object({
  /** When it was put aside. */
  tarih: v.string(),
  values: v.record(v.string(), v.string()),
  summary: v.record(v.string(), v.array(v.unknown())),
  rows: Rows,
});

export function noteDayOwner(): void {
  const user = userText('kullanici_adi');
  if (isSignedIn() && getlocalstorage(DAY_OWNER) !== user) setlocalstorage(DAY_OWNER, user);
}

export async function keepSurvivors(tx: Runner): Promise<void> {
  await noteSystemOnce(tx);
  await keepUnsentRows(tx);
  await keepNamedCards(tx);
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

async function keepNamedCards(tx: Runner): Promise<void> {
  const kept: Partial<Record<MasterTable, Row[]>> = {};
  for (const name of registerNames) {
    const { code, within, members, ...register }: Register = registers[name];
    const cards = table(register.table);
    kept[cards] = await tx.rows(
      `SELECT * FROM ${cards} WHERE id > 0 AND ${within ?? code} IN (
         SELECT named.value FROM doc2, json_tree(iif(json_valid(evrakDetay), evrakDetay, 'null')) named
         WHERE evrakAktarimDurum <> ? AND named.key IN (SELECT value FROM json_each(?)))`,
      [EVRAK_AKTARIM_DURUM.AKTARILDI, JSON.stringify(within ? [within] : members)],
    );
  }
  kept.SILINEN_KARTLAR = await tx.rows("SELECT * FROM SILINEN_KARTLAR WHERE kod <> ''");
  // By these another accounting system knows whose ids stand in the documents.
  for (const name of [table('DOVIZ'), table('STOK_BIRIMLERI')]) {
    kept[name] = await tx.rows(`SELECT * FROM ${name}`);
  }
  await tx.run('INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)', [
    NAMED_CARDS,
    JSON.stringify(kept),
  ]);
}

/** Nobody gets round it by signing out: its customer still has to pay. */
const keepSuspendedInvoice = (tx: Runner): Promise<unknown> =>
  tx.run('INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)', [
    ASKIDA_FATURA,
    getlocalstorage(ASKIDA_FATURA),
  ]);

/** Those that were closed, or have brought a document. */
export const todaysVisits = async (tx: Runner): Promise<v.InferOutput<typeof Rows>> => ({
  ROTA_TANIMLARI: await tx.rows(
    `SELECT * FROM ROTA_TANIMLARI WHERE ${dataSet(DB_TABLES.ROTA_TANIMLARI).keep}`,
  ),
});

/** He hands over his cash by the summary; the visits that he has closed stay closed. */
async function keepDay(tx: Runner): Promise<void> {
  const numbers = [...storedKinds.values()].flatMap(({ lastNumberKey = [] }) => lastNumberKey);
  const values = [LAST_READING, ...numbers].map((key) => [key, getlocalstorage(key)]);
  const summary = [GUNLUK_OZET, ...storageKeys(GUNLUK_OZET)].map((key) => [
    key,
    entriesIn(getlocalstorage(key)),
  ]);
  const day = {
    tarih: formatYYYYMMDD(new Date()),
    values: Object.fromEntries(values),
    summary: Object.fromEntries(summary),
    rows: await todaysVisits(tx),
  };
  await tx.run('INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)', [
    dayOf(getlocalstorage(DAY_OWNER)),
    JSON.stringify(day),
  ]);
}

const EVERY_DAY = `_id GLOB '${USER_DAY}*'`;

/**
 * Takes documents out of the days that wait. Whoever changes or deletes a colleague's document is the one who has
 * saved it last, and has it in his own day, if at all.
 */
export const leaveWaitingDays = (uuids: readonly string[]): Statement => ({
  sql: `UPDATE doc SET _value = json_set(_value, '$.summary', json((
      SELECT json_group_object(day.key, json((
        SELECT json_group_array(json(entry.value)) FROM json_each(day.value) entry
        WHERE ifnull(entry.value ->> 'uuid', '') NOT IN (SELECT value FROM json_each(?)))))
      FROM json_each(_value, '$.summary') day)))
    WHERE ${EVERY_DAY}`,
  args: [JSON.stringify(uuids.filter(Boolean))],
});

export const waitingDays = (tx: Runner): Promise<Row[]> =>
  tx.rows(`SELECT _id, _value FROM doc WHERE ${EVERY_DAY}`);

/** Of users who haven't come back since. */
export const forgetWaitingDays = (before: string): Promise<unknown> =>
  db.run(`DELETE FROM doc WHERE ${EVERY_DAY} AND _value ->> 'tarih' < ?`, [before]);

/** What a backup takes along of the storage. */
export async function keepForBackup(tx: Runner): Promise<void> {
  await noteSystemOnce(tx);
  await noteBackup(tx);
  await keepSuspendedInvoice(tx);
  await keepDay(tx);
}

type Kept = Record<string, string>;

/** What a document file keeps of the storage: the suspended invoice of the tenant, and the day of this user. */
export async function keptValues(file = 'documents'): Promise<Kept> {
  const kept = async (id: string) =>
    (await db.row<{ _value: string }>(`SELECT _value FROM ${file}.doc WHERE _id = ?`, [id]))
      ?._value;
  const fatura = await kept(ASKIDA_FATURA);
  const day = read(json(UserDay), await kept(dayOf(userText('kullanici_adi'))));
  const summary = Object.entries(day?.summary ?? {}).map(([key, list]) => [
    key,
    JSON.stringify(list),
  ]);
  return {
    ...day?.values,
    ...Object.fromEntries(summary),
    ...(fatura !== undefined && { [ASKIDA_FATURA]: fatura }),
  };
}

const isSummary = (key: string): boolean => key.startsWith(GUNLUK_OZET);

/** The same beside the values that the storage holds by now. */
export function joinedValues(kept: Kept, stays = (_: DlReport) => true): StorageValues {
  const keys = new Set([...Object.keys(kept), ...storageKeys(GUNLUK_OZET)]);
  return Object.fromEntries(
    [...keys].map((key) => {
      const [own, theirs] = [getlocalstorage(key), kept[key] ?? ''];
      if (key === ASKIDA_FATURA) return [key, askida_fatura_var_mi() ? own : theirs || own];
      if (!isSummary(key)) return [key, own || theirs];
      const entries = joinedSummary(entriesIn(own).filter(stays), entriesIn(theirs));
      return [key, JSON.stringify(entries)];
    }),
  );
}

/**
 * Puts the rows that were kept back into the tenant's master data. `keptValues` has the rest. Where no card has come
 * yet, those that documents name tell the download which they mean.
 */
export async function restoreSurvivors(tx: Runner, isEmpty = false): Promise<void> {
  const kept = async (id: string) =>
    (await tx.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [id]))?._value;
  const day = dayOf(userText('kullanici_adi'));
  if (isEmpty) await restoreRows(tx, read(json(Rows), await kept(NAMED_CARDS)) ?? {});
  await restoreRows(tx, read(json(UserDay), await kept(day))?.rows ?? {});
  await restoreRows(tx, v.parse(json(Rows), (await kept(UNSENT_ROWS)) ?? '{}'));
  for (const id of [ASKIDA_FATURA, day, UNSENT_ROWS, NAMED_CARDS]) {
    await tx.run('DELETE FROM doc WHERE _id = ?', [id]);
  }
}

export async function restoreRows(tx: Runner, rows: v.InferOutput<typeof Rows>): Promise<void> {
  for (const [table, declared] of Object.entries(masterTables)) {
    for (const row of rows[table] ?? []) {
      // A log entry may have got any number meanwhile.
      const columns = Object.keys(declared).filter(
        (it) => it in row && !(table === 'LOG' && it === 'id'),
      );
      // After a download the server may have a row that was new here, but not yet what was done with its own.
      const isNew = isMadeHere(row);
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
