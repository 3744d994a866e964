import { roundTo } from '../../base/rounding';
import { userText } from '../../domain/user';
import { db } from '../databases';
import { matchesSql, searchPatterns } from '../search/searchIndex';
import { type Bind, compose, type Slice, sliced } from '../sql';
import { STOCK_NAME } from '../stock/stockSearch';
import { table } from '../tables';

const ALL: Slice = { limit: -1, offset: 0 };

export interface StockQuantity {
  depo_adi: string | null;
  stok_kodu: string;
  stok_adi: string;
  miktar: number;
}

/**
 * Quantities other than 0, in the user's own warehouse if there is one. Documents move stock under a
 * warehouse's code; a quantity that fits no code names its warehouse by id. The plus keeps the rows in the order of
 * their items: by the index of its warehouse, each page would sort them all.
 */
function quantities(bind: Bind): string {
  const own = userText('varsayilan_kaynak_depo_kodu');
  const depolar = table('DEPOLAR');
  return `FROM STOK_MIKTAR m
    CROSS JOIN ${depolar} d
      ON d.id = IFNULL((SELECT id FROM ${depolar} WHERE depo_kodu = m.depo_kodu), m.depo_kodu)
    CROSS JOIN ${table('STOKLAR')} s ON s.stok_kodu = m.stokkodu
    WHERE m.miktar <> 0 ${own && `AND +m.depo_kodu = ${bind(own)}`}`;
}

/** By item code, so that an item can be found in it. */
export const stockQuantities = (slice = ALL): Promise<StockQuantity[]> =>
  db.rows(
    ...compose(
      (bind) => `SELECT d.depo_adi, s.stok_kodu, ${STOCK_NAME}, round(m.miktar, 8) AS miktar
        ${quantities(bind)} ORDER BY m.stokkodu, m.depo_kodu ${sliced(bind, slice)}`,
    ),
  );

export async function totalQuantity(): Promise<number> {
  const row = await db.row<{ miktar: number }>(
    ...compose((bind) => `SELECT total(m.miktar) AS miktar ${quantities(bind)}`),
  );
  return roundTo(row?.miktar ?? 0, 8);
}

export interface SalesTerm extends Record<'fiyat' | `isk${1 | 2 | 3}`, number | null> {
  cari_adi: string;
  stok_adi: string;
}

/** The terms of the customers whose name holds the text, newest first. */
export function salesTerms(text: string, slice: Slice): Promise<SalesTerm[]> {
  const pattern = searchPatterns(text)?.match;
  return db.rows(
    ...compose(
      (bind) => `SELECT c.cari_adi, ${STOCK_NAME}, t.fiyat, t.isk1, t.isk2, t.isk3
        FROM CARI_HESAPLAR c
        CROSS JOIN SATIS_SARTLARI t ON t.cari_kodu = c.cari_kodu
        CROSS JOIN ${table('STOKLAR')} s ON s.stok_kodu = t.stok_kodu
        WHERE ${pattern ? matchesSql('c.cari_adi', bind(pattern)) : 'c.cari_adi IS NOT NULL'}
        ORDER BY t.basla_tarih DESC, t.id DESC ${sliced(bind, slice)}`,
    ),
  );
}
