/*
 * Lists stocks with one price each, in two queries. The first finds the row ids of the stocks that
 * have a price that counts, in the order of their codes; the second scores the prices of those
 * stocks and keeps the highest score per stock. Both take their price conditions from `counting`
 * and must agree: a stock that the first lets in without a price row in the second would drop out
 * at the join, and the page would come out short.
 */
import { db } from '../databases';
import type { MasterRow } from '../schema/masterSchema';
import { findRows } from '../search/findRows';
import { type Bind, compose } from '../sql';
import {
  barcodeMatches,
  type SearchTarget,
  STOCK_NAME,
  type StockFilter,
  stockConditions,
  stockSearch,
  unitColumns,
} from '../stock/stockSearch';
import { type CardUnits, cardUnitName } from '../stock/units';
import { table } from '../tables';
import {
  anaDepo,
  FIRST_DAY,
  isValidOn,
  joinCurrency,
  LAST_DAY,
  PRICE,
  varsayilanFiyat,
} from './prices';

export interface PricedStockRequest extends StockFilter {
  cari_kodu?: string;
  /** The customer's price list. */
  fiyat_liste_no?: string | number;
  /** Day that a sales condition must be valid on, with or without a time. */
  datenow?: string;
  page_length?: number;
  page_index?: number;
  /** Only the stocks whose code follows this one. */
  after?: string;
  /** Texts to search for. The first that is given counts. */
  stok_adi_ara?: string;
  stok_kodu_ara?: string;
  stok_barkod_ara?: string;
  /**
   * Prices of 0 or less don't count then. A null one still does, because it means a price that
   * can't be read.
   */
  fiyati_olanlar_listelensin?: boolean;
  /** Stocks without any price are listed too, at 0 in their own currency. */
  withUnpriced?: boolean;
}

export type PricedStock = Pick<
  MasterRow<'STOKLAR'>,
  | 'stok_kodu'
  | 'stok_adi'
  | 'stok_cins_id'
  | 'resim_yolu'
  | 'toptan_kdv'
  | 'perakende_kdv'
  | 'tevkifat'
  | 'iskonto_yapilamaz'
> &
  CardUnits & {
    stok_beden_kodu: string;
    stok_renk_kodu: string;
    bar_kodu: string;
    /** Name of the barcode's unit. */
    secili_birim: string;
    /**
     * Quantity in the requested warehouse, even when the price comes from the main one; 0 if no
     * quantity is stored.
     */
    depodaki_miktar: number;
    rezerve_miktar: number;
    depo_kodu: string;
    /** Price list; 0 for a sales condition. */
    sira_no: number;
    doviz_kur_no: number;
    /** Null: it can't be read. */
    fiyat: number | null;
    kdv_dahil: number | string | null;
    doviz_cinsi: number;
    doviz_sembol: string | null;
    doviz_kuru: number;
  };

const ALL_ROWS = 2 ** 31 - 1;

/** Which prices `f` of a stock `s` count: those of price lists, and what was agreed with the customer. */
function counting(request: PricedStockRequest, bind: Bind): { lists: string; agreements: string } {
  // Each text starts with its table and ends inside its WHERE clause, so that it fits after `FROM`
  // as well as after `CROSS JOIN`. The query around it must name its stock rows `s`.
  const common = `f.stok_kodu = s.stok_kodu
    AND f.depo_kodu IN (${bind(request.depo_kodu)}, ${anaDepo(bind)})
    ${request.fiyati_olanlar_listelensin ? 'AND (f.fiyat > 0 OR f.fiyat IS NULL)' : ''}`;
  return {
    lists: `${table('STOK_SATIS_FIYAT_LISTELERI')} f WHERE ${common}
      AND f.sira_no IN (${bind(request.fiyat_liste_no)}, ${varsayilanFiyat(bind)})`,
    agreements: `SATIS_SARTLARI f WHERE ${common}
      AND f.cari_kodu = ${bind(request.cari_kodu)} AND ${isValidOn(request.datenow, bind)}`,
  };
}

/** A page of stocks by code, each with the one price that suits the customer and the warehouse best. */
export async function stok_fiyat_getir(request: PricedStockRequest): Promise<PricedStock[]> {
  const { ana_grup_kodu = '', alt_grup_kodu = '', page_index, page_length } = request;
  // Both values are needed; with only one of them, all rows come back. Page 0 counts as given.
  const isPaged = page_index !== undefined && page_length !== undefined;
  // An empty text counts as not given. Without any text the target is the barcode and `text` is
  // undefined or empty.
  const [target, text]: [SearchTarget, string | undefined] = request.stok_adi_ara
    ? ['stok_adi', request.stok_adi_ara]
    : request.stok_kodu_ara
      ? ['stok_kodu', request.stok_kodu_ara]
      : ['bar_kodu', request.stok_barkod_ara];

  const filter = await stockConditions(request);
  const ids = await findRows({
    table: table('STOKLAR'),
    search: stockSearch(target, text, request.arama_sekli),
    groups: { stok_ana_grup_kodu: ana_grup_kodu, stok_alt_grup_kodu: alt_grup_kodu },
    conditions: (bind) => {
      const { lists, agreements } = counting(request, bind);
      // The stock's own currency needs a rate here, since `PRICE` would otherwise turn the 0 into
      // null, which stands for a price that can't be read.
      const unpriced = `OR s.doviz_kur_no IN (SELECT kur_no FROM ${table('DOVIZ')} WHERE carpan > 0)`;
      return [
        ...filter(bind),
        request.after === undefined ? '' : `s.stok_kodu > ${bind(request.after)}`,
        alt_grup_kodu && !ana_grup_kodu ? `s.stok_ana_grup_kodu = ''` : '',
        ana_grup_kodu && !alt_grup_kodu ? 's.stok_alt_grup_kodu IS NOT NULL' : '',
        `(EXISTS (SELECT 1 FROM ${lists}) OR EXISTS (SELECT 1 FROM ${agreements})
          ${request.withUnpriced ? unpriced : ''})`,
      ];
    },
    order: 's.stok_kodu',
    pageIndex: isPaged ? page_index : 0,
    pageSize: isPaged ? page_length : ALL_ROWS,
  });

  // The ids travel as one JSON array, whose index becomes `place` and carries the page's order
  // through to the last ORDER BY. In SQLite, the bare columns beside `MAX(puan)` come from the row
  // with the highest score.
  const [sql, args] = compose((bind) => {
    const { lists, agreements } = counting(request, bind);
    // An agreement starts at 100, above any list price. The own warehouse adds 10, and the term
    // adds 1 divided by its days: 0.1 for 1 to 11 May. If both days are the same, the division by
    // zero gives NULL and so 1000, which lets a one-day agreement of the main warehouse (1100)
    // beat a longer one of the own (at most 111).
    const own = `f.depo_kodu = ${bind(request.depo_kodu)}`;
    const barcodes = table('BARKOD_TANIMLARI');
    // Decides which barcode of a stock is shown: in a barcode search a whole match, then another
    // match, otherwise the one with the lowest rowid.
    const searched = target === 'bar_kodu' && barcodeMatches(text, request.arama_sekli);
    const best = searched
      ? `${searched('whole', bind)} DESC, ${searched('match', bind)} DESC,`
      : '';
    // A known currency adds only 0.5 and so just breaks ties. The customer's list outweighs the
    // warehouse: in the main warehouse it scores 2 + 8 = 10, the default list in the own one 4 + 1
    // = 5.
    const isKnown = `f.doviz_kur_no IN (SELECT kur_no FROM ${table('DOVIZ')} WHERE carpan > 0)`;
    // A shorter agreement is more specific, so it wins.
    return `
      WITH listed AS (SELECT i.key AS place, s.* FROM json_each(${bind(JSON.stringify(ids))}) i
                      CROSS JOIN ${table('STOKLAR')} s ON s.rowid = i.value),
      priced AS (
        SELECT s.place, f.depo_kodu, f.sira_no, f.doviz_kur_no, f.fiyat, f.kdv_dahil,
               iif(${own}, 4, 2) + iif(f.sira_no = ${bind(request.fiyat_liste_no)}, 8, 1)
                 + iif(${isKnown}, 0.5, 0) AS puan
        FROM listed s CROSS JOIN ${lists}
        UNION ALL
        SELECT s.place, f.depo_kodu, 0, f.doviz_kur_no, f.fiyat, f.kdv_dahil,
               100 + iif(${own}, 10, 0)
                 + IFNULL(1 / (julianday(${LAST_DAY}) - julianday(${FIRST_DAY})), 1000)
        FROM listed s CROSS JOIN ${agreements}
        ${request.withUnpriced ? "UNION ALL SELECT place, '', 0, doviz_kur_no, 0, 'false', 0 FROM listed" : ''})
      SELECT s.stok_kodu, ${STOCK_NAME}, s.resim_yolu, ${unitColumns('adi', 'katsayi')},
             s.toptan_kdv, s.perakende_kdv, s.tevkifat, s.iskonto_yapilamaz, s.stok_cins_id,
             IFNULL(s.stok_beden_kodu, '') AS stok_beden_kodu,
             IFNULL(s.stok_renk_kodu, '') AS stok_renk_kodu,
             IFNULL(b.bar_kodu, '') AS bar_kodu, IFNULL(u.birim_adi, '') AS secili_birim,
             IFNULL(m.miktar, 0) AS depodaki_miktar, IFNULL(m.rezerve_miktar, 0) AS rezerve_miktar,
             f.depo_kodu, f.sira_no, f.doviz_kur_no, ${PRICE}, f.kdv_dahil,
             d.kur_no AS doviz_cinsi, d.sembol AS doviz_sembol, d.carpan AS doviz_kuru
      FROM (SELECT *, MAX(puan) FROM priced GROUP BY place) f
      JOIN listed s ON s.place = f.place
      ${joinCurrency()}
      LEFT JOIN stok_miktar m ON m.stokkodu = s.stok_kodu AND m.depo_kodu = ${bind(request.depo_kodu)}
      LEFT JOIN ${barcodes} b ON b.rowid = (SELECT rowid FROM ${barcodes}
        WHERE stok_kodu = s.stok_kodu ORDER BY ${best} rowid LIMIT 1)
      LEFT JOIN ${table('STOK_BIRIMLERI')} u ON u.id = b.birim
      ORDER BY f.place`;
  });
  const rows = await db.rows<PricedStock>(sql, args);
  return rows.map((row) => ({ ...row, secili_birim: cardUnitName(row, row.secili_birim) }));
}
