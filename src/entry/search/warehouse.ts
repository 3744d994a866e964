import type { Numeral } from '../../base/numbers';
import type { Evrak } from '../../document/types';
import { MODUL_TIP } from '../../domain/storedKinds';

const FROM_SOURCE: readonly number[] = [MODUL_TIP.DEPO_SEVK, MODUL_TIP.SUBE_SIPARIS];

type Warehouses = Pick<Evrak, 'modul_tip' | 'depoid' | 'depoid_kaynak'>;

/** The warehouse whose quantities a document's stock list goes by. A header may carry both fields. */
export const searchedWarehouse = ({ modul_tip, depoid, depoid_kaynak }: Warehouses): Numeral =>
  (FROM_SOURCE.includes(Number(modul_tip)) ? depoid_kaynak : depoid) ?? '';
