import { isRecord, parsePayload } from '../../base/payload';
import { NO_TAX_NUMBER, userText } from '../../domain/user';
import type { Runner, SqlValue } from '../../platform/database';
import { type RegisterName, registerNames, registers } from '../cards/registers';
import { storeWith } from '../changes';
import { db, tenantFile } from '../databases';
import { adoptFile } from '../import/accountingSystem';
import { movesOf } from '../import/ownMoves';
import { joinedValues, keptValues, restoreSurvivors } from '../import/survivors';
import { docEntities } from '../schema/documentSchema';
import type { MasterTable } from '../schema/masterSchema';
import { bringUpToDate } from '../schema/migrate';
import { reindex } from '../search/searchIndex';
import { searchSources } from '../search/searchJobs';
import { stockMoved } from '../stock/stockFigures';
import { table } from '../tables';
import { COLLISION_KEY } from './counters';
import { adoptOver, REMEMBERED } from './over';
import { DOCUMENT, type DocumentRow, UNSENT } from './row';
import { adoptUsedNumbers } from './usedNumbers';

/*
 * A document file is named after the server's address, and one server has several: by name, by number, in
 * the office's own network. So the device remembers whose each file is, also over a sign-out, and what
 * waits in another file of the same company is moved into the one that is open.
 */

const CREATE = `CREATE TABLE IF NOT EXISTS main.evrak_dosyalari
  (dosya TEXT PRIMARY KEY, adres TEXT, vkn TEXT, kullanici TEXT) WITHOUT ROWID`;

/** The company's tax number; empty while nobody has told it. */
export function companyNumber(): string {
  const vkn = userText('sirket_vkn');
  return vkn === NO_TAX_NUMBER ? '' : vkn;
}

/** Notes whose documents the open file holds. */
export async function noteOwner(adres: string): Promise<void> {
  await db.run(CREATE);
  await db.run('INSERT OR REPLACE INTO main.evrak_dosyalari VALUES (?, ?, ?, ?)', [
    tenantFile,
    adres,
    companyNumber(),
    userText('tam_adi') || userText('kullanici_adi'),
  ]);
}

export interface Elsewhere {
  dosya: string;
  adres: string;
  vkn: string;
  kullanici: string;
  /** How many documents and changes the server has not accepted, and how much was begun. */
  waiting: number;
}

const OTHER = 'other';

async function within<T>(dosya: string, work: () => Promise<T>): Promise<T> {
  await db.attach(OTHER, dosya);
  try {
    await bringUpToDate(db, OTHER, docEntities);
    return await work();
  } finally {
    await db.detach(OTHER);
  }
}

const WAITING = `(SELECT count(*) FROM ${OTHER}.doc2 WHERE ${UNSENT})
  + (SELECT total(json_array_length(_value)) FROM ${OTHER}.doc
     WHERE json_valid(_value) AND _id NOT LIKE '%_gonderilen' AND _id NOT LIKE '%_yanitsiz')
  + (SELECT count(*) FROM ${OTHER}.terminal_odemeleri WHERE islendi = 0)
  + (SELECT count(*) FROM ${OTHER}.terminal_bildirimleri)
  + (SELECT count(*) FROM ${OTHER}.pazaryeri_kapanislari)
  + (SELECT count(*) FROM ${OTHER}.depo_sayim_yedekler)
  + (SELECT count(*) FROM ${OTHER}.etiket_kuyruk_yedek)`;

/** The other files that hold anything. */
export async function documentsElsewhere(): Promise<Elsewhere[]> {
  const files = await db.rows<Omit<Elsewhere, 'waiting'>>(
    'SELECT * FROM main.evrak_dosyalari WHERE dosya <> ?',
    [tenantFile],
  );
  const found: Elsewhere[] = [];
  for (const file of files) {
    const row = await within(file.dosya, () =>
      db.row<{ waiting: number }>(
        `SELECT ${WAITING} AS waiting WHERE waiting > 0
           OR EXISTS (SELECT 1 FROM ${OTHER}.doc2) OR EXISTS (SELECT 1 FROM ${OTHER}.doc)
           OR EXISTS (SELECT 1 FROM ${OTHER}.kullanilan_numaralar)`,
      ),
    );
    if (row) found.push({ ...file, ...row });
  }
  return found;
}

/** Moves all that another file holds into the open one, or nothing. */
export const takeOver = ({ dosya }: Pick<Elsewhere, 'dosya'>): Promise<void> =>
  within(dosya, async () => {
    await adoptFile(OTHER);
    const tables = Object.fromEntries(
      registerNames.map((name) => [name, table(registers[name].table)]),
    ) as Record<RegisterName, MasterTable>;
    await db.transaction((tx) => tx.job('giveWay', { file: OTHER, tables }));
    const values = joinedValues(await keptValues(OTHER));
    await storeWith({ values }, (tx) => merge(tx, OTHER));
  });

/** What a table's rows name by number gets numbers of its own in the open file. */
const REFERENCES: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  depo_sayim_yedek_satirlari: { yedek_id: 'depo_sayim_yedekler' },
};

/** Adds what documents have done to stocks and balances that lack them. `which` names their rows. */
export async function addMoves(tx: Runner, which: string, args: SqlValue[] = []): Promise<void> {
  const rows = await tx.rows<DocumentRow>(`SELECT ${DOCUMENT} FROM ${which}`, args);
  for (const move of rows.flatMap((row) => [...movesOf(row)])) {
    const { sql, args } = stockMoved(...move);
    await tx.run(sql, args);
  }
  await tx.run(
    `UPDATE CARI_HESAPLAR SET bakiye = ROUND(bakiye + moved.total, 8)
     FROM (SELECT evrakCariKodu, sum(cariHareket) AS total FROM ${which} GROUP BY evrakCariKodu) moved
     WHERE cari_kodu = moved.evrakCariKodu AND moved.total <> 0`,
    args,
  );
}

export async function merge(tx: Runner, from: string): Promise<void> {
  const others = ['doc', 'dbFeature', ...REMEMBERED];
  const tables = Object.entries(docEntities.tables).filter(([table]) => !others.includes(table));
  await adoptUsedNumbers(tx, from);
  await adoptOver(tx, from);
  // A backup may have brought the same document here.
  await tx.run(
    `DELETE FROM ${from}.doc2 WHERE evrakUUID <> '' AND evrakUUID IN (SELECT evrakUUID FROM documents.doc2)`,
  );
  // The stocks and balances that came with the first download lack these documents.
  await addMoves(tx, `${from}.doc2 WHERE ${UNSENT}`);
  await joinLabels(tx, from);
  const highest: Record<string, number> = {};
  for (const [table, columns] of tables) {
    if (!('id' in columns)) continue;
    const row = await tx.row<{ id: number | null }>(`SELECT max(id) AS id FROM documents.${table}`);
    highest[table] = row?.id ?? 0;
  }
  for (const [table, columns] of tables) {
    const names = Object.keys(columns);
    const values = names.map((name) => {
      const numberedIn = name === 'id' ? table : REFERENCES[table]?.[name];
      return numberedIn ? `${name} + ${highest[numberedIn]}` : name;
    });
    await tx.run(
      `INSERT OR IGNORE INTO documents.${table} (${names.join(', ')})
       SELECT ${values.join(', ')} FROM ${from}.${table}`,
    );
    await tx.run(`DELETE FROM ${from}.${table}`);
  }
  for (const table of REMEMBERED) await tx.run(`DELETE FROM ${from}.${table}`);
  await mergeValues(tx, from);
  await restoreSurvivors(tx);
  await tx.job('layWaitingEdits');
  for (const [table, { code }] of Object.entries(searchSources)) {
    const rows = await tx.rows<{ code: string }>(
      `SELECT ${code} AS code FROM ${table} WHERE id < 0`,
    );
    await reindex(tx, table as MasterTable, ...rows.map((row) => row.code));
  }
}

/** The queue of labels is one row: of two, the later would hide the other. */
async function joinLabels(tx: Runner, from: string): Promise<void> {
  const last = (file: string) =>
    tx.row<{ id: number; icerik: string }>(
      `SELECT id, icerik FROM ${file}.etiket_kuyruk_yedek ORDER BY id DESC LIMIT 1`,
    );
  const [own, theirs] = [await last('documents'), await last(from)];
  const [a, b] = [parsePayload(own?.icerik), parsePayload(theirs?.icerik)];
  if (!own || !Array.isArray(a) || !Array.isArray(b)) return;
  await tx.run('UPDATE documents.etiket_kuyruk_yedek SET icerik = ? WHERE id = ?', [
    JSON.stringify([...a, ...b]),
    own.id,
  ]);
  await tx.run(`DELETE FROM ${from}.etiket_kuyruk_yedek`);
}

/** Lists that wait for the server are joined; of two counters the higher counts. */
async function mergeValues(tx: Runner, from: string): Promise<void> {
  const rows = await tx.rows<{ _id: string; theirs: string; own: string | null }>(
    `SELECT t._id, t._value AS theirs, o._value AS own
     FROM ${from}.doc t LEFT JOIN documents.doc o ON o._id = t._id`,
  );
  for (const { _id, theirs, own } of rows) {
    const [a, b] = [parsePayload(own), parsePayload(theirs)];
    let value = own ?? theirs;
    if (Array.isArray(a) && Array.isArray(b)) value = JSON.stringify([...b, ...a]);
    const isBehind = isRecord(a) && isRecord(b) && Number(a.sira) < Number(b.sira);
    if (_id === COLLISION_KEY && isBehind) value = theirs;
    await tx.run('INSERT OR REPLACE INTO documents.doc (_id, _value) VALUES (?, ?)', [_id, value]);
  }
  await tx.run(`DELETE FROM ${from}.doc`);
}
