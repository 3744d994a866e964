import { isNumeric } from '../../base/numbers';
import { replaceable } from '../../base/replaceable';
import { roundTo } from '../../base/rounding';
import { fold } from '../../base/text';
import { ARAMA_SEKLI } from '../../domain/enums';
import { userText } from '../../domain/user';
import { terazibarkodmiktargetir, terazibarkodstokkodugetir } from '../../domain/weighedBarcode';
import { db } from '../databases';
import { cachedData } from '../referenceCache';
import type { MasterRow } from '../schema/masterSchema';
import { findRows } from '../search/findRows';
import { fieldQuery, indexSearch, type Search, typedPattern } from '../search/searchIndex';
import { alphabetical, type Bind, beginsScanned, bindAll, compose, isScanned } from '../sql';
import { table } from '../tables';
import { cardUnitName } from './units';

/** Only what a customer is supplied with: 0 purchases, 1 sales, 2 both. */
export interface SupplyTerms {
  cari_kodu: string;
  temin_tipler: readonly number[];
}

/** The filters that all stock lists share. */
export interface StockFilter {
  ana_grup_kodu?: string;
  alt_grup_kodu?: string;
  depo_kodu?: string | number;
  /** In `depo_kodu`. */
  miktari_olanlar_listelensin?: boolean;
  /** Also those whose currency is not known here, which can't be sold. */
  dovizi_olmayanlar_da_gelsin?: boolean;
  stok_kodlari?: readonly string[];
  cariTeminSartlari?: SupplyTerms;
  arama_sekli?: ARAMA_SEKLI | `${ARAMA_SEKLI}`;
}

function suppliedTo(terms: SupplyTerms | undefined, bind: Bind): string {
  if (!terms) return '';
  return `s.stok_kodu IN (SELECT stok_kodu FROM CARI_STOK_TEMIN
            WHERE cari_kodu = ${bind(terms.cari_kodu)}
              AND temin_tip IN ${bindAll(bind, terms.temin_tipler)})`;
}

/** Conditions on the stock cards `s`, except groups, which each list handles itself. */
export async function stockConditions(filter: StockFilter): Promise<(bind: Bind) => string[]> {
  const hasQuantity = filter.miktari_olanlar_listelensin
    ? await inWarehouse(filter.depo_kodu ?? '')
    : () => '';
  return (bind) => [
    filter.stok_kodlari?.length ? `s.stok_kodu IN ${bindAll(bind, filter.stok_kodlari)}` : '',
    suppliedTo(filter.cariTeminSartlari, bind),
    hasQuantity(bind),
  ];
}

/** A vehicle carries few of all stocks: looking those up is faster than scanning the catalogue. */
const FEW = 2000;

async function inWarehouse(depo_kodu: string | number): Promise<(bind: Bind) => string> {
  const found = await db.row<{ count: number; codes: string }>(
    `SELECT count(*) AS count, json_group_array(stokkodu) AS codes FROM (
       SELECT stokkodu FROM stok_miktar WHERE depo_kodu = ? AND miktar > 0 LIMIT ${FEW + 1})`,
    [depo_kodu],
  );
  return (bind) =>
    found && found.count <= FEW
      ? `s.stok_kodu IN (SELECT value FROM json_each(${bind(found.codes)}))`
      : `(SELECT miktar FROM stok_miktar m
          WHERE m.stokkodu = s.stok_kodu AND m.depo_kodu = ${bind(depo_kodu)}) > 0`;
}

/** The searchable fields, indexed by their stored number. */
export const SEARCH_TARGETS = ['stok_kodu', 'stok_adi', 'bar_kodu'] as const;
export type SearchTarget = (typeof SEARCH_TARGETS)[number];

/** Searches the stock cards; undefined for an empty search. */
export function stockSearch(
  target: SearchTarget,
  text: string | undefined,
  arama_sekli: StockFilter['arama_sekli'],
): Search | undefined {
  if (target !== 'bar_kodu') return indexSearch(target, text, arama_sekli);
  // The index only narrows the barcodes down: they are compared as they are stored.
  const matches = barcodeMatches(text, arama_sekli);
  return (
    matches && {
      sql: (as, bind) =>
        `EXISTS (SELECT 1 FROM ${table('BARKOD_TANIMLARI')}
                 WHERE stok_kodu = s.stok_kodu AND +${matches(as, bind)})`,
      query: fieldQuery(target, text, arama_sekli),
    }
  );
}

/** Condition that `bar_kodu` matches the typed text; undefined for an empty search. */
export function barcodeMatches(
  text: string | undefined,
  arama_sekli: StockFilter['arama_sekli'] = ARAMA_SEKLI.ICEREN,
): Search['sql'] | undefined {
  const typed = (text ?? '').trim();
  if (typed === '') return undefined;
  const start = Number(arama_sekli) === ARAMA_SEKLI.ICEREN ? '*' : '';
  const letters = fold(typed).replace(
    /[A-Z*?[]/g,
    (letter) => `[${letter}${letter.toLowerCase()}]`,
  );
  return (as, bind) =>
    as === 'whole'
      ? `bar_kodu = ${bind(typed)}`
      : `bar_kodu GLOB ${bind(`${start}${typedPattern(letters)}*`)}`;
}

export interface StockListRequest extends StockFilter {
  arama_text?: string;
  /** 0 code, 1 name, 2 barcode */
  arama_filtre_tipi?: 0 | 1 | 2 | '0' | '1' | '2';
  agirlik_bilgisi_icerenler_gelsin?: boolean;
  pageIndex?: number;
  pageSize?: number;
}

type Units = 'adi' | 'katsayi';
type CardRow<Parts extends string = Units> = Pick<
  MasterRow<'STOKLAR'>,
  | 'stok_kodu'
  | 'stok_adi'
  | 'stok_cins_id'
  | 'perakende_kdv'
  | 'toptan_kdv'
  | 'tevkifat'
  | 'iskonto_yapilamaz'
  | Extract<keyof MasterRow<'STOKLAR'>, `birim${number}_${Parts}`>
> & {
  renk_kodu: string | null;
  beden_kodu: string | null;
  sembol: string | null;
  doviz_cinsi: number;
  doviz_kuru: number;
};
export type StockListRow = CardRow<Units | 'agirlik'> & Pick<MasterRow<'STOKLAR'>, 'sto_pasif_fl'>;

export const unitColumns = (...parts: string[]) =>
  [1, 2, 3, 4].flatMap((n) => parts.map((part) => `s.birim${n}_${part}`)).join(', ');
/** A card that has no name is called by its code: a line must say what it is. */
export const STOCK_NAME = `IFNULL(NULLIF(TRIM(s.stok_adi), ''), s.stok_kodu) AS stok_adi`;
const CARD = `s.stok_kodu, ${STOCK_NAME}, s.stok_cins_id, s.perakende_kdv, s.toptan_kdv, s.tevkifat,
  s.iskonto_yapilamaz, ${unitColumns('adi', 'katsayi')}, s.stok_renk_kodu AS renk_kodu,
  s.stok_beden_kodu AS beden_kodu, d.sembol, d.kur_no AS doviz_cinsi, d.carpan AS doviz_kuru`;

/** Stocks on hand were asked for without a warehouse. */
export class WarehouseMissing extends Error {}

/** A page of the stocks that a search finds, by name. */
export async function stoklari_listele(request: StockListRequest): Promise<StockListRow[]> {
  if (request.miktari_olanlar_listelensin && !request.depo_kodu) {
    throw new WarehouseMissing('No warehouse to list the stocks of');
  }
  const conditions = await stockConditions(request);
  const target = SEARCH_TARGETS[Number(request.arama_filtre_tipi ?? Number.NaN)];
  const ids = await findRows({
    table: table('STOKLAR'),
    search: target && stockSearch(target, request.arama_text, request.arama_sekli),
    groups: {
      stok_ana_grup_kodu: request.ana_grup_kodu,
      stok_alt_grup_kodu: request.alt_grup_kodu,
    },
    conditions: (bind) => [
      ...conditions(bind),
      request.dovizi_olmayanlar_da_gelsin
        ? ''
        : `s.doviz_kur_no IN (SELECT kur_no FROM ${table('DOVIZ')} WHERE carpan > 0)`,
      request.miktari_olanlar_listelensin
        ? `EXISTS (SELECT 1 FROM ${table('DEPOLAR')} WHERE depo_kodu = ${bind(request.depo_kodu)})`
        : '',
      request.agirlik_bilgisi_icerenler_gelsin
        ? `MAX(${[1, 2, 3, 4].map((n) => `IFNULL(s.birim${n}_agirlik, 0)`).join(', ')}) > 0`
        : '',
    ],
    order: alphabetical('s.stok_adi'),
    pageIndex: request.pageIndex ?? 0,
    pageSize: request.pageSize ?? 200,
  });
  return await db.rows<StockListRow>(
    `SELECT ${CARD}, ${unitColumns('agirlik')}, s.sto_pasif_fl
       FROM json_each(?) i CROSS JOIN ${table('STOKLAR')} s ON s.rowid = i.value
       LEFT JOIN ${table('DOVIZ')} d ON d.kur_no = s.doviz_kur_no
       ORDER BY i.key`,
    [JSON.stringify(ids)],
  );
}

export type ScannedStock = CardRow & {
  /** Name of the barcode's unit. */
  birim: string | null;
  bar_kodu: string;
  renk_id: number | null;
  beden_id: number | null;
};

export interface ScanResult {
  stok: ScannedStock | null;
  /** 1, or what a weighed barcode says. */
  miktar: number;
  is_terazi_barkod: boolean;
  /** The barcode as it was looked up: the one to give to a stock when none was found. */
  barkod: string;
}

interface ScanRequest
  extends Pick<StockFilter, 'cariTeminSartlari' | 'dovizi_olmayanlar_da_gelsin'> {
  barkod: string;
}

/** What a scanned barcode stands for. */
export const barkoddan_stok_getir = replaceable(
  async (request: ScanRequest): Promise<ScanResult> => {
    const scanned = readBarcode(request.barkod ?? '');
    const [sql, args] = compose((bind) => {
      const barkod = bind(scanned.barkod);
      return `SELECT ${CARD}, u.birim_adi AS birim, b.bar_kodu, b.renk AS renk_id, b.beden AS beden_id
       FROM ${table('BARKOD_TANIMLARI')} b
       CROSS JOIN ${table('STOKLAR')} s ON s.stok_kodu = b.stok_kodu
       CROSS JOIN ${table('STOK_BIRIMLERI')} u ON u.id = b.birim
       ${request.dovizi_olmayanlar_da_gelsin ? 'LEFT' : 'CROSS'} JOIN ${table('DOVIZ')} d
         ON d.kur_no = s.doviz_kur_no AND d.carpan > 0
       WHERE ${isScanned('b.bar_kodu', barkod)}
       ${request.cariTeminSartlari ? `AND ${suppliedTo(request.cariTeminSartlari, bind)}` : ''}
       ORDER BY b.bar_kodu = ${barkod} DESC LIMIT 1`;
    });
    const stok = await db.row<ScannedStock>(sql, args);
    return { ...scanned, stok: stok ? { ...stok, birim: cardUnitName(stok, stok.birim) } : null };
  },
);

/** The first barcode that begins with this text. */
export async function completeBarcode(start: string): Promise<string | undefined> {
  for (const condition of beginsScanned('bar_kodu', '?1')) {
    const row = await db.row<{ bar_kodu: string }>(
      `SELECT bar_kodu FROM ${table('BARKOD_TANIMLARI')} WHERE ${condition} ORDER BY bar_kodu LIMIT 1`,
      [start],
    );
    if (row) return row.bar_kodu;
  }
  return undefined;
}

/** A scale's barcode is looked up without its weight. */
export function readBarcode(barkod: string): Omit<ScanResult, 'stok'> {
  const prefix = barkod.slice(0, 2);
  const layout = cachedData.terazi_barkod.find((row) => row.baslangic_degeri === prefix);
  if (!layout) return { barkod, miktar: 1, is_terazi_barkod: false };
  const type = Number(layout.barkod_tip);
  const quantity = terazibarkodmiktargetir(barkod, type);
  // A damaged label has no weight to sell by, but the article can still be found.
  const weighed = isNumeric(quantity);
  return {
    barkod: prefix + terazibarkodstokkodugetir(barkod, type),
    miktar: weighed ? roundTo(Number(quantity), 3) : 1,
    is_terazi_barkod: weighed,
  };
}

const VEHICLE = 4;

/** The user's warehouses: those to work from or those to send to; all, only vehicles, or no vehicles. */
export function depo_listesi_getir(
  kaynak: boolean,
  arac?: boolean,
): Promise<Pick<MasterRow<'DEPOLAR'>, 'depo_kodu' | 'depo_adi'>[]> {
  // KULLANICI_DEPO holds "01" as 1, so the codes have to be compared as numbers.
  return db.rows(
    `SELECT depo_kodu, depo_adi FROM ${table('DEPOLAR')}
     WHERE depo_kodu IN (SELECT depo_kodu FROM KULLANICI_DEPO
                         WHERE kullanici_adi = ?1 AND tip = ?2)
       AND (?3 IS NULL OR (tipi = ${VEHICLE}) = ?3)`,
    [userText('kullanici_adi'), kaynak ? 0 : 1, arac === undefined ? null : Number(arac)],
  );
}

export interface PriceDefinition {
  id: number;
  adi: string | null;
  /** 1: the user's default */
  is_varsayilan_fiyat_tanim: number;
}

/** The price lists that the user may use; without any of his own, the default one. */
export async function fiyat_tanim_listesi_getir(): Promise<PriceDefinition[]> {
  const own = await db.rows<PriceDefinition>(
    `SELECT f.id, f.adi, k.is_varsayilan_fiyat_tanim
     FROM FIYAT_TANIMLARI f JOIN KULLANICI_FIYAT_TANIMLARI k ON k.fiyat_tanim_id = f.id`,
  );
  if (own.length > 0) return own;
  return db.rows(
    `SELECT id, adi, 1 AS is_varsayilan_fiyat_tanim FROM FIYAT_TANIMLARI WHERE default_fiyat = 'true'`,
  );
}
