/*
 * Builds the two-level group tree that a stock filter offers, with a choice of none at both
 * levels. The main groups and sub-groups are read side by side and joined in memory by the main
 * group's code.
 */
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { db } from '../databases';

export interface StockSubGroup {
  alt_grup_kodu: string;
  alt_grup_adi: string;
  bagli_ana_grup_kodu: string;
}

export interface StockGroup {
  ana_grup_kodu: string;
  ana_grup_adi: string;
  alt_gruplar: StockSubGroup[];
}

/** The main groups with their sub-groups; each list begins with the choice of none. */
export async function stok_gruplari_getir(): Promise<StockGroup[]> {
  // The parent code is the one column without an IFNULL: a sub-group whose parent is NULL equals
  // no group's code, so it is dropped instead of falling under the empty choice.
  const [mainGroups, subGroups] = await Promise.all([
    db.rows<Omit<StockGroup, 'alt_gruplar'>>(
      `SELECT IFNULL(ana_grup_kodu, '') AS ana_grup_kodu, IFNULL(ana_grup_adi, '') AS ana_grup_adi
       FROM STOK_ANA_GRUPLARI`,
    ),
    db.rows<StockSubGroup>(
      `SELECT IFNULL(stok_alt_grup_kodu, '') AS alt_grup_kodu,
         IFNULL(stok_alt_grup_adi, '') AS alt_grup_adi, stok_ana_grup_kodu AS bagli_ana_grup_kodu
       FROM STOK_ALT_GRUPLARI`,
    ),
  ]);
  // The choice that filters nothing.
  const none = ceviriGetir(words.noGroup);
  return [{ ana_grup_kodu: '', ana_grup_adi: none }, ...mainGroups].map((group) => ({
    ...group,
    alt_gruplar: [
      { alt_grup_kodu: '', alt_grup_adi: none, bagli_ana_grup_kodu: group.ana_grup_kodu },
      ...subGroups.filter((sub) => sub.bagli_ana_grup_kodu === group.ana_grup_kodu),
    ],
  }));
}
