import { terazibarkodmiktaryerlestir, terazibarkodstokkodugetir } from '../domain/weighedBarcode';
import { cachedData } from '../store/referenceCache';

const layoutOf = (barkod: string) =>
  cachedData.terazi_barkod.find((row) => row.baslangic_degeri === barkod.slice(0, 2));

/** Whether a scale has printed it: the weight is part of such a barcode. */
export const terazibarkodmu = (barkod: string): boolean =>
  barkod.length <= 13 && layoutOf(barkod)?.icerik_tipi === 2;

/** A weighed barcode without its weight, so that every weighing of a stock has the same. */
export function withoutWeight(barkod: string): string {
  if (!terazibarkodmu(barkod)) return barkod;
  const tip = Number(layoutOf(barkod)?.barkod_tip);
  return barkod.slice(0, 2) + terazibarkodstokkodugetir(barkod, tip);
}

/** A weighed barcode with this weight in it; empty for any other, and where its layout has no room. */
export const withWeight = (barkod: string, miktar: number): string =>
  terazibarkodmu(barkod)
    ? terazibarkodmiktaryerlestir(
        withoutWeight(barkod),
        Number(layoutOf(barkod)?.barkod_tip),
        miktar,
      )
    : '';
