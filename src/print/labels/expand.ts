import { ceviriGetir } from '../../languages';
import { db } from '../../store/databases';
import { birimlerGetir, cardUnitName } from '../../store/stock/units';
import { table } from '../../store/tables';
import { PrintRefused } from '../refused';
import { hasSlots, labelText } from './design';
import type { GroupDesigns } from './groups';
import { inUnit, type LabelValues } from './lookup';
import { setEtiketYaziciItemSsablon } from './placeholders';
import { texts } from './texts';
import { breaksOf, type Variant } from './variants';

/** What is left out narrows nothing. */
export interface Choice {
  colour?: number | undefined;
  sizes?: number[] | undefined;
  unit?: string | undefined;
}

export interface Labels {
  data: string[];
  /** Of the last one. */
  barkod: string;
  choice: Choice;
}

interface Barcode {
  bar_kodu: string;
  barkod_tipi: number | null;
  renk: number;
  beden: number;
  birim_adi: string;
}

/** The barcodes that fit the choice, but for those of units that the card can't price. */
async function fittingBarcodes(
  { stok }: LabelValues,
  { colour, sizes, unit }: Choice,
): Promise<Barcode[]> {
  const rows = await db.rows<Barcode>(
    `SELECT b.bar_kodu, b.barkod_tipi, b.renk, b.beden, IFNULL(u.birim_adi, '') AS birim_adi
     FROM ${table('BARKOD_TANIMLARI')} b LEFT JOIN ${table('STOK_BIRIMLERI')} u ON u.id = b.birim
     WHERE b.stok_kodu = ? ORDER BY b.rowid`,
    [stok.stok_kodu],
  );
  const units = new Set(['', ...birimlerGetir(stok).map(({ adi }) => adi)]);
  const fitting = rows
    .map((row) => ({ ...row, birim_adi: cardUnitName(stok, row.birim_adi) }))
    .filter(
      ({ renk, beden, birim_adi }) =>
        (colour ?? renk) === renk && (sizes?.includes(beden) ?? true) && units.has(birim_adi),
    );
  if (unit === undefined) return fitting;
  const ofUnit = fitting.filter(({ birim_adi }) => birim_adi === unit);
  // One that names no unit stands for the chosen one.
  return ofUnit.length > 0 ? ofUnit : fitting.filter(({ birim_adi }) => birim_adi === '');
}

/**
 * One label for each barcode that fits the choice, with the price of its unit; just the label itself when
 * nothing in it is open.
 */
export async function expandLabel(
  values: LabelValues,
  designs: GroupDesigns,
  choice: Choice,
): Promise<Labels> {
  const label = setEtiketYaziciItemSsablon(values, designs);
  const isChosen = Boolean(choice.colour || choice.sizes || choice.unit);
  if (!hasSlots(label) && !isChosen)
    return { data: [labelText(label)], barkod: values.barkod, choice };

  const fitting = await fittingBarcodes(values, choice);
  const last = fitting.at(-1);
  if (!last) throw new PrintRefused(ceviriGetir(texts.noBarcode));
  const name = (kind: Variant, number: number) => breaksOf(values.stok, kind).get(number) ?? '';
  const data: string[] = [];
  // Without a place for what was chosen they would all be alike. The back office's document names the last.
  for (const { bar_kodu, barkod_tipi, renk, beden, birim_adi } of hasSlots(label)
    ? fitting
    : [last]) {
    const unit = choice.unit ?? birim_adi;
    const item = { ...(await inUnit(values, unit)), barkod: bar_kodu, barkod_tipi };
    data.push(
      labelText(setEtiketYaziciItemSsablon(item, designs), {
        barcode: bar_kodu,
        unit,
        colour: name('colour', renk),
        size: name('size', beden),
      }),
    );
  }
  return { data, barkod: last.bar_kodu, choice };
}
