import type { Numeral } from '../../base/numbers';
import { exact } from '../../base/rounding';

/** The quantities of a stock's lines, whatever their units. */
export const listedeki_stok_miktari = (
  stok_kodu: string,
  liste: readonly { stok_kodu: string; miktar: Numeral }[],
): number =>
  exact(
    liste.reduce((sum, line) => sum + (line.stok_kodu === stok_kodu ? Number(line.miktar) : 0), 0),
  );

/** Whether a stock is among the lines. Deposits that came along with another stock don't count. */
export function stok_ekli_mi(
  stok_listesi: readonly { stok_kodu: string; depozito?: unknown }[] | null | undefined,
  stok_kodu: string,
): boolean {
  return stok_listesi?.some((line) => line.stok_kodu === stok_kodu && !line.depozito) ?? false;
}
