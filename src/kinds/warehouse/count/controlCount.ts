import { exact } from '../../../base/rounding';
import { type EntryStock, okunanBirim } from '../../../entry/line/lineEntry';
import { barkoddan_stok_getir, completeBarcode } from '../../../store/stock/stockSearch';
import type { ServerLine } from '../../../sync/online/documentLines';

/** Both quantities are in base units. */
export interface ControlLine extends ServerLine {
  sayilan_miktar: number;
}

/** What has become of a scan. */
type Counting = 'counted' | 'notFound' | 'unitUnknown';

/** Checks the goods in hand against a document of the back office. Nothing of it is stored. */
export class ControlCount {
  private readonly byUnit = new Map<string, ControlLine>();
  /** The line that was counted last. */
  latest: ControlLine | undefined;

  constructor(
    readonly seri: string,
    readonly sira: string,
    lines: readonly ServerLine[],
  ) {
    for (const given of lines) {
      const line = this.lineOf(given);
      line.miktar = exact(line.miktar + given.miktar);
    }
  }

  get lines(): ControlLine[] {
    return [...this.byUnit.values()];
  }

  get isRight(): boolean {
    return this.lines.every(({ miktar, sayilan_miktar }) => miktar === sayilan_miktar);
  }

  /** Counts in the unit of the stock's barcode; a stock from a list, in its first unit. */
  count(stok: EntryStock, adet = 1): Counting {
    const { birim, isOpen } = okunanBirim(stok);
    if (isOpen) return 'unitUnknown';
    const { adi, pntr, katsayi } = birim ?? { adi: '', pntr: 1, katsayi: 1 };
    const line = this.lineOf({
      stok_kodu: stok.stok_kodu ?? '',
      stok_adi: stok.stok_adi ?? '',
      birim_id: pntr,
      birim_adi: adi || 'ADET',
      katsayi,
    });
    line.sayilan_miktar = exact(line.sayilan_miktar + adet * katsayi);
    this.latest = line;
    return 'counted';
  }

  /** Counts the stock of a barcode, or else of the first that begins so. */
  async countBarcode(barkod: string): Promise<Counting> {
    if (barkod === '') return 'notFound';
    const find = (code: string) =>
      barkoddan_stok_getir({ barkod: code, dovizi_olmayanlar_da_gelsin: true });
    let found = await find(barkod);
    const longer = !found.stok && (await completeBarcode(barkod));
    if (longer) found = await find(longer);
    return found.stok ? this.count(found.stok, found.miktar) : 'notFound';
  }

  private lineOf(unit: Omit<ServerLine, 'miktar'>): ControlLine {
    const key = `${unit.birim_id} ${unit.stok_kodu}`;
    const line = this.byUnit.get(key) ?? { ...unit, miktar: 0, sayilan_miktar: 0 };
    this.byUnit.set(key, line);
    return line;
  }
}

/** The count that is under way. It outlives its pages, until another document is fetched. */
export let glb_evrak_kontrol: ControlCount | undefined;

export function setControlCount(control: ControlCount): void {
  glb_evrak_kontrol = control;
}
