import { formatYYYYMMDD } from '../base/dates';
import type { Numeral } from '../base/numbers';

import type { ListPrice, Price, PriceQuery, SalesCondition } from '../store/prices/prices';
import { type CachedData, cachedData } from '../store/referenceCache';
import type { Evrak } from './types';

/** A price as its source found it: conditions and costs bring discounts, lists their number. */
export type PriceRow = Price & Partial<SalesCondition> & Partial<Pick<ListPrice, 'sira_no'>>;

const LIST = 'satis_fiyati_getir';

/** The other sources, by the codes that priority lists name them with. */
const SOURCES = {
  [-1]: 'satis_sarti_fiyati_getir',
  [-2]: 'satinalma_sarti_fiyati_getir',
  [-3]: 'son_maliyet_fiyati_getir_islem_ve_ana_depo',
  [-4]: 'son_maliyet_fiyati_getir_ana_depo',
  [-5]: 'son_maliyet_fiyati_getir_islem_depo',
  [-6]: 'son_maliyet_fiyati_getir_kaynak_ve_islem_depo',
  [-7]: 'son_maliyet_fiyati_getir_kaynak_depo',
} as const satisfies Record<number, string>;

type SourceName = typeof LIST | (typeof SOURCES)[keyof typeof SOURCES];
export type PriceSources = Readonly<
  Record<SourceName, (query: PriceQuery) => Promise<PriceRow | undefined>>
>;

interface Step {
  source: SourceName;
  satis_fiyat_listesi?: number[];
}

/** Neighbouring price lists make one group, every other source its own; a 0 only parts two groups. */
export function get_pricelist_priority_array(priorities: readonly number[]): number[][] {
  const groups: number[][] = [];
  for (const [n, entry] of priorities.entries()) {
    if (entry > 0 && (priorities[n - 1] ?? 0) > 0) groups.at(-1)?.push(entry);
    else if (entry !== 0) groups.push([entry]);
  }
  return groups;
}

/** The source of each group. An unknown code ends the chain where it stands. */
export function get_pricelist_priority_functions(priorities: readonly number[]): Step[] {
  const steps: Step[] = [];
  for (const group of get_pricelist_priority_array(priorities)) {
    const [code = 0] = group;
    const source = code > 0 ? LIST : (SOURCES as Readonly<Record<number, SourceName>>)[code];
    if (!source) break;
    steps.push({ source, satis_fiyat_listesi: code > 0 ? group : [] });
  }
  return steps;
}

/** Where a kind takes its prices from. */
export interface PriceRule {
  /** The user's priority list. Where it is empty, or there is none, `standard` is asked. */
  priorities?: Extract<keyof CachedData, `${string}_FIYAT_ONCELIK_TERCIH`>;
  standard: readonly SourceName[];
  /** The warehouse that is priced for, where that is not `depoid`, and the one that supplies it. */
  depo?: Numeral;
  kaynak?: Numeral;
  /** Conditions of customers and suppliers don't apply. */
  withoutCari?: true;
}

export const SALES_PRICES: PriceRule = {
  priorities: 'SATIS_FIYAT_ONCELIK_TERCIH',
  standard: [SOURCES[-1], LIST],
};

export const COUNT_PRICES: PriceRule = {
  priorities: 'DSAYIM_FIYAT_ONCELIK_TERCIH',
  standard: [LIST],
  withoutCari: true,
};

export const PURCHASE_PRICES: PriceRule = {
  priorities: 'ALIS_FIYAT_ONCELIK_TERCIH',
  standard: [SOURCES[-2], SOURCES[-3], LIST],
};

export const transferPrices = (kaynak: Numeral, depo: Numeral): PriceRule => ({
  priorities: 'DSEVK_FIYAT_ONCELIK_TERCIH',
  standard: [LIST],
  depo,
  kaynak,
  withoutCari: true,
});

/** The price of a stock on this document: of the first source, in order, that has one. */
export async function fiyatGetir(
  evrak: Evrak,
  rule: PriceRule,
  stok_kodu: string,
  fiyat_liste_no: Numeral | undefined,
  sources: PriceSources,
): Promise<PriceRow | undefined> {
  const priorities = rule.priorities ? cachedData[rule.priorities] : [];
  const steps: Step[] =
    priorities.length > 0
      ? get_pricelist_priority_functions(
          rule.withoutCari ? priorities.filter((n) => n !== -1 && n !== -2) : priorities,
        )
      : rule.standard.map((source) => ({ source }));

  const query: PriceQuery = {
    stok_kodu,
    cari_kodu: rule.withoutCari ? undefined : evrak.cari_kodu,
    depo_kodu: rule.depo ?? evrak.depoid,
    kaynak_depo_kodu: rule.kaynak,
    sira_no: fiyat_liste_no,
    evrak_doviz_id: evrak.doviz_id,
    datenow: `${formatYYYYMMDD(new Date())} 00:00:00Z`,
  };
  for (const { source, satis_fiyat_listesi = [] } of steps) {
    const row = await sources[source]({ ...query, satis_fiyat_listesi });
    if (row) return row;
  }
  return undefined;
}
