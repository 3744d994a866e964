import { formatYYYYMMDD } from '../../base/dates';
import type { BaseDocument } from '../../document/document';
import { soldAs } from '../../document/sale';
import { fiyatOlustur, unitPrice } from '../../document/totals';
import { type PreparedStock, TICARET_TURU } from '../../document/types';
import { offeredTo } from '../../entry/search/offered';
import { getSearchPrefs } from '../../entry/search/searchPrefs';
import { type PricedStock, stok_fiyat_getir } from '../../store/prices/stockPrice';
import { type Birim, birimlerGetir } from '../../store/stock/units';
import { PAGE_SIZE } from '../../ui/pagedList';

/** A stock in the catalogue. Its quantities are not kept here: they are read from the document. */
export interface Card {
  stok_kodu: string;
  /** The stock in each of its named units, ready to become a line. Without any it is not shown. */
  birimler: readonly PreparedStock[];
  /** It is sold by colour or size. */
  is_rb_sec: boolean;
}

export interface CardSearch {
  text: string;
  ana_grup_kodu: string;
  alt_grup_kodu: string;
}

export const SEARCHED = ['stok_kodu_ara', 'stok_adi_ara', 'stok_barkod_ara'] as const;

export function cardOf(row: PricedStock, { evrak: { ticaret_turu } }: BaseDocument): Card {
  const { kdv_dahil, toptan_kdv, perakende_kdv } = row;
  const stok_kodu = row.stok_kodu ?? '';
  const listed = fiyatOlustur(
    kdv_dahil,
    ticaret_turu,
    Number(row.fiyat),
    toptan_kdv,
    perakende_kdv,
  );
  const inUnit = ({ adi, pntr, katsayi }: Birim): PreparedStock => {
    return {
      stok_kodu,
      stok_adi: row.stok_adi ?? '',
      tmp_birim: adi,
      tmp_birim_pntr: pntr,
      tmp_katsayi: katsayi,
      tmp_girilen_fiyat: row.fiyat === null ? '' : unitPrice(listed, katsayi),
      tmp_barkod: row.bar_kodu,
      fiyat_liste_no: row.sira_no,
      vergi_pntr:
        (Number(ticaret_turu) === TICARET_TURU.PERAKENDE ? perakende_kdv : toptan_kdv) ?? '',
      tevkifat: row.tevkifat,
      doviz_sembol: row.doviz_sembol ?? '',
      doviz_cinsi: row.doviz_cinsi,
      doviz_kuru: row.doviz_kuru,
      iskonto_yapilamaz: row.iskonto_yapilamaz,
      stok_cins_id: row.stok_cins_id ?? 0,
      satir_tip: soldAs(row),
      depodaki_miktar: row.depodaki_miktar,
      rezerve_miktar: row.rezerve_miktar,
      renk_kodu: row.stok_renk_kodu,
      beden_kodu: row.stok_beden_kodu,
      resim_yolu: row.resim_yolu,
    };
  };
  return {
    stok_kodu,
    birimler: birimlerGetir(row).map(inUnit),
    is_rb_sec: row.stok_renk_kodu !== '' || row.stok_beden_kodu !== '',
  };
}

/** Loads the pages of one search, which are asked for in their order. */
export function cardPages(
  document: BaseDocument,
  { text, ...groups }: CardSearch,
): (page_index: number) => Promise<Card[]> {
  const { target, criteria } = getSearchPrefs();
  const searched = text.trim();
  const offered = offeredTo(document, true);
  const { evrak, rules, context } = document;
  let last: string | undefined;

  return async (page_index) => {
    const rows = await stok_fiyat_getir({
      ...(await offered),
      ...groups,
      [SEARCHED[Number(target)] ?? 'stok_adi_ara']: searched,
      arama_sekli: criteria,
      depo_kodu: evrak.depoid ?? '',
      cari_kodu: rules.prices.withoutCari ? '' : (evrak.cari_kodu ?? ''),
      fiyat_liste_no: context.cari?.fiyat_liste_no ?? '',
      fiyati_olanlar_listelensin: true,
      datenow: `${formatYYYYMMDD(new Date())} 00:00:00Z`,
      page_length: PAGE_SIZE,
      // Without a text the codes alone decide the order, and no earlier page need be counted through.
      ...(searched || page_index === 0 ? { page_index } : { page_index: 0, after: last }),
    });
    const cards = rows.map((row) => cardOf(row, document));
    last = cards.at(-1)?.stok_kodu;
    return cards;
  };
}
