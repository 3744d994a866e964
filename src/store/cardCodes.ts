import type { Engine } from '../platform/database';
import { db } from './databases';
import { forgetSpellings, spellingFor } from './import/spellings';
import { usesTwins } from './tables';

const CODES = ['stok_kodu', 'cari_kodu'] as const;

export const codeJobs = {
  /** The spellings that the cards have for these codes. */
  cardCodes(engine: Engine, { codes, twins }: { codes: readonly string[][]; twins: boolean }) {
    forgetSpellings();
    return CODES.map((column, n) => {
      const spell = spellingFor(engine, 'SATIS_SARTLARI', column, twins);
      return codes[n]?.map((code) => spell?.(code) ?? code) ?? [];
    });
  },
};

/** Rows of a reply with the codes that their items and customers have on the device. */
export async function withCardCodes<Row>(rows: readonly Row[]): Promise<Row[]> {
  if (rows.length === 0) return [];
  const codesOf = (column: string) =>
    rows.map((row) => String((row as Record<string, unknown>)[column] ?? ''));
  const found = await db.job('cardCodes', {
    codes: CODES.map(codesOf),
    twins: usesTwins(),
  });
  return rows.map((row, place) => {
    const own = CODES.flatMap((column, n) =>
      column in Object(row) ? [[column, found[n]?.[place]]] : [],
    );
    return { ...row, ...Object.fromEntries(own) };
  });
}
