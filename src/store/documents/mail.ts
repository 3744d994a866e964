import type { O_EVRAK_TIPI } from '../../domain/enums';
import { typesWhere } from '../../domain/storedKinds';
import { db } from '../databases';
import { matchesSql, searchPatterns } from '../search/searchIndex';
import { bindAll, compose, type Slice, sliced } from '../sql';
import { READABLE_DETAIL } from './row';

/** The types that the back office can mail, in the order of their texts. */
export const MAILED = typesWhere(({ mailedAs }) => mailedAs).sort();

export interface MailDocument {
  id: number;
  tip: O_EVRAK_TIPI;
  seri_sira: string;
  cari_kodu: string;
  cari_adi: string;
  /** Read with its row: an upload may remove the document before it is mailed. */
  evrakDetay: string;
}

const member = (name: string): string => `IFNULL(${READABLE_DETAIL} ->> '$.${name}', '')`;

/** Sent or not, of the customers whose name holds the text. One that can't be read is left out. */
export function mailDocuments(text: string, slice: Slice): Promise<MailDocument[]> {
  const pattern = searchPatterns(text)?.match;
  return db.rows(
    ...compose(
      (
        bind,
      ) => `SELECT id, evrakTipi AS tip, ${member('seri_no')} || ${member('sira_no')} AS seri_sira,
          ${member('cari_kodu')} AS cari_kodu, ${member('cari_adi')} AS cari_adi, evrakDetay
        FROM doc2 WHERE evrakTipi IN ${bindAll(bind, MAILED)}
          AND json_valid(evrakDetay) AND ${pattern ? matchesSql(member('cari_adi'), bind(pattern)) : 1}
        ORDER BY evrakTipi, id ${sliced(bind, slice)}`,
    ),
  );
}
