import { at, type Chance, ean13, round } from './numbers';
import {
  GRUPLAR,
  MARKA_BASI,
  MARKA_SERISI,
  MARKA_SONU,
  type Product,
  type ProductGroup,
} from './words';

/** One article as the wholesaler thinks of it; the tables are different views of it. */
export interface Item {
  no: number;
  kod: string;
  ad: string;
  marka: string;
  grup: ProductGroup;
  urun: Product;
  birim: string;
  /** Wholesale price of the smallest unit, without VAT. */
  fiyat: number;
}

const VARIANTS = GRUPLAR.flatMap((grup) =>
  grup.urunler.flatMap((urun) =>
    Object.entries(urun.paketler).map(([paket, fiyat]) => ({ grup, urun, paket, fiyat })),
  ),
);
const BRANDS = MARKA_BASI.length * MARKA_SONU.length;

/** Goes once through all products before any comes again under another brand. */
export function createItem(no: number, chance: Chance): Item {
  const variant = no % VARIANTS.length;
  const { grup, urun, paket, fiyat } = at(VARIANTS, variant);
  const round_ = Math.floor(no / VARIANTS.length);
  const brand = (round_ + variant * 37) % BRANDS;
  const marka =
    at(MARKA_BASI, brand) + at(MARKA_SONU, brand / MARKA_BASI.length + (brand % MARKA_BASI.length));
  const seri = at(MARKA_SERISI, round_ / BRANDS);
  const size = paket === 'Tartım' || paket === 'Adet' ? '' : ` ${paket}`;
  return {
    no,
    kod: `${grup.kod}${String(no + 1).padStart(5, '0')}`,
    // The product comes first: a search looks at how names begin unless told otherwise.
    ad: `${urun.ad}${size} ${seri}${marka}`,
    marka,
    grup,
    urun,
    birim: urun.terazi ? 'KİLOGRAM' : 'ADET',
    fiyat: round(fiyat * (0.92 + chance(4, no) * 0.16)),
  };
}

export const BEDENLER = ['S', 'M', 'L'];
export const RENKLER = ['BEYAZ', 'SİYAH', 'LACİVERT'];

export interface Barcode {
  kod: string;
  birim: string;
  beden: number;
  renk: number;
}

/** Each article has three barcodes; those that come in colours and sizes one for each pair. */
export function barcodesOf(item: Item): Barcode[] {
  const first = (item.no + 7000) * 16;
  const plain = { beden: 0, renk: 0 };
  const koli = { kod: ean13(first), birim: 'KOLİ', ...plain };
  if (item.urun.terazi) {
    // The scale prints prefix, article and weight; the weight is no part of the stored barcode.
    const digits = item.urun.terazi === '27' ? 5 : 6;
    const article = String((item.no + 1) % 10 ** digits).padStart(digits, '0');
    return [{ kod: item.urun.terazi + article, birim: item.birim, ...plain }, koli];
  }
  if (item.urun.renkli) {
    return RENKLER.flatMap((_, renk) =>
      BEDENLER.map((_, beden) => ({
        kod: ean13(first + 1 + renk * BEDENLER.length + beden),
        birim: item.birim,
        beden: beden + 1,
        renk: renk + 1,
      })),
    );
  }
  return [
    { kod: ean13(first + 1), birim: item.birim, ...plain },
    koli,
    { kod: ean13(first + 2), birim: item.birim, ...plain },
  ];
}
