import type { Numeral } from '../../base/numbers';
import { roundTo } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import { takesDiscounts } from '../../document/lines';
import type { PriceRow } from '../../document/prices';
import { cariIskontolari, fiyatOlustur, isPriceKnown, netFiyat } from '../../document/totals';
import { ISKONTO_NUMBERS } from '../../document/types';
import { userNumber } from '../../domain/user';
import { cachedData } from '../../store/referenceCache';
import { stokBarkodlariGetir } from '../../store/stock/stockFigures';
import type { EntryStock } from './lineEntry';

/** The price of one base unit on a document, with its discounts and currency. */
export interface StokFiyat extends Record<`isk${(typeof ISKONTO_NUMBERS)[number]}`, number> {
  fiyat: number;
  /** Its price list; 0 for every other source. */
  sira_no: number;
  sembol: string;
  doviz_cinsi: Numeral;
  doviz_kuru: number;
  /** The company has a price for it that can't be read. */
  isUnread?: boolean;
}

/** As a card or a price row names it. */
type StoredCurrency = Pick<EntryStock, 'sembol' | 'doviz_cinsi' | 'doviz_kuru'>;

const currencyOf = ({ sembol, doviz_cinsi, doviz_kuru }: StoredCurrency) => ({
  sembol: sembol ?? '',
  doviz_cinsi,
  doviz_kuru,
});

function mainCurrency(): StoredCurrency | null {
  const main = cachedData.ANA_DOVIZ;
  return (
    main && {
      sembol: main.sembol,
      doviz_cinsi: Number(main.kur_no),
      doviz_kuru: Number(main.carpan),
    }
  );
}

const ratesOf = (rate: (n: (typeof ISKONTO_NUMBERS)[number]) => unknown) =>
  Object.fromEntries(ISKONTO_NUMBERS.map((n) => [`isk${n}`, Number(rate(n)) || 0])) as Record<
    `isk${(typeof ISKONTO_NUMBERS)[number]}`,
    number
  >;

/** What a stock without a price has instead: 0, in its own currency, or in the main one if that is unknown. */
export function fiyatsiz(stok: StoredCurrency): StokFiyat {
  const currency = stok.doviz_kuru > 0 ? stok : (mainCurrency() ?? stok);
  return { ...ratesOf(() => 0), ...currencyOf(currency), fiyat: 0, sira_no: 0 };
}

/** What a stock costs on a document; 0 when no source has a price. */
export async function stokFiyatGetir(
  document: BaseDocument,
  stok: EntryStock,
  birim: string,
  okutulan_barkod: string,
): Promise<StokFiyat> {
  if (document.rules.barcodePrice) {
    const barkod =
      okutulan_barkod ||
      stok.bar_kodu ||
      (await stokBarkodlariGetir(stok.stok_kodu ?? '')).find(({ birim_adi }) => birim_adi === birim)
        ?.bar_kodu;
    return { ...fiyatsiz(stok), fiyat: await document.rules.barcodePrice(barkod ?? '') };
  }
  const row = await document.fiyatGetir(stok.stok_kodu ?? '');
  if (!row) return fiyatsiz(stok);
  return isPriceKnown(document.context, row)
    ? stokFiyatDuzenle(document, stok, row)
    : { ...fiyatsiz(stok), isUnread: true };
}

/** A price as its source has it, in the terms of the document and its customer. */
export function stokFiyatDuzenle(
  { evrak, context }: BaseDocument,
  stok: Pick<EntryStock, 'toptan_kdv' | 'perakende_kdv'> & Parameters<typeof takesDiscounts>[0],
  row: PriceRow,
): StokFiyat {
  const own = cariIskontolari(context);
  // The customer's discounts take the place of those that came with the price, all seven of them.
  const agreed = own.some((rate) => rate > 0);
  const rates = ratesOf((n) => {
    if (!takesDiscounts(stok)) return 0;
    return agreed && n <= own.length ? own[n - 1] : row[`isk${n}`];
  });

  const { ticaret_turu } = evrak;
  const listed = fiyatOlustur(
    row.kdv_dahil,
    ticaret_turu,
    Number(row.fiyat) || 0,
    stok.toptan_kdv,
    stok.perakende_kdv,
  );
  // A user who may not see discounts sees the net price.
  const seesDiscounts = userNumber('yetki_iskonto_gozuksun') === 1;
  const fiyat = seesDiscounts ? listed : netFiyat(listed, Object.values(rates));
  // A script's own price may name no currency. One that has no rate here is never taken for lira.
  const currency = row.doviz_cinsi === undefined ? (mainCurrency() ?? row) : row;
  return {
    ...(seesDiscounts ? rates : ratesOf(() => 0)),
    ...currencyOf(currency),
    fiyat: roundTo(fiyat, userNumber('ondalik_basamak_fiyat')),
    sira_no: row.sira_no ?? 0,
  };
}
