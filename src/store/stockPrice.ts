/*
 * Lists stocks with one price each, in two steps. findRows first picks the row ids of the page,
 * counting only stocks that have a price; a second query then loads the details of those ids and
 * keeps the price with the highest score. Both steps take their prices from `candidates`, so a
 * stock that is found by the first also gets its price in the second. Scores put sales conditions
 * above price lists, and among the lists the customer's list above the warehouse.
 */
import { db } from './databases';
import type { MasterRow } from './masterSchema';
import { isValidOn } from './prices';
import { cachedData } from './referenceCache';
import { findRows, matchesSql, searchPatterns } from './searchIndex';
import { type Bind, compose } from './sql';
import { type StockFilter, stockConditions, unitColumns } from './stockSearch';
import { table } from './tables';

export interface PricedStockRequest extends StockFilter {
  cari_kodu?: string;
  /** The customer's price list. */
  fiyat_liste_no?: string | number;
  /** Day that a sales condition must be valid on, with or without a time. */
  datenow?: string;
  /**
   * Paging needs both numbers: if either is missing, the search gets page 0 and no page size.
   */
  page_length?: number;
  page_index?: number;
  /** Texts to search for. The first that is given counts. */
  stok_adi_ara?: string;
  stok_kodu_ara?: string;
  stok_barkod_ara?: string;
  /**
   * A price of zero then doesn't count at all: a list price can step in for a condition of zero,
   * and a stock with nothing but zeros isn't listed.
   */
  fiyati_olanlar_listelensin?: boolean;
}

type UnitColumn = Extract<keyof MasterRow<'STOKLAR'>, `birim${number}_${'adi' | 'katsayi'}`>;
export type PricedStock = Pick<
  MasterRow<'STOKLAR'>,
  'stok_kodu' | 'stok_adi' | 'resim_yolu' | 'toptan_kdv' | 'perakende_kdv' | 'tevkifat' | UnitColumn
> & {
  stok_beden_kodu: string;
  stok_renk_kodu: string;
  bar_kodu: string;
  /** Name of the barcode's unit. */
  secili_birim: string;
  depodaki_miktar: number;
  rezerve_miktar: number;
  /**
   * Warehouse that the price was found for, the requested or the main one. The quantities above
   * are of the requested one.
   */
  depo_kodu: string;
  /** Price list; 0 for a sales condition. */
  sira_no: number;
  doviz_kur_no: number;
  fiyat: number;
  kdv_dahil: number | string | null;
  doviz_cinsi: number;
  doviz_sembol: string | null;
  doviz_kuru: number;
};

/** The prices that count for `stock`, each with its score: one query for the lists, one for conditions. */
function candidates(request: PricedStockRequest, stock: string, bind: Bind): [string, string] {
  const own = bind(request.depo_kodu);
  const list = bind(request.fiyat_liste_no);
  // The currency is checked here already. Otherwise the join with DOVIZ could drop a stock that
  // has its place on the page, or a price without a currency could win over a usable one.
  const counts = `f.stok_kodu ${stock} AND f.depo_kodu IN (${own}, ${bind(cachedData.ANA_DEPO_KODU)})
    AND f.doviz_kur_no IN (SELECT kur_no FROM ${table('DOVIZ')})
    ${request.fiyati_olanlar_listelensin ? 'AND f.fiyat > 0' : ''}`;
  // List prices score 12 for the customer's list in the own warehouse, 10 for it in the main one,
  // then 5 and 3 for the default list. A condition of ten days in the own warehouse gets 100 + 10
  // + 0.1 = 110.1, one of a single day in the main warehouse 101. Where both dates are equal,
  // SQLite divides by zero, which gives NULL and so adds 1000. Both queries must keep the same
  // column order, and the lists come first, because a UNION takes its column names from there.
  return [
    `SELECT f.stok_kodu, f.depo_kodu, f.sira_no, f.fiyat, f.doviz_kur_no, f.kdv_dahil,
            CASE WHEN f.depo_kodu = ${own} THEN 4 ELSE 2 END
              + CASE WHEN f.sira_no = ${list} THEN 8 ELSE 1 END AS puan
     FROM ${table('STOK_SATIS_FIYAT_LISTELERI')} f
     WHERE ${counts} AND f.sira_no IN (${list}, ${bind(cachedData.VARSAYILAN_FIYAT)})`,
    // The shorter it holds, the more it was meant for these days.
    `SELECT f.stok_kodu, f.depo_kodu, 0, f.fiyat, f.doviz_kur_no, f.kdv_dahil,
            100 + CASE WHEN f.depo_kodu = ${own} THEN 10 ELSE 0 END
              + IFNULL(1 / (julianday(f.bitis_tarih) - julianday(f.basla_tarih)), 1000)
     FROM SATIS_SARTLARI f
     WHERE ${counts} AND f.cari_kodu = ${bind(request.cari_kodu)} AND ${isValidOn(request.datenow, bind)}`,
  ];
}

/** A page of stocks by code, each with the one price that suits the customer and the warehouse best. */
export async function stok_fiyat_getir(request: PricedStockRequest): Promise<PricedStock[]> {
  const { ana_grup_kodu = '', alt_grup_kodu = '', page_index, page_length } = request;
  const isPaged = page_index !== undefined && page_length !== undefined;
  const [field, text] = request.stok_adi_ara
    ? ['stok_adi', request.stok_adi_ara]
    : request.stok_kodu_ara
      ? ['stok_kodu', request.stok_kodu_ara]
      : ['bar_kodu', request.stok_barkod_ara];
  const patterns = searchPatterns(text, request.arama_sekli);

  const conditions = await stockConditions(request);
  const ids = await findRows({
    table: 'STOKLAR',
    field,
    patterns,
    // A main group alone also demands that the subgroup isn't NULL; a subgroup alone looks for an
    // empty main group. The EXISTS part keeps stocks without a price from using up places on the
    // page.
    conditions: (bind) => [
      ...conditions(bind),
      ana_grup_kodu || alt_grup_kodu ? `s.stok_ana_grup_kodu = ${bind(ana_grup_kodu)}` : '',
      alt_grup_kodu ? `s.stok_alt_grup_kodu = ${bind(alt_grup_kodu)}` : '',
      ana_grup_kodu && !alt_grup_kodu ? 's.stok_alt_grup_kodu IS NOT NULL' : '',
      `(${candidates(request, '= s.stok_kodu', bind)
        .map((query) => `EXISTS (${query})`)
        .join(' OR ')})`,
    ],
    order: 'stok_kodu',
    pageIndex: isPaged ? page_index : 0,
    pageSize: isPaged ? page_length : undefined,
  });

  const [sql, args] = compose((bind) => {
    // The ids travel as one JSON array, so the number of bound values doesn't grow with the page.
    const page = bind(JSON.stringify(ids));
    const stocks = table('STOKLAR');
    const listed = `IN (SELECT stok_kodu FROM ${stocks} WHERE rowid IN (SELECT value FROM json_each(${page})))`;
    const barcodes = table('BARKOD_TANIMLARI');
    const searched = field === 'bar_kodu' && patterns;
    // After a search by barcode the stock shows the code that was searched for, whole matches
    // before others. Else its first barcode by rowid is shown.
    const best = searched
      ? `${[patterns.whole, patterns.match].map((p) => `${matchesSql('bar_kodu', bind(p))} DESC`).join(', ')},`
      : '';
    // With a bare MAX, SQLite fills the other columns from the row that holds the maximum, which
    // is how the best price comes along whole. json_each gives each id its position as `key`, and
    // sorting by it keeps the order that findRows found. Barcode, unit and quantity are left
    // joins, so a stock without them stays, with empty texts and zeros.
    return `
      SELECT s.stok_kodu, s.stok_adi, s.resim_yolu, ${unitColumns('adi', 'katsayi')},
             s.toptan_kdv, s.perakende_kdv, s.tevkifat,
             IFNULL(s.stok_beden_kodu, '') AS stok_beden_kodu,
             IFNULL(s.stok_renk_kodu, '') AS stok_renk_kodu,
             IFNULL(b.bar_kodu, '') AS bar_kodu, IFNULL(u.birim_adi, '') AS secili_birim,
             IFNULL(m.miktar, 0) AS depodaki_miktar, IFNULL(m.rezerve_miktar, 0) AS rezerve_miktar,
             f.depo_kodu, f.sira_no, f.doviz_kur_no, f.fiyat, f.kdv_dahil,
             d.kur_no AS doviz_cinsi, d.sembol AS doviz_sembol, d.carpan AS doviz_kuru
      FROM json_each(${page}) i CROSS JOIN ${stocks} s ON s.rowid = i.value
      JOIN (SELECT *, MAX(puan) FROM (${candidates(request, listed, bind).join(' UNION ALL ')})
            GROUP BY stok_kodu) f ON f.stok_kodu = s.stok_kodu
      JOIN ${table('DOVIZ')} d ON d.kur_no = f.doviz_kur_no
      LEFT JOIN stok_miktar m ON m.stokkodu = s.stok_kodu AND m.depo_kodu = ${bind(request.depo_kodu)}
      LEFT JOIN ${barcodes} b ON b.rowid = (SELECT rowid FROM ${barcodes}
        WHERE stok_kodu = s.stok_kodu ORDER BY ${best} rowid LIMIT 1)
      LEFT JOIN ${table('STOK_BIRIMLERI')} u ON u.id = b.birim
      ORDER BY i.key`;
  });
  return db.rows<PricedStock>(sql, args);
}
