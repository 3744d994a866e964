import { parsePayload } from '../base/payload';
import { getlocalstorage, setlocalstorage } from '../base/storage';
import { layOver, type UserKey, userText } from '../domain/user';
import { type CashBox, kasalar_getir } from './cashBoxes';
import { depozito_var_mi } from './customers/lookups';
import { db } from './databases';
import { spelledAsIn } from './import/spellings';
import type { MasterRow } from './schema/masterSchema';
import { inOrder, resolveTables, successions, table } from './tables';

const WHOLE_TABLES = [
  'STOK_RENK_TANIMLARI',
  'STOK_BEDEN_TANIMLARI',
  'terazi_barkod',
  'KULLANICI_DEPO',
  'KULLANICI_SORUMLULUKMERKEZI',
  'DOVIZ',
  'DEPOLAR',
  'FIYAT_TANIMLARI',
] as const;
type WholeTable = (typeof WHOLE_TABLES)[number];
type Lists = { [T in WholeTable]: readonly MasterRow<T>[] };

function createCache(
  lists: Lists,
  cashBoxes: readonly CashBox[],
  openCustomers: readonly unknown[],
  items: readonly { stok_kodu: string | null }[],
  hasContainers: boolean,
) {
  const { DEPOLAR, FIYAT_TANIMLARI } = lists;
  const DOVIZ = lists.DOVIZ.filter(({ carpan }) => Number(carpan) > 0);
  return {
    ...lists,
    /** Those that have a rate: nothing can be priced in the others. */
    DOVIZ,
    /** The cash boxes that the signed-in user may use. */
    KULLANICI_KASALAR: cashBoxes,
    ANA_DOVIZ: DOVIZ.find((row) => row.ana_doviz === 1) ?? null,
    ANA_DEPO_KODU: DEPOLAR.find((row) => row.tipi === 0)?.depo_kodu ?? 0,
    // The server marks the default with a text, whatever type the column declares.
    VARSAYILAN_FIYAT: FIYAT_TANIMLARI.find((row) => String(row.default_fiyat) === 'true')?.id ?? 0,
    /** Exactly one customer is not locked: documents then pick it by themselves. */
    TEK_CARI_VAR: openCustomers.length === 1,
    TEK_STOK_VAR: items.length === 1,
    TEK_STOK_KOD: (items.length === 1 && items[0]?.stok_kodu) || '',
    /** Some items are sold in returnable containers. */
    DEPOZITO_VAR: hasContainers,
    SATIS_FIYAT_ONCELIK_TERCIH: priorities('satis_fiyat_oncelik_tercih'),
    ALIS_FIYAT_ONCELIK_TERCIH: priorities('alis_fiyat_oncelik_tercih'),
    DSEVK_FIYAT_ONCELIK_TERCIH: priorities('dsevk_fiyat_oncelik_tercih'),
    DSAYIM_FIYAT_ONCELIK_TERCIH: priorities('dsayim_fiyat_oncelik_tercih'),
  };
}

/** Price sources in the order they are asked, as the server wrote them into the user record. */
function priorities(key: UserKey): readonly number[] {
  const list = parsePayload(userText(key));
  return Array.isArray(list) ? list.map(Number) : [];
}

const byName = (lists: readonly unknown[][]) =>
  Object.fromEntries(WHOLE_TABLES.map((name, n) => [name, lists[n] ?? []])) as unknown as Lists;

export type CachedData = Readonly<ReturnType<typeof createCache>>;

/** The small reference tables as last loaded. Replaced whole, never changed. */
export let cachedData: CachedData = createCache(byName([]), [], [], [], false);

/** Reloads the reference tables. One that can't be read stays empty; the others still load. */
export async function loadCachedData(): Promise<void> {
  await resolveTables()
    // What waits here may have been left in the tables that were in use before.
    .then(() => db.job('takeAlong', successions()))
    .catch(report);

  const [cashBoxes, boxCodes, openCustomers, items, hasContainers, ...lists] = await Promise.all([
    kasalar_getir(userText('kullanici_adi')).catch(noRows),
    read<{ kasa_kodu: string | null }>('SELECT kasa_kodu FROM KASA_TANIMLARI'),
    // Two rows are enough to know that there is more than one.
    read(`SELECT 1 FROM CARI_HESAPLAR WHERE cari_cari_kilitli_flg <> 'true' LIMIT 2`),
    read<{ stok_kodu: string | null }>(`SELECT stok_kodu FROM ${table('STOKLAR')} LIMIT 2`),
    depozito_var_mi(),
    ...WHOLE_TABLES.map((name) =>
      read(
        `SELECT * FROM ${table(name)} ${name === 'DEPOLAR' || name === 'DOVIZ' ? inOrder(name) : ''}`,
      ),
    ),
  ]);

  const known = byName(lists);
  spellSettings(
    known.DEPOLAR.map(({ depo_kodu }) => depo_kodu),
    WAREHOUSES,
  );
  spellSettings(
    boxCodes.map(({ kasa_kodu }) => kasa_kodu),
    CASH_BOXES,
  );
  cachedData = createCache(known, cashBoxes, openCustomers, items, hasContainers);
  const text = JSON.stringify(cachedData);
  if (getlocalstorage('cachedData') !== text) setlocalstorage('cachedData', text);
}

const WAREHOUSES = [
  'varsayilan_kaynak_depo_kodu',
  'varsayilan_hedef_depo_kodu',
  'etiket_fiyat_depo',
  'etiket_eski_fiyat_depo',
] as const;
const CASH_BOXES = [
  'kasa_kodu_nakit',
  'kasa_kodu_cek',
  'kasa_kodu_senet',
  'kasa_kodu_banka',
  'kasa_kodu_kk',
] as const;

/** The user's own settings name these cards as freely as the rows of other tables do. */
function spellSettings(cards: readonly (string | null)[], keys: readonly UserKey[]): void {
  const codes = cards.flatMap((code) => code ?? []);
  for (const key of keys) layOver({ [key]: spelledAsIn(codes, userText(key)) });
}

const read = <T>(sql: string): Promise<T[]> => db.rows<T>(sql).catch(noRows);

function noRows(error: unknown): never[] {
  report(error);
  return [];
}

function report(error: unknown): void {
  console.error('Reference data was not read', error);
}
