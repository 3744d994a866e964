import type { Numeral } from '../../base/numbers';
import { exact } from '../../base/rounding';
import { acikMiktar, isLike } from '../../document/lines';
import type { StokItem } from '../../document/types';
import { getKirilimText, KIRILIM } from '../../store/stock/breakTexts';
import type { StockBarcode } from '../../store/stock/stockFigures';
import { birimlerGetir } from '../../store/stock/units';
import type { EntryStock } from './lineEntry';

export interface RenkBeden {
  renk_id: Numeral;
  renk_label: string;
  beden_id: Numeral;
  beden_label: string;
}

/** One barcode of a unit. */
export interface BarkodGirdisi extends RenkBeden {
  barkod: string;
}

/** The order lines of a unit that have the same price. */
export interface SiparisGirdisi {
  satir: StokItem;
  fiyat: number;
  bekleyen_miktar: number;
  barkod: string;
}

/** Unit name to what can be chosen in it; the first entry is the unit's default. */
export type StokListeBilgileri<Girdi> = ReadonlyMap<string, readonly Girdi[]>;

/** What the charts of a stock call a colour and a size. */
export function renk_beden_bilgileri_getir(
  renk_kodu: string | null,
  beden_kodu: string | null,
  renk_id: Numeral,
  beden_id: Numeral,
): Pick<RenkBeden, 'renk_label' | 'beden_label'> {
  return {
    renk_label: getKirilimText(KIRILIM.renk, renk_id, renk_kodu) ?? '',
    beden_label: getKirilimText(KIRILIM.beden, beden_id, beden_kodu) ?? '',
  };
}

export function renkBedenGetir(
  { renk_kodu, beden_kodu }: EntryStock,
  { renk_id, beden_id }: { renk_id?: Numeral | null; beden_id?: Numeral | null },
): RenkBeden {
  const ids = { renk_id: renk_id ?? 0, beden_id: beden_id ?? 0 };
  return {
    ...ids,
    ...renk_beden_bilgileri_getir(renk_kodu, beden_kodu, ids.renk_id, ids.beden_id),
  };
}

/** Size and colour as a field shows them. */
export const getRenkBedenVal = ({
  beden_label,
  renk_label,
}: Pick<Partial<StokItem>, 'beden_label' | 'renk_label'>): string =>
  [beden_label, renk_label].filter(Boolean).join(' / ');

/** The barcodes of each unit, the one that was scanned first. In another unit it stays the same colour and size. */
export function barkodlariGrupla(
  stok: EntryStock,
  barkodlar: readonly StockBarcode[],
  okutulan: string,
): StokListeBilgileri<BarkodGirdisi> {
  const bos: BarkodGirdisi = { barkod: '', ...renkBedenGetir(stok, stok) };
  const ayniMi = (girdi: BarkodGirdisi) =>
    !stok.bar_kodu || getRenkBedenVal(girdi) === getRenkBedenVal(bos);
  return new Map(
    birimlerGetir(stok).map(({ adi }) => {
      const girdiler = barkodlar
        .filter(({ birim_adi }) => birim_adi === adi)
        .map((row) => ({ barkod: row.bar_kodu ?? '', ...renkBedenGetir(stok, row) }))
        .filter(ayniMi)
        .sort((a, b) => Number(b.barkod === okutulan) - Number(a.barkod === okutulan));
      return [adi, girdiler.length > 0 ? girdiler : [bos]];
    }),
  );
}

/** Order lines by unit, price, colour and size, in the order of the document. */
export function siparisleriGrupla(
  satirlar: readonly StokItem[],
): StokListeBilgileri<SiparisGirdisi> {
  const units = new Map<string, SiparisGirdisi[]>();
  for (const satir of satirlar) {
    const girdiler = units.get(satir.birimadi) ?? [];
    units.set(satir.birimadi, girdiler);
    // A server may send a price as text.
    const fiyat = Number(satir.fiyat);
    const ayni = girdiler.find((girdi) => isLike(girdi.satir, satir));
    if (ayni) {
      ayni.bekleyen_miktar = exact(ayni.bekleyen_miktar + acikMiktar(satir));
      ayni.barkod ||= satir.barkod;
    } else {
      girdiler.push({ satir, fiyat, barkod: satir.barkod, bekleyen_miktar: acikMiktar(satir) });
    }
  }
  return units;
}
