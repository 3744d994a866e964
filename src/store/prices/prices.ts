import { replaceable } from '../../base/replaceable';
import { db } from '../databases';
import { cachedData } from '../referenceCache';
import type { MasterRow } from '../schema/masterSchema';
import { type Bind, bindAll, compose, isScanned } from '../sql';
import { STOCK_NAME } from '../stock/stockSearch';
import { birimlerGetir } from '../stock/units';
import { table } from '../tables';

/** The query that every price source takes. */
export interface PriceQuery {
  stok_kodu: string;
  /** Warehouse that the document works in. */
  depo_kodu?: string | number;
  /** Where its goods come from. */
  kaynak_depo_kodu?: string | number;
  cari_kodu?: string;
  /** Day that a condition must be valid on, with or without a time. */
  datenow?: string;
  /** Number of a price list. */
  sira_no?: string | number;
  /** Price lists, the most wanted first; then `sira_no` doesn't count. */
  satis_fiyat_listesi?: readonly number[];
  /** Numbers of currencies, the most wanted first. */
  doviz_listesi?: readonly (string | number)[];
  /** Currency of the open document, when there is one. */
  evrak_doviz_id?: string | number;
}

/** The result of every price source. A price is per base unit. */
export interface Price {
  /** Null: there is one, but it can't be read. No other price may take its place. */
  fiyat: number | null;
  /** As stored: true is also the text "true". */
  kdv_dahil: number | string | null;
  sembol: string | null;
  doviz_cinsi: number;
  doviz_kuru: number;
}

export interface ListPrice extends Price {
  sira_no: number;
  aciklama: string | null;
  depo_kodu: string;
  depo_tipi: number;
}

type Discounts<N extends number> = { [K in `isk${N}`]: number | null };
export type SalesCondition = Price & Discounts<1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9 | 10>;
export type PurchaseCondition = Price & Discounts<1 | 2 | 3>;

/** Code of the main warehouse and number of the default price list, where there is one. */
export const anaDepo = (bind: Bind) => bind(cachedData.ANA_DEPO_KODU || null);
export const varsayilanFiyat = (bind: Bind) => bind(cachedData.VARSAYILAN_FIYAT || null);

/** Joins the currency `d` to the price rows `f`. One that nobody knows keeps no price out: another would count. */
export const joinCurrency = () => `LEFT JOIN ${table('DOVIZ')} d ON d.kur_no = f.doviz_kur_no`;
/** The same with the warehouse `w`. Rows that lack it are ignored. */
export const joinCurrencyAndWarehouse = () =>
  `${joinCurrency()} JOIN ${table('DEPOLAR')} w ON w.depo_kodu = f.depo_kodu`;
export const CURRENCY = 'd.sembol, d.kur_no AS doviz_cinsi, d.carpan AS doviz_kuru';
/** In a currency that is unknown or has no rate, it is as unknown as one that can't be read. */
export const PRICE = 'iif(d.carpan > 0, f.fiyat, NULL) AS fiyat';
/** Of prices that count alike, those in a known currency go first. */
export const KNOWN_FIRST = 'd.carpan > 0 DESC';

/** Puts the prices `f` of the own warehouse first: the main one may be of the same type. */
export const ownFirst = ({ depo_kodu }: PriceQuery, bind: Bind) =>
  `f.depo_kodu = ${bind(depo_kodu)} DESC`;

/** First and last day of the condition `f`: some come with a time, and some without. */
export const FIRST_DAY = 'substr(f.basla_tarih, 1, 10)';
export const LAST_DAY = 'substr(f.bitis_tarih, 1, 10)';

/** Whether the condition `f` holds on a day, its first and its last included. */
export function isValidOn(datenow: string | undefined, bind: Bind): string {
  const day = bind(datenow?.slice(0, 10));
  return `${FIRST_DAY} <= ${day} AND ${LAST_DAY} >= ${day}`;
}

/** Documents refer to a currency by id, prices by number. */
export const kurNo = (doviz_id: string | number): string | number =>
  cachedData.DOVIZ.find(({ id }) => String(id) === String(doviz_id))?.kur_no ?? doviz_id;

/** Currencies in the order they are wanted; none: any will do, in no order. */
function currencies(query: PriceQuery): readonly (string | number)[] {
  if (query.doviz_listesi?.length) return query.doviz_listesi;
  const { ANA_DOVIZ, DOVIZ } = cachedData;
  if (query.evrak_doviz_id === undefined || !ANA_DOVIZ) return [];
  return [
    kurNo(query.evrak_doviz_id),
    ANA_DOVIZ.kur_no,
    ...DOVIZ.map(({ kur_no }) => kur_no),
  ].filter((number) => number !== null);
}

/** Which price lists (kind 0) or currencies (any other) the price rows `f` may be of. */
export function _satis_fiyat_ozel_query(query: PriceQuery, kind: number, bind: Bind): string {
  if (kind !== 0) {
    // Without a wish any currency will do, also one whose rate is unknown.
    const wanted = query.doviz_listesi ?? [];
    return wanted.length > 0 ? `AND f.doviz_kur_no IN ${bindAll(bind, wanted)}` : '';
  }
  if (query.satis_fiyat_listesi?.length) {
    return `AND f.sira_no IN ${bindAll(bind, query.satis_fiyat_listesi)}`;
  }
  if (Number(query.sira_no ?? 0) !== 0) return `AND f.sira_no = ${bind(query.sira_no)}`;
  return `AND f.sira_no = ${varsayilanFiyat(bind)}`;
}

/** The best price: by the type of its warehouse, then its price list, then its currency. */
export function _satis_fiyatlari_prep(
  query: PriceQuery,
  rows: readonly ListPrice[],
): ListPrice | undefined {
  const place = (list: readonly (string | number)[], value: number) =>
    list.map(Number).indexOf(value);
  const lists = query.satis_fiyat_listesi ?? [];
  const wanted = currencies(query);
  return [...rows].sort(
    (a, b) =>
      b.depo_tipi - a.depo_tipi ||
      place(lists, a.sira_no) - place(lists, b.sira_no) ||
      Number(!a.doviz_kuru) - Number(!b.doviz_kuru) ||
      place(wanted, a.doviz_cinsi) - place(wanted, b.doviz_cinsi),
  )[0];
}

/** The price of a stock from the price lists of its warehouse or of the main one. */
export const satis_fiyati_getir = replaceable(
  async (query: PriceQuery): Promise<ListPrice | undefined> => {
    const inDocument = query.evrak_doviz_id !== undefined && !query.doviz_listesi?.length;
    // A document's prices can't be converted then.
    if (inDocument && !cachedData.ANA_DOVIZ) return undefined;
    const [sql, args] = compose(
      (bind) =>
        `SELECT ${PRICE}, f.sira_no, f.aciklama, f.kdv_dahil, f.depo_kodu, ${CURRENCY},
              w.tipi AS depo_tipi
       FROM ${table('STOK_SATIS_FIYAT_LISTELERI')} f ${joinCurrencyAndWarehouse()}
       WHERE f.stok_kodu = ${bind(query.stok_kodu)}
         AND f.depo_kodu IN (${bind(query.depo_kodu)}, ${anaDepo(bind)})
         ${_satis_fiyat_ozel_query(query, 0, bind)} ${_satis_fiyat_ozel_query(query, 1, bind)}
       ORDER BY ${ownFirst(query, bind)}`,
    );
    return _satis_fiyatlari_prep(query, await db.rows<ListPrice>(sql, args));
  },
);

/** The agreement with a customer or a supplier that counts on a day: the latest, then the shortest. */
function conditionOf<T extends Price>(
  conditions: 'SATIS_SARTLARI' | 'satinalma_sartlari',
  discounts: number,
) {
  const rates = Array.from({ length: discounts }, (_, i) => `f.isk${i + 1}`).join(', ');
  return replaceable(async (query: PriceQuery): Promise<T | undefined> => {
    const [sql, args] = compose(
      (bind) =>
        `SELECT ${PRICE}, f.kdv_dahil, ${rates}, ${CURRENCY}
         FROM ${conditions} f ${joinCurrencyAndWarehouse()}
         WHERE f.stok_kodu = ${bind(query.stok_kodu)} AND f.cari_kodu = ${bind(query.cari_kodu)}
           AND f.depo_kodu IN (${bind(query.depo_kodu)}, ${anaDepo(bind)})
           AND ${isValidOn(query.datenow, bind)}
         ORDER BY w.tipi DESC, ${FIRST_DAY} DESC, ${LAST_DAY}, ${ownFirst(query, bind)} LIMIT 1`,
    );
    return db.row<T>(sql, args);
  });
}

export const satis_sarti_fiyati_getir = conditionOf<SalesCondition>('SATIS_SARTLARI', 10);
export const satinalma_sarti_fiyati_getir = conditionOf<PurchaseCondition>('satinalma_sartlari', 3);

/** A returnable container: its card, its rule and its price. */
export type Deposit = MasterRow<'STOKLAR'> &
  Omit<MasterRow<'STOK_DEPOZITO'>, 'depozito_barkod'> &
  Pick<
    ListPrice,
    'fiyat' | 'sira_no' | 'kdv_dahil' | 'depo_kodu' | 'doviz_cinsi' | 'doviz_kuru'
  > & {
    /** As it is scanned: the rule has lost its leading zeros. */
    depozito_barkod: string;
    doviz_sembol: string | null;
    depodaki_miktar: number;
    birim_pntr: 1 | 2 | 3 | 4;
    birim_adi: string;
  };

export interface DepositEntry {
  depozit: Deposit;
  /** How many the line must carry; -1 leaves it to the user. */
  miktar: number;
}

export type DepositQuery = { depo_kodu: string | number; miktar: number } & (
  | { stok_kodu: string; barkod?: undefined }
  | { barkod: string; stok_kodu?: undefined }
);

/** The containers that go with a quantity of a stock. */
export async function depozitolar_getir(query: DepositQuery): Promise<DepositEntry[]> {
  const barcodes = table('BARKOD_TANIMLARI');
  // The rules store barcodes as numbers. Convert them to text with leading zeros, so that the index is
  // used.
  const barcode = ['%08d', '%012d', '%013d', '%014d'].map(
    (digits) => `printf('${digits}', r.depozito_barkod)`,
  );
  const [sql, args] = compose(
    (bind) =>
      `SELECT s.*, r.*, ${STOCK_NAME}, b.bar_kodu AS depozito_barkod, f.stok_kodu, ${PRICE}, f.sira_no, f.aciklama, f.kdv_dahil, f.depo_kodu,
              d.sembol AS doviz_sembol, d.kur_no AS doviz_cinsi, d.carpan AS doviz_kuru,
              IFNULL(m.miktar, 0) AS depodaki_miktar, MAX(2 * w.tipi + iif(d.carpan > 0, 1, 0)) AS puan
       FROM STOK_DEPOZITO r
       CROSS JOIN ${barcodes} b
         ON b.bar_kodu IN (CAST(r.depozito_barkod AS TEXT), ${barcode.join(', ')})
       CROSS JOIN ${table('STOKLAR')} s ON s.stok_kodu = b.stok_kodu
       CROSS JOIN ${table('STOK_SATIS_FIYAT_LISTELERI')} f ON f.stok_kodu = s.stok_kodu
       ${joinCurrencyAndWarehouse()}
       LEFT JOIN stok_miktar m ON m.stokkodu = s.stok_kodu AND m.depo_kodu = ${bind(query.depo_kodu)}
       WHERE r.ana_stok_kodu = ${
         query.stok_kodu === undefined
           ? `(SELECT stok_kodu FROM ${barcodes} WHERE ${isScanned('bar_kodu', bind(query.barkod))})`
           : bind(query.stok_kodu)
       }
         AND f.depo_kodu IN ('1', ${anaDepo(bind)}) AND f.sira_no = ${varsayilanFiyat(bind)}
       GROUP BY s.stok_kodu ORDER BY r.ana_depozito = 1 DESC, r.id`,
  );
  const deposits = (await db.rows<Deposit>(sql, args)).map(withUnit);
  return chooseDeposits(deposits, Math.abs(query.miktar));
}

function withUnit(deposit: Deposit): Deposit {
  const single = birimlerGetir(deposit).find(({ katsayi }) => katsayi === 1);
  return { ...deposit, birim_pntr: single?.pntr ?? 1, birim_adi: single?.adi ?? '' };
}

/** Main containers are added one per unit and exclude the others, which apply by quantity range. */
function chooseDeposits(deposits: readonly Deposit[], quantity: number): DepositEntry[] {
  const main = deposits.filter((deposit) => deposit.ana_depozito === 1);
  if (main.length > 0) return main.map((depozit) => ({ depozit, miktar: quantity }));

  const entries: DepositEntry[] = [];
  let inRange = false;
  let largest: { depozit: Deposit; size: number } | undefined;
  for (const depozit of deposits) {
    const { basla_deger: from, bitis_deger: to } = depozit;
    if (from === null || to === null) continue;
    if (from === 0 && to === 0) {
      entries.push({ depozit, miktar: -1 });
    } else if (quantity >= from && quantity < to) {
      entries.push({ depozit, miktar: 1 });
      inRange = true;
    } else if (quantity >= from && to > (largest?.size ?? 0)) {
      largest = { depozit, size: to };
    }
  }
  if (!inRange && largest) {
    const miktar = Math.max(1, Math.round(quantity / largest.size));
    entries.push({ depozit: largest.depozit, miktar });
  }
  return entries;
}
