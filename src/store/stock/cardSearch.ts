/*
 * Finds one page of stock cards for a typed text. The searches of the query's targets are joined
 * into one, findRows picks the row ids of the page, and a second statement reads code and name for
 * those ids.
 */
import { ARAMA_SEKLI } from '../../domain/enums';
import { db } from '../databases';
import { findRows } from '../search/findRows';
import type { Search } from '../search/searchIndex';
import { alphabetical } from '../sql';
import { table } from '../tables';
import { type SearchTarget, stockSearch } from './stockSearch';

export interface CardName {
  stok_kodu: string;
  stok_adi: string;
}

export interface CardQuery {
  text: string;
  /** A card is found when one of them matches. */
  targets: readonly SearchTarget[];
  arama_sekli?: ARAMA_SEKLI;
  withPassive?: boolean;
  ana_grup_kodu?: string;
  alt_grup_kodu?: string;
}

function searchOf({ text, targets, arama_sekli }: CardQuery): Search | undefined {
  const searches = targets
    .map((target) => stockSearch(target, text, arama_sekli ?? ARAMA_SEKLI.ICEREN))
    .filter((search) => search !== undefined);
  // When no target yields a search, this is undefined and findRows gets none.
  return (
    searches[0] && {
      sql: (as, bind) => `(${searches.map((search) => search.sql(as, bind)).join(' OR ')})`,
      query(as, trigrams) {
        const queries = searches.map((search) => search.query(as, trigrams));
        // One target without an index query leaves the whole without one, as the other queries
        // alone would miss cards that only this target finds. Queries a and b become (a) OR (b).
        return queries.includes(undefined) ? undefined : `(${queries.join(') OR (')})`;
      },
    }
  );
}

/** A page of stock cards by name, whether or not they can be sold. */
export async function findCards(
  query: CardQuery,
  pageIndex: number,
  pageSize: number,
): Promise<CardName[]> {
  const ids = await findRows({
    table: table('STOKLAR'),
    search: searchOf(query),
    groups: { stok_ana_grup_kodu: query.ana_grup_kodu, stok_alt_grup_kodu: query.alt_grup_kodu },
    conditions: () => [query.withPassive ? '' : `s.sto_pasif_fl IN (0, '', 'false')`],
    order: alphabetical('s.stok_adi'),
    pageIndex,
    pageSize,
  });
  // The key of json_each is the position in the array, so the cards keep the order of the ids.
  return db.rows(
    `SELECT s.stok_kodu, IFNULL(s.stok_adi, '') AS stok_adi
     FROM json_each(?) i CROSS JOIN ${table('STOKLAR')} s ON s.rowid = i.value ORDER BY i.key`,
    [JSON.stringify(ids)],
  );
}
