import { db } from '../databases';
import {
  anaDepo,
  CURRENCY,
  joinCurrency,
  KNOWN_FIRST,
  kurNo,
  PRICE,
  type Price,
} from '../prices/prices';
import { cachedData } from '../referenceCache';
import type { MasterRow } from '../schema/masterSchema';
import { compose } from '../sql';
import { table } from '../tables';

/** What a warehouse says about a stock: whether it may be sold, ordered or received there. */
export function depo_durum_kontrol_et(
  stok_kodu: string,
  depo_no: string | number,
): Promise<MasterRow<'STOK_DEPO_DETAYLARI'> | undefined> {
  return db.row('SELECT * FROM STOK_DEPO_DETAYLARI WHERE stok_kodu = ? AND depo_no = ? LIMIT 1', [
    stok_kodu,
    depo_no,
  ]);
}

/** What a warehouse holds of many stocks; those without a row are missing. */
export async function depo_miktarlari_getir(
  depo_kodu: string | number,
  stok_kodlari: readonly string[],
): Promise<Map<string, number>> {
  const rows = await db.rows<{ stokkodu: string; miktar: number }>(
    `SELECT stokkodu, IFNULL(miktar, 0) AS miktar FROM STOK_MIKTAR
     WHERE depo_kodu = ? AND stokkodu IN (SELECT value FROM json_each(?))`,
    [String(depo_kodu), JSON.stringify(stok_kodlari)],
  );
  return new Map(rows.map(({ stokkodu, miktar }) => [stokkodu, miktar]));
}

/** The withholding ids of these stocks. */
export async function tevkifatlari_getir(
  stok_kodlari: readonly string[],
): Promise<Map<string, number>> {
  const rows = await db.rows<{ stok_kodu: string; tevkifat: number }>(
    `SELECT stok_kodu, tevkifat FROM ${table('STOKLAR')}
     WHERE stok_kodu IN (SELECT value FROM json_each(?)) AND tevkifat IS NOT NULL`,
    [JSON.stringify(stok_kodlari)],
  );
  return new Map(rows.map(({ stok_kodu, tevkifat }) => [stok_kodu, tevkifat]));
}

/** The stocks of one kind among those of these lines. */
export async function stocksOfKind(
  stok_cins_id: number,
  lines: readonly { stok_kodu: string }[],
): Promise<Set<string>> {
  if (lines.length === 0) return new Set();
  const rows = await db.rows<{ stok_kodu: string }>(
    `SELECT stok_kodu FROM ${table('STOKLAR')}
     WHERE stok_kodu IN (SELECT value FROM json_each(?)) AND stok_cins_id = ?`,
    [JSON.stringify(lines.map(({ stok_kodu }) => stok_kodu)), stok_cins_id],
  );
  return new Set(rows.map(({ stok_kodu }) => stok_kodu));
}

/** The colour and size of each barcode, with the charts of its stock; empty texts where it has none. */
export function renk_bedenleri_getir(
  barkodlar: readonly { stok_kodu: string; barkod: string }[],
): Promise<{ renk_kodu: string; beden_kodu: string; renk_id: number; beden_id: number }[]> {
  return db.rows(
    `SELECT IFNULL(s.stok_renk_kodu, '') AS renk_kodu, IFNULL(s.stok_beden_kodu, '') AS beden_kodu,
       IFNULL(b.renk, 0) AS renk_id, IFNULL(b.beden, 0) AS beden_id
     FROM json_each(?) wanted
     LEFT JOIN ${table('STOKLAR')} s ON s.rowid =
       (SELECT rowid FROM ${table('STOKLAR')} WHERE stok_kodu = wanted.value ->> 'stok_kodu' LIMIT 1)
     LEFT JOIN ${table('BARKOD_TANIMLARI')} b ON b.rowid =
       (SELECT rowid FROM ${table('BARKOD_TANIMLARI')}
        WHERE bar_kodu = wanted.value ->> 'barkod' AND stok_kodu = s.stok_kodu LIMIT 1)
     ORDER BY wanted.key`,
    [JSON.stringify(barkodlar)],
  );
}

export type ListedStock = Price &
  Pick<MasterRow<'STOKLAR'>, 'toptan_kdv' | 'perakende_kdv'> & { stok_kodu: string };

/**
 * Prices of many stocks in one price list, at most one each: of the given warehouse before the
 * others that share their prices, in the given currency before the main one, and that before the others.
 */
export async function liste_fiyatlari_getir(query: {
  sira_no: string | number;
  stok_kodlari: readonly string[];
  depo_kodu: string | number;
  doviz_id: string | number;
}): Promise<ListedStock[]> {
  const [sql, args] = compose((bind) => {
    const depo = bind(String(query.depo_kodu));
    return `SELECT f.stok_kodu, ${PRICE}, f.kdv_dahil, s.toptan_kdv, s.perakende_kdv, ${CURRENCY}
       FROM json_each(${bind(JSON.stringify(query.stok_kodlari))}) wanted
       CROSS JOIN ${table('STOK_SATIS_FIYAT_LISTELERI')} f ON f.stok_kodu = wanted.value
       JOIN ${table('STOKLAR')} s ON s.stok_kodu = f.stok_kodu
       ${joinCurrency()}
       WHERE f.sira_no = ${bind(query.sira_no)}
         AND f.depo_kodu IN (${depo}, '0', ${anaDepo(bind)})
       ORDER BY f.depo_kodu = ${depo} DESC, f.doviz_kur_no = ${bind(kurNo(query.doviz_id))} DESC,
         f.doviz_kur_no = ${bind(cachedData.ANA_DOVIZ?.kur_no ?? null)} DESC, ${KNOWN_FIRST}, f.rowid`;
  });
  const best = new Map<string, ListedStock>();
  for (const row of await db.rows<ListedStock>(sql, args)) {
    if (!best.has(row.stok_kodu)) best.set(row.stok_kodu, row);
  }
  return [...best.values()];
}

export type ListPriceRow = Price & { sira_no: number; depo_kodu: string };

/** Every list price of a stock, in a warehouse and in the main one. */
export function stok_liste_fiyatlari(
  stok_kodu: string,
  depo_kodu: string | number,
): Promise<ListPriceRow[]> {
  return db.rows(
    ...compose(
      (bind) => `SELECT ${PRICE}, f.sira_no, f.kdv_dahil, f.depo_kodu, ${CURRENCY}
       FROM ${table('STOK_SATIS_FIYAT_LISTELERI')} f ${joinCurrency()}
       WHERE f.stok_kodu = ${bind(stok_kodu)} AND f.depo_kodu IN (${bind(String(depo_kodu))}, ${anaDepo(bind)})
       ORDER BY f.depo_kodu DESC, f.sira_no`,
    ),
  );
}
