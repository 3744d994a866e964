/*
 * Takes stock cards and barcodes from terminals and lets the demo page add, price and delete
 * items. Adding and changing share one writer, which cleans the record, stores the card and then
 * its sale price. Only adding also writes opening stock and cost, and remembers the maker of the
 * card. The reply to each step is just true or false, without a reason.
 */
import * as v from 'valibot';
import { action } from '../../standIn';
import { ANA_DEPO } from '../data/company';
import { ean13 } from '../data/numbers';
import type { Row } from '../data/rows';
import { rowNumber } from '../guids';
import { type Call, type Office, recordStep, type Subject } from '../subject';
import { type Json, number, text } from '../values';

/** Stock cards, their barcodes and prices. */
export function items({ wholesaler, books }: Office) {
  /** Who made a card on a terminal: he may send it again when the reply was lost, which changes nothing. */
  const makers = new Map<object, string>();

  function addItem(record: Json, { user }: Call): boolean {
    const stok_kodu = text(record.stok_kodu);
    const known = books.find('STOKLAR', stok_kodu);
    // A known code ends here in any case: true for the user who made the card, false for everybody
    // else, with nothing written.
    if (known) return makers.get(known) === user.kullanici_adi;
    const card = putItem(record);
    if (!card) return false;
    makers.set(card, user.kullanici_adi);
    const depo_kodu = text(record.plasiyer_depo_kodu);
    const [miktar, fiyat] = [number(record.sube_miktar), number(record.sube_maliyet_fiyat)];
    // Amounts of 0 or less write no row, so an item can arrive without opening stock or without a
    // cost.
    if (miktar > 0) books.put('stok_miktar', { stokkodu: stok_kodu, depo_kodu, miktar });
    if (fiyat > 0) {
      const bought = { stok_kodu, depo_kodu, kaynak_depo_kodu: depo_kodu };
      books.put('STOK_SON_MALIYET_FIYATLARI', { ...bought, fiyat, doviz_kur_no: 1 });
    }
    return true;
  }

  // The lookup has to come first, as putItem would otherwise create a card for an unknown code.
  const changeItem = (record: Json): boolean =>
    books.find('STOKLAR', text(record.stok_kodu)) !== undefined && putItem(record) !== undefined;

  /** Unit factors come positive and are kept negative. What isn't sent stays. */
  function putItem(record: Json): Row<'STOKLAR'> | undefined {
    const stok_kodu = text(record.stok_kodu);
    if (!stok_kodu || !text(record.stok_adi)) return undefined;
    // Covers units 2 to 4, as unit 1 is fixed at a factor of 1. A sent 12 is stored as -12; a
    // factor that isn't in the record is left out of the write.
    const units = [2, 3, 4]
      .map((n) => `birim${n}_katsayi`)
      .filter((column) => column in record)
      .map((column) => [column, -(number(record[column]) || 0)]);
    // Only columns with these beginnings are copied. Unit factors don't match, so their positive
    // form can't slip in beside the negative one.
    const columns = Object.entries(record).filter(([column]) =>
      /^(stok_|birim\d_adi|perakende_kdv|toptan_kdv|doviz_kur_no)/.test(column),
    );
    // Later entries win: the trimmed code, the flags and the factor of unit 1 override whatever
    // the record holds under those names.
    const card = books.put('STOKLAR', {
      ...Object.fromEntries(columns),
      ...Object.fromEntries(units),
      stok_kodu,
      birim1_katsayi: 1,
      iskd: number(record.iskd) || 0,
      iskonto_yapilamaz: String(number(record.iskonto_yapilamaz) === 1),
      sto_pasif_fl: 'false',
    });
    const doviz_kur_no = number(record.doviz_kur_no) || 1;
    const listed = books.find('STOK_SATIS_FIYAT_LISTELERI', stok_kodu, 1, ANA_DEPO, doviz_kur_no);
    // The price is written only if it differs from the listed one, so a change of name alone
    // doesn't touch the price row. It goes to list 1 of the main warehouse, in the card's currency
    // or else in currency 1.
    if (number(record.fiyat) >= 0 && number(record.fiyat) !== listed?.fiyat) {
      books.put('STOK_SATIS_FIYAT_LISTELERI', {
        stok_kodu,
        sira_no: 1,
        depo_kodu: ANA_DEPO,
        doviz_kur_no,
        fiyat: number(record.fiyat),
        kdv_dahil: 'true',
      });
    }
    return card;
  }

  function putBarcode(record: Json): boolean {
    const bar_kodu = text(record.bar_barkod);
    const stok_kodu = text(record.bar_stok_kodu);
    // A new barcode belongs to the item that is sent; a known one keeps its owner. Sending it
    // again for the same item is therefore fine, while moving it to another item is refused.
    const owner = books.find('BARKOD_TANIMLARI', bar_kodu)?.stok_kodu ?? stok_kodu;
    if (!bar_kodu || owner !== stok_kodu || !books.find('STOKLAR', stok_kodu)) return false;
    // The unit may come as a row id and is turned back into its number; without a usable one it is
    // unit 1.
    const birim = rowNumber(record.bar_birim_pntr) || 1;
    const barkod_tipi = number(record.bar_tipi) || 0;
    books.put('BARKOD_TANIMLARI', { bar_kodu, stok_kodu, barkod_tipi, birim, beden: 0, renk: 0 });
    return true;
  }

  // Also run by the action that adds an item, which gives only code and price and so relies on the
  // defaults: list 1 and the main warehouse.
  const price = action(
    v.object({
      stok_kodu: v.string(),
      fiyat: v.number(),
      sira_no: v.optional(v.number(), 1),
      depo_kodu: v.optional(v.string(), ANA_DEPO),
    }),
    (row) => void books.put('STOK_SATIS_FIYAT_LISTELERI', { ...row, doviz_kur_no: 1 }),
  );

  return {
    steps: {
      5: recordStep(addItem),
      6: recordStep(changeItem),
      7: recordStep(putBarcode),
    },
    changes: {
      price,
      item: action(
        v.object({
          stok_kodu: v.string(),
          stok_adi: v.string(),
          fiyat: v.optional(v.number(), 10),
          bar_kodu: v.optional(v.string(), () => ean13(21_000_000 + (Date.now() % 1_000_000))),
        }),
        ({ stok_kodu, stok_adi, fiyat, bar_kodu }) => {
          // The first stock card lends its columns, such as units and tax, to the new one; only
          // code and name are replaced.
          const [pattern] = wholesaler.rows('STOKLAR');
          books.put('STOKLAR', { ...pattern, stok_kodu, stok_adi });
          books.put('BARKOD_TANIMLARI', { bar_kodu, stok_kodu, barkod_tipi: 0, birim: 1 });
          return price.run({ stok_kodu, fiyat });
        },
      ),
      'delete-item': action(v.object({ stok_kodu: v.string() }), ({ stok_kodu }) => {
        const row = books.find('STOKLAR', stok_kodu);
        if (row) books.remove('STOKLAR', row);
      }),
    },
  } satisfies Subject;
}
