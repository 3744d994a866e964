import type { MasterRow } from '../../store/schema/masterSchema';
import { getKirilimText, KIRILIM } from '../../store/stock/breakTexts';

export type Variant = 'colour' | 'size';
export const NOT_CHOSEN = -1;
const BREAKS = Array.from({ length: 40 }, (_, n) => n + 1);

interface Item {
  stok: MasterRow<'STOKLAR'>;
  barkod: string;
  breaks: Record<Variant, number>;
}

const WORDS = { colour: 'renk', size: 'beden' } as const;

const codeOf = (stok: Item['stok'], kind: Variant) => stok[`stok_${WORDS[kind]}_kodu`];

/** The stock comes in colours, or sizes, and none is chosen yet. */
export const isOpen = ({ stok, breaks }: Item, kind: Variant): boolean =>
  Boolean(codeOf(stok, kind)) && breaks[kind] === NOT_CHOSEN;

/** The names of a stock's colours or sizes, by their break number. */
export function breaksOf(stok: Item['stok'], kind: Variant): Map<number, string> {
  const nameOf = (n: number) => getKirilimText(KIRILIM[WORDS[kind]], n, codeOf(stok, kind)) ?? '';
  const names = BREAKS.map((n) => [n, nameOf(n)] as const);
  return new Map(names.filter(([, name]) => name !== ''));
}
