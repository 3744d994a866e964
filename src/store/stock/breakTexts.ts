import type { Numeral } from '../../base/numbers';
import { cachedData } from '../referenceCache';

export const KIRILIM = { renk: 0, beden: 1 } as const;

/** What the colour or size definition with this code calls the break with this number. */
export function getKirilimText(
  kind: number,
  number: Numeral,
  code: string | null,
): string | undefined {
  const [word, rows]: [string, readonly Record<string, unknown>[]] =
    kind === KIRILIM.renk
      ? ['renk', cachedData.STOK_RENK_TANIMLARI]
      : ['beden', cachedData.STOK_BEDEN_TANIMLARI];
  const definition = code ? rows.find((row) => row[`${word}_kodu`] === code) : undefined;
  return definition?.[`${word}_kirilim_${number}`]?.toString();
}
