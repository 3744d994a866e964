/*
 * Answers two questions from the tables without changing them: how much of a variant a warehouse
 * has, and what an article costs and sells for. Both look up the article first and reply 99 if it
 * is unknown.
 */
import { round } from '../data/numbers';
import { idFor, rowNumber } from '../guids';
import { type Call, type Office, type Subject, textMethod } from '../subject';
import { number, text } from '../values';

/** What terminals ask about a stock while they work: a variant's quantity, and its prices and costs. */
export function stockQueries({ wholesaler, books }: Office) {
  /** The books count by article, so its colours and sizes get equal shares. */
  function variantQuantity({ body }: Call) {
    const stok_kodu = books.find('BARKOD_TANIMLARI', text(body.barkod))?.stok_kodu;
    if (!stok_kodu || !books.find('DEPOLAR', text(body.depo_kodu))) return { status: 99 };
    // Each barcode row of the article counts as one variant: 10 pieces over 3 rows give 3 each,
    // and the remainder is dropped.
    const variants = wholesaler.rows('BARKOD_TANIMLARI').filter((it) => it.stok_kodu === stok_kodu);
    // `||` catches NaN as well as undefined, which `??` would let through.
    const all = number(books.find('stok_miktar', stok_kodu, text(body.depo_kodu))?.miktar) || 0;
    return { status: 1, depodaki_miktar: Math.floor(all / variants.length) };
  }

  function analysis({ user, body }: Call) {
    const stok = wholesaler.rows('STOKLAR').find(({ id }) => id === rowNumber(body.stok_id));
    if (!stok) return { status: 99 };
    const ofStock = ({ stok_kodu }: { stok_kodu?: unknown }) => stok_kodu === stok.stok_kodu;
    const prices = wholesaler.rows('STOK_SATIS_FIYAT_LISTELERI').filter(ofStock);
    // The last cost comes first, followed by one entry per price definition, whose `id` is matched
    // with the `sira_no` of the article's prices.
    const kinds = [
      { adi: 'Son Maliyet', row: wholesaler.rows('STOK_SON_MALIYET_FIYATLARI').find(ofStock) },
      ...wholesaler
        .rows('FIYAT_TANIMLARI')
        .map(({ id, adi }) => ({ adi, row: prices.find(({ sira_no }) => sira_no === id) })),
    ];
    // `f9_idx` is the place in `kinds` before empty entries drop out. The last cost is 0, and a
    // missing price leaves a gap in the numbers instead of moving later ones up.
    const data = kinds.flatMap(({ adi, row }, f9_idx) => {
      const doviz_id = idFor(user, 'DOVIZ', books.find('DOVIZ', number(row?.doviz_kur_no))?.id);
      return row ? { f9_idx, adi, fiyat: round(number(row.fiyat)), doviz_id } : [];
    });
    return { status: 1, data };
  }

  return {
    methods: {
      online_depodaki_miktar_getir: { ...textMethod(variantQuantity), withoutUser: true },
      pelmor_getir_f9_maliyet_raporu: textMethod(analysis),
    },
  } satisfies Subject;
}
