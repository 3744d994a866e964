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

async function searchOf({ text, targets, arama_sekli }: CardQuery): Promise<Search | undefined> {
  const all = await Promise.all(
    targets.map((target) => stockSearch(target, text, arama_sekli ?? ARAMA_SEKLI.ICEREN)),
  );
  const searches = all.filter((search) => search !== undefined);
  if (searches.length < 2) return searches[0];
  const lists = searches.flatMap(({ candidates }) => candidates ?? []);
  return {
    sql: (as, bind) => `(${searches.map((search) => search.sql(as, bind)).join(' OR ')})`,
    ...(lists.length === searches.length && {
      candidates: (as, bind) => lists.map((list) => list(as, bind)).join(' UNION ALL '),
    }),
  };
}

/** A page of stock cards by name, whether or not they can be sold. */
export async function findCards(
  query: CardQuery,
  pageIndex: number,
  pageSize: number,
): Promise<CardName[]> {
  const ids = await findRows({
    table: table('STOKLAR'),
    search: () => searchOf(query),
    conditions: (bind) => [
      query.withPassive ? '' : `s.sto_pasif_fl IN (0, '', 'false')`,
      query.ana_grup_kodu ? `s.stok_ana_grup_kodu = ${bind(query.ana_grup_kodu)}` : '',
      query.alt_grup_kodu ? `s.stok_alt_grup_kodu = ${bind(query.alt_grup_kodu)}` : '',
    ],
    order: alphabetical('s.stok_adi'),
    pageIndex,
    pageSize,
  });
  return db.rows(
    `SELECT s.stok_kodu, IFNULL(s.stok_adi, '') AS stok_adi
     FROM json_each(?) i CROSS JOIN ${table('STOKLAR')} s ON s.rowid = i.value ORDER BY i.key`,
    [JSON.stringify(ids)],
  );
}
