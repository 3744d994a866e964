import { DB_TABLES } from '../../domain/enums';
import { type StoredKind, storedKinds } from '../../domain/storedKinds';

import type { MasterTable } from '../schema/masterSchema';

/*
 * Special handling of data sets, by data type. An unlisted set is the rows changed since the last
 * download, merged into the table of the same name.
 */

/**
 * Staging tables, which collect a set's pages until it is complete. A full download has its own,
 * because it can be resumed after other downloads have run.
 */
export type Stage = 'incoming' | 'incoming_full';
export const STAGES: readonly Stage[] = ['incoming', 'incoming_full'];
/** The name of a replaced table until it is dropped. */
export const RETIRED = 'retired';

/** A column whose local value wins over the server's, in the rows that meet the condition. */
type KnownBetter = Readonly<Record<string, string>>;

export interface DataSet {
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
  /** It only adds figures to the rows of this set. */
  readonly figuresOf?: number;
  /** Taken from the row that a new one replaces, which is found by `key`. */
  readonly knownBetter?: { readonly key: string; readonly columns: KnownBetter };
}

const WHOLE: DataSet = { whole: true };

/** A visit that was closed today, or that has brought a document today. */
const VISITED_TODAY = ['last_update', 'son_islem_tarih']
  .map((column) => `substr(${column}, 1, 10) = date('now', 'localtime')`)
  .join(' OR ');

/** Documents of some kinds that the server does not know yet. */
function unsentOf(isOne: (kind: StoredKind) => boolean): string {
  const tips = [...storedKinds.values()].filter(isOne).map(({ tip }) => `'${tip}'`);
  return `doc2 WHERE evrakAktarimDurum <> 2 AND evrakTipi IN (${tips.join(', ')})`;
}

/** The server does not know yet what these customers owe. */
export const HAS_UNSENT_INVOICE = `cari_kodu IN (
  SELECT evrakCariKodu FROM ${unsentOf(({ moves }) => moves === 'balance' || moves === 'both')})`;

/** Finds a document whose moves the server does not know yet. */
export const UNSENT_MOVE = `SELECT 1 FROM ${unsentOf(({ moves }) => moves !== undefined)} LIMIT 1`;

const particulars: Readonly<Record<number, DataSet>> = {
  [DB_TABLES.KULLANICI_YETKILERI]: { importer: 'user' },
  [DB_TABLES.YAZICI_SABLONLARI]: {
    whole: true,
    columns: ['id', 'adi', 'tip', 'barkod_tipi', 'tasarim', 'base64_prn'],
    fixed: { is_deleted: 0 },
  },
  [DB_TABLES.KULLANICI_DEPO]: WHOLE,
  [DB_TABLES.KULLANICI_SORUMLULUKMERKEZI]: WHOLE,
  [DB_TABLES.CARI_HESAPLAR]: {
    // Both come with the balances. A customer whose row has changed otherwise must not lose them.
    knownBetter: {
      key: 'cari_kodu',
      columns: { bakiye: HAS_UNSENT_INVOICE, risklimiti: 'FALSE' },
    },
  },
  [DB_TABLES.SATIS_SARTLARI]: WHOLE,
  [DB_TABLES.stok_miktar]: { movedHere: true },
  [DB_TABLES.CARI_HESAP_TEMINATLARI]: {
    importer: 'balances',
    movedHere: true,
    figuresOf: DB_TABLES.CARI_HESAPLAR,
  },
  [DB_TABLES.ROTA_TANIMLARI]: {
    whole: true,
    columns: ['id', 'cari_kodu', 'adres_no', 'ziyaretperyodu', 'ziyaretgunu', 'sira'],
    keep: VISITED_TODAY,
    knownBetter: {
      key: 'id',
      columns: { last_update: VISITED_TODAY, son_islem_tarih: VISITED_TODAY },
    },
  },
  21: { importer: 'deletions' },
  [DB_TABLES.terazi_barkod]: WHOLE,
  [DB_TABLES.SATINALMA_SARTLARI]: WHOLE,
  [DB_TABLES.NAKLIYE_STOKLAR]: {
    whole: true,
    keep: 'nakliye_durumu = 1 OR nakliye_durumu IS NULL',
    // Confirmed on the device, and perhaps not uploaded yet.
    knownBetter: { key: 'id', columns: { nakliye_durumu: 'nakliye_durumu = 1' } },
  },
  [DB_TABLES.KULLANICI_KASA_TANIMLARI]: WHOLE,
  [DB_TABLES.STOK_SON_MALIYET_FIYATLARI]: WHOLE,
  31: WHOLE,
  [DB_TABLES.KULLANICI_PROJEALANI]: WHOLE,
  [DB_TABLES.KULLANICI_YAZICISABLONLARI]: WHOLE,
  [DB_TABLES.KULLANICI_FIYAT_TANIMLARI]: WHOLE,
  [DB_TABLES.CARI_STOK_TEMIN]: WHOLE,
};

export const dataSet = (veri_tipi: number): DataSet => particulars[veri_tipi] ?? {};

interface Deletion {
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
