import { READABLE_DETAIL, UNSENT } from '../documents/row';

/** A member of a stored header; a sale with collection holds its own one level down. */
const ofHeader = (member: string): string =>
  `CAST(COALESCE(${READABLE_DETAIL} ->> '$.${member}', ${READABLE_DETAIL} ->> '$.satis.${member}') AS INTEGER)`;

/** The highest address number that a stored document of the customer `?1` names. */
export const HIGHEST_NAMED = `(SELECT IFNULL(MAX(${ofHeader('cari_adres_no')}), 0) FROM doc2 WHERE evrakCariKodu = ?1)`;

/** Neither number nor id of a deleted address is given again while a stored document names it. */
export const NEXT_NUMBER = `1 + MAX(${HIGHEST_NAMED},
  (SELECT IFNULL(MAX(adres_no), 0) FROM CARI_HESAP_ADRESLERI WHERE cari_kodu = ?1))`;
export const NEXT_ID = `-1 + MIN(0, (SELECT IFNULL(MIN(id), 0) FROM CARI_HESAP_ADRESLERI),
  (SELECT IFNULL(MIN(${ofHeader('cari_adres_id')}), 0) FROM doc2 WHERE ${UNSENT}))`;
