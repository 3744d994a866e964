import { HAS_DESK } from '../../base/settings';
import { type StoredKind, typesWhere } from '../../domain/storedKinds';
import type { Text } from '../../languages';
import { UNSENT } from '../documents/row';
import { type MasterTable, masterTables } from '../schema/masterSchema';

/**
 * Staging tables, which collect a set's pages until it is complete. A full download has its own,
 * because it can be resumed after other downloads have run.
 */
export type Stage = 'incoming' | 'incoming_full' | `next_${MasterTable}`;
/** Each table has another for the data of an accounting system that is going to take the place of the present. */
export const nextOf = (table: MasterTable): Stage => `next_${table}`;
export const STAGES: readonly Stage[] = [
  'incoming',
  'incoming_full',
  ...(Object.keys(masterTables) as MasterTable[]).map(nextOf),
];
/** The name of a replaced table until it is dropped. */
export const RETIRED = 'retired';

/** A column whose local value wins over the server's, in the rows that meet the condition. */
type KnownBetter = Readonly<Record<string, string>>;

/**
 * A set is the rows changed since the last download, merged into its table, unless it says otherwise. What the office
 * has deleted goes from there with the next full download, or at once if `deletions` names the table.
 */
export interface DataSet {
  /** The number under which it is downloaded. */
  readonly type: number;
  /** As the user reads it. */
  readonly name: Text;
  /** How a download names its table, where that is not the name of the set; the empty text for none. */
  readonly table?: string;
  /** It names rows of this set, and gets their spelling: a full download takes it behind them. */
  readonly after?: number;
  /** No part of a full download. */
  readonly onRequest?: true;
  /** Has its own importer. */
  readonly importer?: 'user' | 'balances' | 'deletions';
  /** Always downloaded in full, replacing the old rows. */
  readonly whole?: true;
  /** Columns that are taken over, where not all are. */
  readonly columns?: readonly string[];
  /** Columns with the same value in all rows. */
  readonly fixed?: Readonly<Record<string, string | number>>;
  /** Condition for old rows that are kept when the set is replaced. */
  readonly keep?: string;
  /** Local documents change its figures before the back office has them. */
  readonly movedHere?: true;
  /** Nobody can sell to or from its rows without those of these sets: what is new there comes along. */
  readonly needs?: readonly number[];
  /** It only adds figures to the rows of this set. */
  readonly figuresOf?: number;
  /** Taken from the row that a new one replaces, which is found by `key`. */
  readonly knownBetter?: { readonly key: string; readonly columns: KnownBetter };
}

/** A visit that was closed today, or that has brought a document today. */
const VISITED_TODAY = ['last_update', 'son_islem_tarih']
  .map((column) => `substr(${column}, 1, 10) = date('now', 'localtime')`)
  .join(' OR ');

/** Documents of some kinds that the server does not know yet. */
function unsentOf(isOne: (kind: StoredKind) => boolean): string {
  const tips = typesWhere(isOne).map((tip) => `'${tip}'`);
  return `doc2 WHERE ${UNSENT} AND evrakTipi IN (${tips.join(', ')})`;
}

/** The server does not know yet what these customers owe. */
export const HAS_UNSENT_INVOICE = `cari_kodu IN (
  SELECT evrakCariKodu FROM ${unsentOf(({ movesBalance }) => movesBalance === true)})`;

/** Documents whose goods the server does not know to have moved. */
export const UNSENT_STOCK = unsentOf(({ stock }) => stock !== undefined);

/** Finds a document whose moves the server does not know yet. */
export const UNSENT_MOVE = `SELECT 1 FROM ${unsentOf(
  ({ stock, movesBalance }) => stock !== undefined || movesBalance === true,
)} LIMIT 1`;

/** Sets with an importer of their own. */
type WithoutTable = 'KULLANICI_YETKILERI' | 'CARI_HESAP_TEMINATLARI' | 'SILINEN_KAYITLAR';
type SetName = MasterTable | Uppercase<MasterTable> | WithoutTable;

/** The numbers of the sets that others name. */
const DEPOLAR = 10;
const SORUMLULUK_MERKEZLERI = 11;
const CARI_HESAPLAR = 12;
const CARI_HESAP_ADRESLERI = 13;
const STOK_SATIS_FIYAT_LISTELERI = 14;

/**
 * The data sets, named like the tables that they fill. A download takes them in the order of their numbers, but
 * for those that name rows of another.
 */
const sets = {
  KULLANICI_YETKILERI: {
    type: 0,
    name: { tr: 'KULLANICI YETKILERI', en: 'USER AUTHORITIES' },
    table: '',
    importer: 'user',
  },
  YAZICI_SABLONLARI: {
    type: 1,
    name: { tr: 'YAZICI SABLONLARI', en: 'PRINTER TEMPLATES' },
    whole: true,
    columns: ['id', 'adi', 'tip', 'barkod_tipi', 'tasarim', 'base64_prn'],
    fixed: { is_deleted: 0 },
  },
  KULLANICI_DEPO: {
    type: 2,
    name: { tr: 'KULLANICI DEPOLARI', en: 'USER WAREHOUSES' },
    whole: true,
    after: DEPOLAR,
  },
  KULLANICI_SORUMLULUKMERKEZI: {
    type: 3,
    name: { tr: 'KULLANICI SORM. MERKEZLERI', en: 'USER RESPONSIBILITY CENTERS' },
    whole: true,
    after: SORUMLULUK_MERKEZLERI,
  },
  STOKLAR: {
    type: 4,
    name: { tr: 'STOKLAR', en: 'PRODUCTS OR SERVICES' },
    needs: [STOK_SATIS_FIYAT_LISTELERI],
  },
  BARKOD_TANIMLARI: { type: 5, name: { tr: 'BARKOD TANIMLARI', en: 'BARCODE DEFINITIONS' } },
  STOK_ALT_GRUPLARI: { type: 6, name: { tr: 'STOK ALT GRUPLARI', en: 'PRODUCT SUB GROUPS' } },
  STOK_ANA_GRUPLARI: { type: 7, name: { tr: 'STOK ANA GRUPLARI', en: 'PRODUCT MAIN GROUPS' } },
  STOK_REYONLARI: { type: 8, name: { tr: 'STOK REYONLARI', en: 'PRODUCT AISLE' } },
  STOK_BIRIMLERI: { type: 9, name: { tr: 'STOK BIRIMLERI', en: 'PRODUCT OR SERVICE UNITS' } },
  DEPOLAR: { type: DEPOLAR, name: { tr: 'DEPOLAR', en: 'WAREHOUSES' } },
  SORUMLULUK_MERKEZLERI: {
    type: SORUMLULUK_MERKEZLERI,
    name: { tr: 'SORUMLULUK MERKEZLERI', en: 'RESPONSIBILITY CENTERS' },
  },
  CARI_HESAPLAR: {
    type: CARI_HESAPLAR,
    name: { tr: 'CARI HESAPLAR', en: 'CUSTOMERS' },
    needs: [CARI_HESAP_ADRESLERI],
    // Both come with the balances. A customer whose row has changed otherwise must not lose them.
    knownBetter: {
      key: 'cari_kodu',
      columns: { bakiye: HAS_UNSENT_INVOICE, risklimiti: 'FALSE' },
    },
  },
  CARI_HESAP_ADRESLERI: {
    type: CARI_HESAP_ADRESLERI,
    name: { tr: 'CARI HESAP ADRESLERI', en: 'CUSTOMER ADDRESSES' },
  },
  STOK_SATIS_FIYAT_LISTELERI: {
    type: STOK_SATIS_FIYAT_LISTELERI,
    name: { tr: 'STOK SATIS FIYAT LISTELERI', en: 'PRODUCT OR SERVICE SALES PRICE LIST' },
  },
  SATIS_SARTLARI: { type: 15, name: { tr: 'SATIS SARTLARI', en: 'SALES CONDITIONS' }, whole: true },
  STOK_CARI_ISKONTO_TANIMLARI: {
    type: 16,
    name: { tr: 'STOK CARI ISKONTO TANIMLARI', en: 'PRODUCT CUSTOMER DISCOUNT DEFINITIONS' },
  },
  DOVIZ: { type: 17, name: { tr: 'DOVIZ', en: 'CURRENCY' } },
  stok_miktar: { type: 18, name: { tr: 'STOK MIKTAR', en: 'PRODUCT QUANTITY' }, movedHere: true },
  CARI_HESAP_TEMINATLARI: {
    type: 19,
    name: { tr: 'CARI HESAP TEMINATLARI', en: 'CUSTOMER ACCOUNT GUARANTEE' },
    importer: 'balances',
    movedHere: true,
    figuresOf: CARI_HESAPLAR,
  },
  ROTA_TANIMLARI: {
    type: 20,
    name: { tr: 'ROTA TANIMLARI', en: 'ROUTE DEFINITIONS' },
    whole: true,
    columns: ['id', 'cari_kodu', 'adres_no', 'ziyaretperyodu', 'ziyaretgunu', 'sira'],
    keep: VISITED_TODAY,
    knownBetter: {
      key: 'id',
      columns: { last_update: VISITED_TODAY, son_islem_tarih: VISITED_TODAY },
    },
  },
  SILINEN_KAYITLAR: {
    type: 21,
    name: { tr: 'SILINEN KAYITLAR', en: 'DELETED RECORDS' },
    table: '',
    importer: 'deletions',
  },
  terazi_barkod: { type: 22, name: { tr: 'TERAZI BARKODLARI', en: 'SCALE BARCODES' }, whole: true },
  SATINALMA_SARTLARI: {
    type: 23,
    name: { tr: 'SATINALMA SARTLARI', en: 'PURCHASING TERMS' },
    table: 'satinalma_sartlari',
    whole: true,
  },
  STOK_DEPO_DETAYLARI: {
    type: 24,
    name: { tr: 'STOK DEPO DETAYLARI', en: 'PRODUCT WAREHOUSE DETAILS' },
  },
  NAKLIYE_STOKLAR: {
    type: 25,
    name: { tr: 'NAKLIYE STOKLAR', en: 'SHIPPING PRODUCTS' },
    whole: true,
    keep: 'nakliye_durumu = 1 OR nakliye_durumu IS NULL',
    // Confirmed on the device, and perhaps not uploaded yet.
    knownBetter: { key: 'id', columns: { nakliye_durumu: 'nakliye_durumu = 1' } },
  },
  STOK_BEDEN_TANIMLARI: {
    type: 26,
    name: { tr: 'STOK BEDEN TANIMLARI', en: 'PRODUCT SIZE DEFINITIONS' },
  },
  STOK_RENK_TANIMLARI: {
    type: 27,
    name: { tr: 'STOK RENK TANIMLARI', en: 'PRODUCT COLOR DEFINITIONS' },
  },
  KASA_TANIMLARI: { type: 28, name: { tr: 'KASA TANIMLARI', en: 'CASH POINT DEFINITIONS' } },
  KULLANICI_KASA_TANIMLARI: {
    type: 29,
    name: { tr: 'KULLANICI KASA TANIMLARI', en: 'USER CASH POINT DEFINITIONS' },
    whole: true,
  },
  STOK_SON_MALIYET_FIYATLARI: {
    type: 30,
    name: { tr: 'STOK SON MALIYET FIYATLARI', en: 'PRODUCT LAST COST PRICES' },
    whole: true,
  },
  FIYATGOR_MEDIA: { type: 31, name: { tr: 'FIYATGOR MEDIA', en: 'SHOW PRICE MEDIA' }, whole: true },
  kampanya: { type: 32, name: { tr: 'KAMPANYA', en: 'CAMPAIGN' } },
  kampanya_sartlar: { type: 33, name: { tr: 'KAMPANYA SARTLAR', en: 'CAMPAIGN TERMS' } },
  kampanya_subeler: { type: 34, name: { tr: 'KAMPANYA SUBELER', en: 'CAMPAIGN BRANCHES' } },
  kampanya_urun_havuzu: {
    type: 35,
    name: { tr: 'KAMPANYA URUN HAVUZU', en: 'CAMPAIGN PRODUCT POOL' },
  },
  kampanya_zaman_planlamasi: {
    type: 36,
    name: { tr: 'KAMPANYA ZAMAN PLANLAMASI', en: 'CAMPAIGN TIME PLANNING' },
  },
  FIYAT_TANIMLARI: { type: 37, name: 'FIYAT TANIMLARI' },
  PROJE_ALANLARI: { type: 38, name: 'PROJE ALANLARI' },
  KULLANICI_PROJEALANI: { type: 39, name: 'KULLANICI PROJE ALANLARI', whole: true },
  PLAKALAR: { type: 40, name: 'PLAKALAR' },
  KULLANICI_PLAKALAR: { type: 41, name: 'KULLANICI_PLAKALAR' },
  KULLANICI_YAZICISABLONLARI: { type: 42, name: 'KULLANICI_YAZICISABLONLARI', whole: true },
  STOK_DEPOZITO: { type: 43, name: 'STOK_DEPOZITO' },
  KULLANICI_FIYAT_TANIMLARI: { type: 44, name: 'KULLANICI_FIYAT_TANIMLARI', whole: true },
  CARI_STOK_TEMIN: { type: 45, name: 'CARI_STOK_TEMIN', whole: true },
  EFATURA_EMUKELLEFCARI: {
    type: 51,
    name: { tr: 'EFATURA MUKELLEFLERI', en: 'E-INVOICE RESPONSES' },
    // Only the airport desk asks who is one.
    ...(!HAS_DESK && { onRequest: true }),
  },
} satisfies { readonly [Name in SetName]?: DataSet };

/** Name of a data set to the data type number under which it is downloaded. */
export const DB_TABLES = Object.fromEntries(
  Object.entries(sets).map(([name, { type }]) => [name, type]),
) as Readonly<Record<keyof typeof sets, number>>;

/** By number. */
export const dataSets = new Map(
  Object.entries<DataSet>(sets).map(([name, set]) => [set.type, { table: name, ...set }] as const),
);

/** Numbers of the data sets that make up a full download. */
export const ALL = [...dataSets.values()]
  .filter(({ onRequest }) => !onRequest)
  .sort((a, b) => (a.after ?? a.type) - (b.after ?? b.type) || Number(!b.after) - Number(!a.after))
  .map(({ type }) => type);

export function dataSet(veri_tipi: number): DataSet {
  const set = dataSets.get(veri_tipi);
  if (!set) throw new Error(`There is no data set ${veri_tipi}`);
  return set;
}

export interface Deletion {
  readonly table: MasterTable;
  /** Rows to delete with an item: tables and the columns that hold its code. */
  readonly dependants?: Readonly<Partial<Record<MasterTable, string>>>;
}

/** The back office names a table by a number of its own. */
export const deletions: Readonly<Record<number, Deletion>> = {
  7: { table: 'STOK_REYONLARI' },
  10: { table: 'STOK_DEPO_DETAYLARI' },
  11: { table: 'STOK_ANA_GRUPLARI' },
  12: { table: 'STOK_ALT_GRUPLARI' },
  13: {
    table: 'STOKLAR',
    dependants: {
      BARKOD_TANIMLARI: 'stok_kodu',
      STOK_DEPO_DETAYLARI: 'stok_kodu',
      stok_miktar: 'stokkodu',
      STOK_SATIS_FIYAT_LISTELERI: 'stok_kodu',
    },
  },
  14: { table: 'stok_cari_iskonto_tanimlari' },
  15: { table: 'BARKOD_TANIMLARI' },
  16: { table: 'NAKLIYE_STOKLAR' },
  31: { table: 'CARI_HESAPLAR' },
  32: { table: 'CARI_HESAP_ADRESLERI' },
  44: { table: 'satinalma_sartlari' },
  45: { table: 'SATIS_SARTLARI' },
  228: { table: 'STOK_SATIS_FIYAT_LISTELERI' },
  229: { table: 'EFATURA_EMUKELLEFCARI' },
  230: { table: 'STOK_DEPOZITO' },
};
