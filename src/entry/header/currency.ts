import type { Numeral } from '../../base/numbers';
import { cachedData } from '../../store/referenceCache';

export const dovizGetir = (doviz_id: Numeral | null) =>
  cachedData.DOVIZ.find(({ id }) => String(id) === String(doviz_id));

/** A customer without a currency is sold to in the company's main one. */
export const ownCurrency = ({ doviz_id }: { doviz_id: Numeral }) =>
  dovizGetir(doviz_id) ?? (Number(doviz_id) <= 0 ? cachedData.ANA_DOVIZ : undefined);

export const dovizTLGetir = () =>
  cachedData.DOVIZ.find(({ sembol }) => sembol === 'TL') ?? { id: 1, sembol: 'TL', carpan: 1 };
