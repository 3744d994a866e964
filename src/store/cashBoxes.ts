import { formatYYYYMMDD } from '../base/dates';
import { KASA_TIPI } from '../domain/enums';
import { db } from './databases';
import type { MasterRow } from './schema/masterSchema';

export type CashBox = Pick<
  MasterRow<'KASA_TANIMLARI'>,
  'id' | 'kasa_adi' | 'kasa_kodu' | 'kasa_tipi' | 'vade'
>;

/** Where the types of a company that counts from 0 differ from `KASA_TIPI`; its 2 is none of ours. */
const FROM_ZERO: Readonly<Record<number, KASA_TIPI | null>> = {
  0: KASA_TIPI.Nakit,
  1: KASA_TIPI.Çek,
  2: null,
  3: KASA_TIPI.Senet,
};

/**
 * The cash boxes that are assigned, to this user when one is named, each with its type as `KASA_TIPI` has
 * it. A company codes the types in one of two ways, and only one of them has a type 0.
 */
export async function kasalar_getir(kullanici_adi?: string): Promise<CashBox[]> {
  const rows = await db.rows<CashBox & { fromZero: number }>(
    `SELECT id, kasa_adi, kasa_kodu, kasa_tipi, vade,
       EXISTS (SELECT 1 FROM KASA_TANIMLARI WHERE kasa_tipi = 0) AS fromZero
     FROM KASA_TANIMLARI WHERE kasa_kodu IN (
       SELECT kasa_kodu FROM KULLANICI_KASA_TANIMLARI WHERE ?1 IS NULL OR kullanici_adi = ?1)
     ORDER BY kasa_tipi, rowid`,
    [kullanici_adi ?? null],
  );
  return rows.map(({ fromZero, ...box }) => {
    const kasa_tipi = fromZero && box.kasa_tipi !== null ? FROM_ZERO[box.kasa_tipi] : undefined;
    return kasa_tipi === undefined ? box : { ...box, kasa_tipi };
  });
}

/** A box as a payment names it, with the day on which what is paid into it today falls due. */
export function boxChoice({
  kasa_kodu,
  kasa_adi,
  vade,
}: Awaited<ReturnType<typeof kasalar_getir>>[number]) {
  const due = new Date();
  due.setDate(due.getDate() + (Number(vade) || 0));
  return { kasa_adi: kasa_adi ?? '', kasa_kodu: kasa_kodu ?? '', kasa_vade: formatYYYYMMDD(due) };
}
