import type { Numeral } from '../../base/numbers';
import { cachedData } from '../../store/referenceCache';

export const dovizGetir = (doviz_id: Numeral | null) =>
  cachedData.DOVIZ.find(({ id }) => String(id) === String(doviz_id));

export const dovizTLGetir = () =>
  cachedData.DOVIZ.find(({ sembol }) => sembol === 'TL') ?? { id: 1, sembol: 'TL', carpan: 1 };
