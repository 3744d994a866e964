import { formatYYYYMMDD } from '../base/dates';
import type { Numeral } from '../base/numbers';
import { MODUL_TIP } from '../domain/storedKinds';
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

/** Neighbouring price lists are asked together. An unknown code ends the chain where it stands. */
function stepsOf(priorities: readonly number[]): Step[] {
  const steps: Step[] = [];
  let lists: number[] | undefined;
  for (const entry of priorities) {
    if (entry > 0) {
      if (!lists) {
        lists = [];
        steps.push({ source: LIST, satis_fiyat_listesi: lists });
      }
      lists.push(entry);
      continue;
    }
    lists = undefined;
    if (entry < 0) {
      const source = (SOURCES as Readonly<Record<number, SourceName>>)[entry];
      if (!source) break;
      steps.push({ source });
    }
  }
  return steps;
}

interface PriceRule {
  /** The user's priority list. Where it is empty, or there is none, `standard` is asked. */
  priorities?: Extract<keyof CachedData, `${string}_FIYAT_ONCELIK_TERCIH`>;
  standard: readonly SourceName[];
  /** The header's warehouses; without a source, conditions of customers and suppliers don't apply. */
  depo: 'depoid' | 'depoid_hedef' | 'depoid_kaynak';
  kaynak?: 'depoid_hedef' | 'depoid_kaynak';
  withoutCari?: true;
}

const sales: PriceRule = {
  priorities: 'SATIS_FIYAT_ONCELIK_TERCIH',
  standard: [SOURCES[-1], LIST],
  depo: 'depoid',
};
const purchase: PriceRule = {
  priorities: 'ALIS_FIYAT_ONCELIK_TERCIH',
  standard: [SOURCES[-2], SOURCES[-3], LIST],
  depo: 'depoid',
};
const transfer: PriceRule = {
  priorities: 'DSEVK_FIYAT_ONCELIK_TERCIH',
  standard: [LIST],
  depo: 'depoid_hedef',
  kaynak: 'depoid_kaynak',
  withoutCari: true,
};

const priceRules: Readonly<Record<MODUL_TIP, PriceRule>> = {
  [MODUL_TIP.TEKLIF]: sales,
  [MODUL_TIP.PLANLI_SIPARIS]: sales,
  [MODUL_TIP.FIRMA_SIPARIS]: sales,
  [MODUL_TIP.PLANLI_SATIS]: sales,
  [MODUL_TIP.SATIS]: sales,
  [MODUL_TIP.TAHSILATLI_SATIS]: sales,
  [MODUL_TIP.PAZARYERI_SATIS]: { standard: sales.standard, depo: 'depoid' },
  [MODUL_TIP.SATINALMA_SIPARIS]: { standard: purchase.standard, depo: 'depoid' },
  [MODUL_TIP.PLANLI_MALKABUL]: purchase,
  [MODUL_TIP.PLANSIZ_MALKABUL]: purchase,
  [MODUL_TIP.DEPO_SAYIM]: {
    priorities: 'DSAYIM_FIYAT_ONCELIK_TERCIH',
    standard: [LIST],
    depo: 'depoid',
    withoutCari: true,
  },
  [MODUL_TIP.SARF_EVRAK]: { standard: [], depo: 'depoid', withoutCari: true },
  [MODUL_TIP.DEPO_SEVK]: transfer,
  [MODUL_TIP.PLANLI_DEPO_SEVK]: transfer,
  [MODUL_TIP.SUBE_SIPARIS_TESLIM]: transfer,
  // An order looks from the other end: its goods are priced for the warehouse that sends them.
  [MODUL_TIP.SUBE_SIPARIS]: { ...transfer, depo: 'depoid_kaynak', kaynak: 'depoid_hedef' },
};

/** The price of a stock on this document: of the first source, in order, that has one. */
export async function fiyatGetir(
  evrak: Evrak,
  stok_kodu: string,
  fiyat_liste_no: Numeral | undefined,
  sources: PriceSources,
): Promise<PriceRow | undefined> {
  const rule = priceRules[Number(evrak.modul_tip) as MODUL_TIP];
  const priorities = rule.priorities ? cachedData[rule.priorities] : [];
  const steps: Step[] =
    priorities.length > 0
      ? stepsOf(rule.withoutCari ? priorities.filter((n) => n !== -1 && n !== -2) : priorities)
      : rule.standard.map((source) => ({ source }));

  const query: PriceQuery = {
    stok_kodu,
    cari_kodu: rule.withoutCari ? undefined : evrak.cari_kodu,
    depo_kodu: evrak[rule.depo],
    kaynak_depo_kodu: rule.kaynak && evrak[rule.kaynak],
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
