import type { Numeral } from '../../base/numbers';
import { db } from '../../store/databases';
import { cachedData } from '../../store/referenceCache';
import type { SecilenCari } from './types';

/** Addresses are stored as they were typed, some on several lines. */
export const onOneLine = (adres: string): string => adres.replace(/\r\n?|\n/g, ' ');

/**
 * A customer with all that a document takes over from it. With a number it must have that address;
 * without one it comes with its first: those made on this device have the lowest ids. Such a one may
 * have the number of another that the server has sent: the id tells them apart, else it is the server's.
 */
export async function secilen_cari_getir(
  cari_kodu: string,
  adres_no?: Numeral,
  cari_adres_id?: Numeral | null,
): Promise<SecilenCari | undefined> {
  const cari = await db.row<SecilenCari>(
    `SELECT c.id AS cari_id, c.cari_kodu, IFNULL(c.cari_adi, '') AS cari_adi, c.iskonto_kodu,
       IFNULL(c.fiyat_liste_no, '') AS fiyat_liste_no, IFNULL(c.cari_odemeplan_no, 0) AS cari_odemeplan_no,
       IFNULL(c.vergi_numarasi, '') AS vergi_numarasi, IFNULL(c.is_efatura, 0) AS is_efatura,
       IFNULL(c.doviz_id, -1) AS doviz_id, c.bakiye, c.risklimiti, c.cari_iskonto_oran,
       ${[1, 2, 3, 4, 5, 6, 7].map((n) => `c.cari_iskonto_oran${n}`).join(', ')},
       a.id AS cari_adres_id, a.adres_no, IFNULL(a.adres, '') AS adres
     FROM CARI_HESAPLAR c LEFT JOIN CARI_HESAP_ADRESLERI a ON a.cari_kodu = c.cari_kodu
       AND a.is_delete IS NOT 1
     WHERE c.cari_kodu = ?1 AND (?2 IS NULL OR a.adres_no = ?2)
     ORDER BY a.id IS NOT ?3, ?2 IS NOT NULL AND a.id < 0, a.id LIMIT 1`,
    [cari_kodu, adres_no ?? null, cari_adres_id ?? null],
  );
  return cari && { ...cari, adres: onOneLine(cari.adres ?? '') };
}

/** The customer of a company that has only one; it needs no choice. */
export async function selectSingleCustomer(): Promise<SecilenCari | undefined> {
  if (!cachedData.TEK_CARI_VAR) return undefined;
  const [only, another] = await db.rows<{ cari_kodu: string }>(
    'SELECT cari_kodu FROM CARI_HESAPLAR LIMIT 2',
  );
  const cari = only && !another ? await secilen_cari_getir(only.cari_kodu) : undefined;
  return cari?.cari_adres_id ? cari : undefined;
}
