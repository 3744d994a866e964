/*
 * Looks up what a stock last cost, as a price with three discounts. The rule picks a piece of the
 * WHERE clause from a table of functions, and one shared query adds the stock, the currency, the
 * warehouse and the order. The exported constants fix one rule each and go through `replaceable`.
 */
import { replaceable } from '../../base/replaceable';
import { db } from '../databases';
import { type Bind, compose } from '../sql';
import {
  anaDepo,
  CURRENCY,
  joinCurrencyAndWarehouse,
  ownFirst,
  PRICE,
  type PriceQuery,
  type PurchaseCondition,
} from './prices';

/** Whose last cost counts. */
export const DEPO_KURAL = {
  ANA_VE_ISLEM_DEPO: 0,
  SADECE_ANA_DEPO: 1,
  SADECE_ISLEM_DEPO: 2,
  KAYNAKTAN_ISLEM_DEPO: 3,
  SADECE_KAYNAK_DEPO: 4,
} as const;
export type DEPO_KURAL = (typeof DEPO_KURAL)[keyof typeof DEPO_KURAL];

/** Which costs `f` a rule looks at. A warehouse is its own source for what it bought by itself. */
const rules: Record<DEPO_KURAL, (query: PriceQuery, bind: Bind) => string> = {
  [DEPO_KURAL.ANA_VE_ISLEM_DEPO]: (query, bind) =>
    `f.depo_kodu IN (${bind(query.depo_kodu)}, ${anaDepo(bind)}) AND f.kaynak_depo_kodu = f.depo_kodu`,
  [DEPO_KURAL.SADECE_ANA_DEPO]: (_, bind) =>
    `f.depo_kodu = ${anaDepo(bind)} AND f.kaynak_depo_kodu = f.depo_kodu`,
  // The source isn't restricted here, so goods that came from another warehouse count too.
  [DEPO_KURAL.SADECE_ISLEM_DEPO]: (query, bind) => `f.depo_kodu = ${bind(query.depo_kodu)}`,
  [DEPO_KURAL.KAYNAKTAN_ISLEM_DEPO]: (query, bind) =>
    `f.depo_kodu = ${bind(query.depo_kodu)} AND f.kaynak_depo_kodu = ${bind(query.kaynak_depo_kodu)}`,
  [DEPO_KURAL.SADECE_KAYNAK_DEPO]: (query, bind) =>
    `f.depo_kodu = ${bind(query.kaynak_depo_kodu)} AND f.kaynak_depo_kodu = f.depo_kodu`,
};

/**
 * The warehouse of the higher type wins, then the query's own one, then the lowest id. Currency
 * has no part in this order: if the winning row's currency has no rate, the result carries a null
 * price and the next row isn't tried.
 */
export async function son_maliyet_fiyati_getir(
  query: PriceQuery,
  rule: DEPO_KURAL,
): Promise<PurchaseCondition | undefined> {
  const [sql, args] = compose(
    (bind) =>
      `SELECT ${PRICE}, f.kdv_dahil, f.isk1, f.isk2, f.isk3, ${CURRENCY}
       FROM STOK_SON_MALIYET_FIYATLARI f ${joinCurrencyAndWarehouse()}
       WHERE f.stok_kodu = ${bind(query.stok_kodu)} AND ${rules[rule](query, bind)}
       ORDER BY w.tipi DESC, ${ownFirst(query, bind)}, f.id LIMIT 1`,
  );
  return db.row<PurchaseCondition>(sql, args);
}

const byRule = (rule: DEPO_KURAL) =>
  replaceable((query: PriceQuery) => son_maliyet_fiyati_getir(query, rule));

export const son_maliyet_fiyati_getir_islem_ve_ana_depo = byRule(DEPO_KURAL.ANA_VE_ISLEM_DEPO);
export const son_maliyet_fiyati_getir_ana_depo = byRule(DEPO_KURAL.SADECE_ANA_DEPO);
export const son_maliyet_fiyati_getir_islem_depo = byRule(DEPO_KURAL.SADECE_ISLEM_DEPO);
export const son_maliyet_fiyati_getir_kaynak_ve_islem_depo = byRule(
  DEPO_KURAL.KAYNAKTAN_ISLEM_DEPO,
);
export const son_maliyet_fiyati_getir_kaynak_depo = byRule(DEPO_KURAL.SADECE_KAYNAK_DEPO);
