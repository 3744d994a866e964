import type { BaseDocument } from '../../document/document';
import { SIPARISDISI_STOK_KONTROL_TIP } from '../../document/options';
import { isReturn } from '../../document/types';
import { userNumber } from '../../domain/user';
import type { StockFilter } from '../../store/stock/stockSearch';
import { rangeOf } from '../scan/scanLine';

/** Whether the user sells only what the warehouse has. What comes back may be what it has none of. */
export const isInHandOnly = ({ evrak }: BaseDocument): boolean =>
  !isReturn(evrak) && userNumber('miktari_olan_stoklar_listelensin') === 1;

/** The filter that a document puts on every stock search. */
export async function offeredTo(
  document: BaseDocument,
  offersStockInHand = document.rules.offersStockInHand === true,
): Promise<StockFilter> {
  const { evrak, rules, options, stok_listesi } = document;
  const onlyOrdered =
    options.is_siparis &&
    options.siparisdisi_stok_kontrol_tip === SIPARISDISI_STOK_KONTROL_TIP.EKLEME;
  const cariTeminSartlari = await rangeOf(document);
  return {
    stok_kodlari: onlyOrdered ? stok_listesi.map(({ stok_kodu }) => stok_kodu) : [],
    miktari_olanlar_listelensin:
      rules.isUnloading === true || (offersStockInHand && isInHandOnly(document)),
    depo_kodu: evrak.depoid ?? '',
    dovizi_olmayanlar_da_gelsin: !document.isTraded,
    ...(cariTeminSartlari && { cariTeminSartlari }),
  };
}
