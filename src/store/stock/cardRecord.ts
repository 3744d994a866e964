import { formatYYYYMMDDTIME } from '../../base/dates';
import type { Numeral } from '../../base/numbers';
import type { Runner, SqlValue } from '../../platform/database';
import { db } from '../databases';
import type { MasterRow } from '../schema/masterSchema';
import { inOrder, table } from '../tables';
import { UNITS, type UnitNo } from './units';

/** A stock card as the queues carry it. Unit factors are positive here. */
export type CardRecord = Record<`birim${UnitNo}_adi`, string> &
  Record<`birim${UnitNo}_katsayi`, Numeral> & {
    stok_kodu: string;
    stok_adi: string;
    stok_ana_grup_kodu?: string;
    stok_alt_grup_kodu?: string;
    doviz_kur_no: string;
    fiyat: Numeral;
    perakende_kdv: string;
    toptan_kdv: string;
    iskonto_yapilamaz?: string;
    iskd: Numeral;
    barkod?: string;
    sube_miktar?: number;
    sube_maliyet_fiyat?: number;
  };

const units = <T>(of: (n: UnitNo) => [name: string, factor: T]): Record<string, string | T> =>
  Object.fromEntries(
    UNITS.flatMap((n) => {
      const [name, factor] = of(n);
      return [
        [`birim${n}_adi`, name],
        [`birim${n}_katsayi`, factor],
      ];
    }),
  );

/** The row of a card, by the names that its record has too. */
export const cardColumns = (card: CardRecord): Record<string, SqlValue> => ({
  stok_adi: card.stok_adi,
  stok_ana_grup_kodu: card.stok_ana_grup_kodu ?? '',
  stok_alt_grup_kodu: card.stok_alt_grup_kodu ?? '',
  perakende_kdv: card.perakende_kdv,
  toptan_kdv: card.toptan_kdv,
  doviz_kur_no: card.doviz_kur_no,
  iskonto_yapilamaz: String(card.iskonto_yapilamaz === '1'),
  iskd: Number(card.iskd) || 0,
  ...units((n) => [
    card[`birim${n}_adi`],
    (n === 1 ? 1 : -1) * Number(card[`birim${n}_katsayi`]) || 0,
  ]),
});

export const priceColumns = (card: CardRecord) => ({
  fiyat: Number(card.fiyat),
  doviz_kur_no: card.doviz_kur_no,
  kdv_dahil: 'true',
  iskonto_kodu: '',
  aciklama: '',
  fiyat_degisiklik_tarihi: formatYYYYMMDDTIME(new Date()),
});

export const stockCardOf = (
  stok_kodu: string,
  from: Runner = db,
): Promise<MasterRow<'STOKLAR'> | undefined> =>
  from.row(`SELECT * FROM ${table('STOKLAR')} WHERE stok_kodu = ?`, [stok_kodu]);

type PriceRow = Pick<
  MasterRow<'STOK_SATIS_FIYAT_LISTELERI'>,
  'stok_kodu' | 'sira_no' | 'depo_kodu' | 'doviz_kur_no' | 'fiyat' | 'kdv_dahil'
>;

/** The price that goes with a card: that of list 1 in the main warehouse, or of a card made here. */
export const cardPriceOf = (stok_kodu: string, from: Runner = db): Promise<PriceRow | undefined> =>
  from.row(
    `SELECT f.stok_kodu, f.sira_no, f.depo_kodu, f.doviz_kur_no, f.fiyat, f.kdv_dahil
     FROM ${table('STOK_SATIS_FIYAT_LISTELERI')} f JOIN ${table('STOKLAR')} s USING (stok_kodu)
     WHERE f.stok_kodu = ? AND f.sira_no = 1 AND (f.id < 0 OR f.depo_kodu =
       (SELECT depo_kodu FROM ${table('DEPOLAR')} WHERE tipi = 0 ${inOrder('DEPOLAR')} LIMIT 1))
     ORDER BY f.doviz_kur_no IS s.doviz_kur_no DESC, f.rowid LIMIT 1`,
    [stok_kodu],
  );

/**
 * What the rows of a card hold, in the members of its record. A figure that can't be read here may be in order
 * at the back office: it is left out, and stays there as it is.
 */
export async function recordOfRows(
  tx: Runner,
  stok_kodu: string,
): Promise<Record<string, unknown> | undefined> {
  const card = await stockCardOf(stok_kodu, tx);
  if (!card) return undefined;
  const price = await cardPriceOf(stok_kodu, tx);
  return {
    stok_adi: card.stok_adi ?? '',
    stok_ana_grup_kodu: card.stok_ana_grup_kodu ?? '',
    stok_alt_grup_kodu: card.stok_alt_grup_kodu ?? '',
    stok_reyon_kodu: card.stok_reyon_kodu ?? '',
    tevkifat: card.tevkifat ?? 0,
    doviz_kur_no: String((price ?? card).doviz_kur_no ?? ''),
    ...(price && { fiyat: price.fiyat === null ? undefined : String(price.fiyat) }),
    perakende_kdv: String(card.perakende_kdv ?? ''),
    toptan_kdv: String(card.toptan_kdv ?? ''),
    // Only a plain "true" bars discounts.
    iskonto_yapilamaz: String(card.iskonto_yapilamaz) === 'true' ? '1' : '0',
    iskd: String(card.iskd ?? 0),
    ...units((n) => {
      const name = card[`birim${n}_adi`] ?? '';
      const factor = Math.abs(Number(card[`birim${n}_katsayi`]));
      return [name, name ? factor || undefined : factor];
    }),
  };
}
