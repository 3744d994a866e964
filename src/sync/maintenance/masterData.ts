import { getlocalstorage, type StorageValues } from '../../base/storage';
import type { Statement } from '../../platform/database';
import { storeChanges } from '../../store/changes';
import { ALL, type DataSet, DB_TABLES, dataSet, dataSets } from '../../store/import/dataSets';
import { forgetDigests } from '../../store/import/digests';
import { unsent } from '../../store/import/unsentRows';
import { loadCachedData } from '../../store/referenceCache';
import { type MasterTable, masterTables } from '../../store/schema/masterSchema';
import { NEVER } from '../../store/schema/setUp';
import { forgetSearchIndex } from '../../store/search/searchJobs';
import { tablo_adi_getir } from '../../store/tables';
import { kullanici_hareket_logla } from '../activityLog';
import { sinceKey } from '../download/checkpoint';

/** The tables that support staff count, by the number that they type. */
export const NUMBERED_TABLES: readonly MasterTable[] = [
  'STOK_BEDEN_TANIMLARI',
  'STOK_RENK_TANIMLARI',
  'KULLANICI_DEPO',
  'KULLANICI_SORUMLULUKMERKEZI',
  'CARI_HESAPLAR',
  'STOK_SATIS_FIYAT_LISTELERI',
  'STOK_REYONLARI',
  'DOVIZ',
  'STOK_ALT_GRUPLARI',
  'STOK_BIRIMLERI',
  'DEPOLAR',
  'BARKOD_TANIMLARI',
  'stok_cari_iskonto_tanimlari',
  'satinalma_sartlari',
  'YAZICI_SABLONLARI',
  'STOK_ANA_GRUPLARI',
  'stok_miktar',
  'STOKLAR',
  'CARI_HESAP_ADRESLERI',
  'SORUMLULUK_MERKEZLERI',
  'SATIS_SARTLARI',
  'KODYONETIMI',
  'STOK_DEPO_DETAYLARI',
  'NAKLIYE_STOKLAR',
  'ROTA_TANIMLARI',
  'terazi_barkod',
  'STOK_DEPO_DETAYLARI',
  'NAKLIYE_STOKLAR',
  'STOK_SON_MALIYET_FIYATLARI',
  'EFATURA_EMUKELLEFCARI',
];

/** Downloaded tables that the wipe leaves as they are. */
const OUTLAST_WIPE: ReadonlySet<MasterTable> = new Set([
  'STOK_BEDEN_TANIMLARI',
  'STOK_RENK_TANIMLARI',
  'KASA_TANIMLARI',
  'KULLANICI_KASA_TANIMLARI',
  'FIYAT_TANIMLARI',
  'KULLANICI_FIYAT_TANIMLARI',
  'PROJE_ALANLARI',
  'KULLANICI_PROJEALANI',
  'PLAKALAR',
  'KULLANICI_PLAKALAR',
  'KULLANICI_YAZICISABLONLARI',
  'STOK_DEPOZITO',
  'CARI_STOK_TEMIN',
  'FIYATGOR_MEDIA',
  'kampanya',
  'kampanya_sartlar',
  'kampanya_subeler',
  'kampanya_urun_havuzu',
  'kampanya_zaman_planlamasi',
]);

const downloaded = new Set([...dataSets.values()].map(({ table }) => table.toUpperCase()));

const knownHere = ({ keep, knownBetter }: DataSet) => [
  keep,
  ...Object.values(knownBetter?.columns ?? {}),
];

/** Whatever else is downloaded, and the counters. */
const WIPED = (Object.keys(masterTables) as MasterTable[]).filter(
  (name) =>
    name === 'KODYONETIMI' || (downloaded.has(name.toUpperCase()) && !OUTLAST_WIPE.has(name)),
);

const isTable = (name: string): name is MasterTable => name in masterTables;

/** Storage values with which the next download asks for everything under these since-date keys. */
const neverDownloaded = (keys: readonly string[]): StorageValues => ({
  son_veri_tarihi: NEVER,
  ...Object.fromEntries(keys.map((key) => [key, NEVER])),
});

export const nothingDownloaded = (): StorageValues => neverDownloaded(ALL.map(sinceKey));

export const storeValues = async (values: StorageValues): Promise<void> =>
  void (await storeChanges({ values }));

export function resetSinceDates(): Promise<void> {
  const before = getlocalstorage('son_veri_tarihi') || 'BOŞ';
  void kullanici_hareket_logla('SON_VERI_TARIH_SIFIRLA', `Sıfırlanmadan önce: ${before}`);
  return storeValues(nothingDownloaded());
}

/** Empties what the next download brings back; rows of which only this device knows something stay. */
export async function wipeDownloadedData(): Promise<void> {
  void kullanici_hareket_logla('BUTUN_VERILERI_SIL');
  // The counters come with the user's record, and the balances stand in the customers' rows.
  const keys = [DB_TABLES.KULLANICI_YETKILERI, DB_TABLES.CARI_HESAP_TEMINATLARI].map(sinceKey);
  const deletes: Statement[] = [];
  for (const plain of WIPED) {
    const types = ALL.filter((it) => tablo_adi_getir(it).toUpperCase() === plain.toUpperCase());
    keys.push(...types.map(sinceKey));
    for (const name of [plain, `${plain}_Guid`].filter(isTable)) {
      const kept = [unsent(name), ...types.flatMap((it) => knownHere(dataSet(it)))].filter(Boolean);
      const where = kept.map((it) => `(${it}) IS NOT TRUE`).join(' AND ');
      deletes.push(...forgetDigests(name));
      deletes.push({ sql: `DELETE FROM ${name}${where && ` WHERE ${where}`}` });
      deletes.push(...forgetSearchIndex(name));
      keys.push(`son_veri_tarihi_${name}`);
    }
  }
  await storeChanges({ statements: deletes, values: neverDownloaded(keys) });
  await loadCachedData();
}
