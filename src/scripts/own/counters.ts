import { setlocalstorage } from '../../base/storage';
import { storeChanges } from '../../store/changes';
import { db } from '../../store/databases';
import {
  belgeno_seri_olustur,
  COLLISION_KEY,
  masterCounter,
  moveCounter,
  type Numara,
  numbered,
} from '../../store/documents/counters';

/** ABC2026000000123 */
export const ss_belge_no_olustur = (seri_no: string, sira_no: number | string): string =>
  numbered(belgeno_seri_olustur(seri_no), sira_no);

/** The sequence in a document number of a series; 0 without a number, NaN in one of another form. */
export const belge_no_sira_getir = (seri: string, belgeno: string): number =>
  belgeno ? Number.parseInt(belgeno.replace(belgeno_seri_olustur(seri), ''), 10) : 0;

/** Records a number as used in KODYONETIMI. */
export async function ss_kod_ekle(key: string, seri: string, sira: Numara['sira']): Promise<void> {
  await db.batch(masterCounter(key, { seri, sira }).statements ?? []);
}

/** Sets any other counter, also to a lower number. */
export async function ss_local_ekle(
  key: string,
  seri: string,
  sira: Numara['sira'],
): Promise<void> {
  if (key === COLLISION_KEY) await storeChanges(moveCounter(key, { seri, sira }));
  else setlocalstorage(key, JSON.stringify({ seri, sira }));
}
