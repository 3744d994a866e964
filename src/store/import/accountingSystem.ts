import * as v from 'valibot';
import { json, read } from '../../base/schemas';
import { storeUser } from '../../domain/storedUser';
import { layOver, userNumber, vergi_bilgileri } from '../../domain/user';
import type { Runner, Statement } from '../../platform/database';
import { db } from '../databases';
import { table } from '../tables';

/*
 * What waits here names currencies, units and VAT rates by the ids of the company's accounting system. Its document
 * file says which that is: after a sign-out or a restore nothing else could.
 */

const NOTED = 'muhasebe_sistemi';
const System = v.object({
  entegrasyon_tipi: v.number(),
  /** The VAT rates by their ids. */
  kdv: v.record(v.string(), v.nullable(v.number())),
});

/** Whose ids stand in a document file. Undefined: nobody has noted it yet. */
export async function notedSystem(
  file = 'documents',
): Promise<v.InferOutput<typeof System> | undefined> {
  const row = await db.row<{ _value: string }>(`SELECT _value FROM ${file}.doc WHERE _id = ?`, [
    NOTED,
  ]);
  return row && read(json(System), row._value);
}

/** The user's ids of VAT rates, by those that they had elsewhere. */
export function vatIds(before: Readonly<Record<string, number | null>>): Record<string, string> {
  const now = Object.entries(vergi_bilgileri);
  return Object.fromEntries(
    Object.entries(before).flatMap(([id, rate]) => {
      const same =
        now.find((it) => it[0] === id && it[1] === rate) ?? now.find((it) => it[1] === rate);
      return same ? [[id, same[0]]] : [];
    }),
  );
}

/** Gives what another document file holds the ids that are in use here, where it has those of another system. */
export async function adoptFile(file: string): Promise<void> {
  const other = await notedSystem(file);
  if (!other || other.entegrasyon_tipi === userNumber('entegrasyon_tipi')) return;
  const tables = [table('DOVIZ'), table('STOK_BIRIMLERI')];
  const job = { file, tables, vat: vatIds(other.kdv) };
  await db.transaction((tx) => tx.job('renumberFile', job));
}

/** Notes the system of the user's record. */
export const systemNote = (): Required<Statement> => ({
  sql: 'INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)',
  args: [
    NOTED,
    JSON.stringify({ entegrasyon_tipi: userNumber('entegrasyon_tipi'), kdv: vergi_bilgileri }),
  ],
});

/** The same where an older version has left no note. Since a sign-in, the record may have the VAT rates of another. */
export async function noteSystemOnce(tx: Runner): Promise<void> {
  const { sql, args } = systemNote();
  await tx.run(sql.replace('REPLACE', 'IGNORE'), args);
}

/** Until a download brings the user's record, the terminal works with the system that its data come from. */
export async function adoptSystem(): Promise<void> {
  const { entegrasyon_tipi = userNumber('entegrasyon_tipi') } = (await notedSystem()) ?? {};
  if (entegrasyon_tipi === userNumber('entegrasyon_tipi')) return;
  layOver({ entegrasyon_tipi });
  await storeUser();
}
