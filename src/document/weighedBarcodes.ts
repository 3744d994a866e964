import { cachedData } from '../store/referenceCache';

/** Last layout type of each length that a stock code can have in a weighed barcode. */
const LAYOUTS = [3, 7, 11, 15, 20, 23, 27, 31, 35] as const;

const definitionOf = (barkod: string) =>
  cachedData.terazi_barkod.find(
    (row) => row.icerik_tipi === 2 && row.baslangic_degeri === barkod.slice(0, 2),
  );

/** Whether a scale has printed it: the weight is part of such a barcode. */
export const terazibarkodmu = (barkod: string): boolean =>
  barkod.length <= 13 && definitionOf(barkod) !== undefined;

/** The stock code inside a weighed barcode of this layout. */
export function terazibarkodstokkodugetir(barkod: string, tip: number): string {
  const length = tip < 0 ? -1 : LAYOUTS.findIndex((last) => tip <= last);
  return barkod.slice(2, length < 0 ? 12 : 3 + length);
}

/** A weighed barcode without its weight, so that every weighing of a stock has the same. */
export function withoutWeight(barkod: string): string {
  if (!terazibarkodmu(barkod)) return barkod;
  const tip = definitionOf(barkod)?.barkod_tip ?? -1;
  return barkod.slice(0, 2) + terazibarkodstokkodugetir(barkod, tip);
}
