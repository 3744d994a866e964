import { ceviriGetir } from '../../languages';
import { db } from '../../store/databases';
import type { MasterRow } from '../../store/schema/masterSchema';
import { getKirilimText, KIRILIM } from '../../store/stock/breakTexts';
import { table } from '../../store/tables';
import { PrintRefused } from '../refused';
import { hasSlots, type Label, labelText } from './design';
import { texts } from './texts';

export type Variant = 'colour' | 'size';
export const NOT_CHOSEN = -1;
export const UNITS = [1, 2, 3, 4] as const;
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

/** What is left out narrows nothing. */
export interface Choice {
  colour?: number | undefined;
  sizes?: readonly number[] | undefined;
  unit?: string | undefined;
}

export interface Labels {
  data: string[];
  /** Of the last one. */
  barkod: string;
}

/** One label for each barcode that fits the choice; just the label itself when nothing in it is open. */
export async function expandLabel(
  label: Label,
  item: Item,
  { colour, sizes, unit }: Choice,
): Promise<Labels> {
  const single = (barkod = item.barkod) => ({ data: [labelText(label)], barkod });
  if (!hasSlots(label) && !(colour || sizes || unit)) return single();
  const rows = await db.rows<{ bar_kodu: string; renk: number; beden: number; birim_adi: string }>(
    `SELECT b.bar_kodu, b.renk, b.beden, IFNULL(u.birim_adi, '') AS birim_adi
     FROM ${table('BARKOD_TANIMLARI')} b LEFT JOIN ${table('STOK_BIRIMLERI')} u ON u.id = b.birim
     WHERE b.stok_kodu = ? ORDER BY b.rowid`,
    [item.stok.stok_kodu],
  );
  const fitting = rows.filter(
    ({ renk, beden, birim_adi }) =>
      (colour ?? renk) === renk &&
      (sizes?.includes(beden) ?? true) &&
      (unit ?? birim_adi) === birim_adi,
  );
  const last = fitting.at(-1);
  // The queue's document for the back office names the chosen variant, with or without a design.
  if (!hasSlots(label)) return single(last?.bar_kodu);
  if (!last) throw new PrintRefused(ceviriGetir(texts.noBarcode));
  const name = (kind: Variant, number: number) => breaksOf(item.stok, kind).get(number) ?? '';
  const data = fitting.map(({ bar_kodu, renk, beden, birim_adi }) =>
    labelText(label, {
      barcode: bar_kodu,
      unit: birim_adi,
      colour: name('colour', renk),
      size: name('size', beden),
    }),
  );
  return { data, barkod: last.bar_kodu };
}
