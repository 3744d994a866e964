import { exact } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import { isPriceKnown, unitPrice } from '../../document/totals';
import type { StokItem } from '../../document/types';
import { userNumber } from '../../domain/user';
import { birimGetir, type EntryStock } from '../../entry/line/lineEntry';
import { fiyatsiz, stokFiyatDuzenle } from '../../entry/line/linePrice';
import { renkBedenGetir } from '../../entry/line/variants';
import { type ListPriceRow, stok_liste_fiyatlari } from '../../store/stock/documentLookups';
import { stokBarkodlariGetir, stokDepodakiMiktarGetir } from '../../store/stock/stockFigures';

/* The older list counts in base units and rounds nothing; the document keeps each line in its own unit. */

export const baseQuantity = ({ miktar, birim_katsayi }: StokItem): number =>
  exact(miktar * birim_katsayi);

export function setBaseQuantity(document: BaseDocument, line: StokItem, quantity: number): void {
  if (!document.has(line)) return;
  line.miktar = exact(quantity) / line.birim_katsayi;
  document.satirToplamHesapla(line);
  document.dipToplamHesapla([line]);
}

/** The list shows a price as its row has it; the line's own is without VAT, and for its unit. */
export const listedPrices = new WeakMap<StokItem, ListPriceRow>();

export interface Counted {
  miktar: number;
  birim: string;
  barkod: string;
}

/** Adds what was counted as the newest line, together with an earlier one of its unit and barcode. */
export async function stokeklepopup_deposayim_ok(
  document: BaseDocument,
  stok: EntryStock,
  { miktar, birim, barkod }: Counted,
): Promise<void> {
  const stok_kodu = stok.stok_kodu ?? '';
  const [[listed], depo, barkodlar] = await Promise.all([
    stok_liste_fiyatlari(stok_kodu, document.evrak.depoid ?? ''),
    stokDepodakiMiktarGetir(stok_kodu, document.evrak.depoid ?? ''),
    stokBarkodlariGetir(stok_kodu),
  ]);
  const isKnown = listed && isPriceKnown(document.context, listed);
  const fiyat = isKnown ? stokFiyatDuzenle(document, stok, listed) : fiyatsiz(stok);
  const { pntr, katsayi } = birimGetir(stok, birim);
  const line = document._dbToStok({
    stok_kodu,
    stok_adi: stok.stok_adi ?? '',
    tmp_birim: birim,
    tmp_birim_pntr: pntr,
    tmp_katsayi: katsayi,
    tmp_girilen_fiyat: unitPrice(fiyat.fiyat, katsayi),
    tmp_barkod: barkod,
    fiyat_liste_no: fiyat.sira_no,
    vergi_pntr: stok.toptan_kdv ?? 0,
    doviz_sembol: fiyat.sembol,
    doviz_cinsi: fiyat.doviz_cinsi,
    doviz_kuru: fiyat.doviz_kuru,
    depodaki_miktar: depo.miktar,
    renk_kodu: stok.renk_kodu,
    beden_kodu: stok.beden_kodu,
    ...renkBedenGetir(stok, barkodlar.find(({ bar_kodu }) => bar_kodu === barkod) ?? {}),
  });
  const earlier =
    userNumber('aynikodlu_deposayim') === 0
      ? document.stok_listesi.find(
          (it) => it.stok_kodu === stok_kodu && it.birim_id === pntr && it.barkod === barkod,
        )
      : undefined;
  const total = miktar * katsayi + (earlier ? baseQuantity(earlier) : 0);
  if (earlier) document.satirSil(earlier);
  // Its quantity may just be asked for.
  const counted = earlier ? Object.assign(earlier, line) : line;
  if (listed) listedPrices.set(counted, listed);
  document.stok_listesi.push(counted);
  setBaseQuantity(document, counted, total);
}
