import type { Runner, SqlValue } from '../../platform/database';
import type { Changes } from '../changes';
import { db } from '../databases';
import { marks } from './row';

/*
 * Every number that was used, whoever gave it: a counter, the user, a scan. Triggers of the documents'
 * table note those of documents. They outlast their document, a sign-out and a restore, and go along to
 * another address, so that none is given twice.
 */

/** Who bears a number: a type of document, or the counter that has given it to something else. */
type Bearers = readonly string[];

/**
 * The highest number of a series. Texts sort above all numbers: they are left out. Each bearer is looked up by
 * itself, so that it takes no longer after years.
 */
export async function highestUsed(bearers: Bearers, seri: string): Promise<number> {
  const row = await db.row<{ sira: number | null }>(
    `SELECT max((SELECT max(sira) FROM kullanilan_numaralar
       WHERE tur = value AND seri = ? AND sira < '')) AS sira
     FROM json_each(?)`,
    [seri, JSON.stringify(bearers)],
  );
  return row?.sira ?? 0;
}

/** What has become of a number. One whose document was deleted unsent may be typed again. */
export async function useOf(
  bearers: Bearers,
  seri: SqlValue,
  sira: SqlValue,
): Promise<'none' | 'given back' | 'taken'> {
  const row = await db.row<{ silindi: number }>(
    `SELECT silindi FROM kullanilan_numaralar
     WHERE seri = ? AND sira = ? AND tur IN (${marks(bearers)}) ORDER BY silindi LIMIT 1`,
    [seri, sira, ...bearers],
  );
  if (!row) return 'none';
  return row.silindi ? 'given back' : 'taken';
}

/** Notes a number that no row of a document bears. */
export const noteUsed = (bearer: string, seri: string, sira: number | string): Changes => ({
  statements: [
    {
      sql: `INSERT INTO kullanilan_numaralar (tur, seri, sira) VALUES (?, ?, ?)
        ON CONFLICT DO UPDATE SET silindi = 0`,
      args: [bearer, seri, sira],
    },
  ],
});

/** Adds what another document file knows. Call it before the documents of that file are touched. */
export async function adoptUsedNumbers(tx: Runner, from: string): Promise<void> {
  await tx.run(
    `INSERT INTO documents.kullanilan_numaralar (tur, seri, sira, silindi)
     SELECT tur, seri, sira, silindi FROM ${from}.kullanilan_numaralar WHERE true
     ON CONFLICT DO UPDATE SET silindi = min(silindi, excluded.silindi)`,
  );
}
