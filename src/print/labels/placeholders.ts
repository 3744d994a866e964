/*
 * Turns the values looked up for a label into the texts of its design. `placeholders` builds a
 * table from placeholder names to functions that take a length, `designFor` picks the template,
 * and `fillDesign` gets a callback that joins the two. What is not chosen yet, such as an open
 * unit or colour, goes in as a `Slot` instead of text. A missing price, or a number that loses
 * whole digits, throws `PrintRefused` while the design is being filled.
 */
import * as v from 'valibot';
import {
  formatTurkishDateString,
  formatTurkishDateTimeString,
  formatTurkishDateTimeString2,
} from '../../base/dates';
import { fixed, toField } from '../../base/numbers';
import { asText, read } from '../../base/schemas';
import { userNumber, userText, vergi_bilgileri } from '../../domain/user';
import { createBarcodeWithCheckDigit } from '../../domain/weighedBarcode';
import { ceviriGetir, type Text } from '../../languages';
import { clearTurkishChar, plainPunctuation } from '../job';
import { PrintRefused } from '../refused';
import { etiket_ayarla, fillDesign, type Label, type Slot, type SlotKey } from './design';
import type { GroupDesigns } from './groups';
import type { LabelValues } from './lookup';
import { htmlToPlainText } from './plainText';
import { texts } from './texts';
import { breaksOf, isOpen, type Variant } from './variants';

/**
 * Gets the length as a string, the way `etiket_ayarla` takes it, and gives the finished text, or a
 * `Slot` that carries the length along for later.
 */
type Placeholder = (length: string) => string | Slot;
type Value = string | number | null | undefined;

const Customer = v.object({ cari_adi: asText, cari_kodu: asText, cari_adres: asText });

/** Some signs get longer, so it comes before every cut. */
const textOf = (value: Value): string => plainPunctuation(String(value ?? ''));

const plain =
  (value: Value): Placeholder =>
  (length) =>
    etiket_ayarla(textOf(value), length);
/**
 * Folding comes before `plain`, so that the cut measures the folded text.
 */
const folded = (value: Value): Placeholder => plain(clearTurkishChar(String(value ?? '')));
const slot =
  (key: SlotKey, isFolded: boolean): Placeholder =>
  (length) => ({ key, length, isFolded });

/**
 * Gives 0 when the cut holds no blank, never -1, so callers can use it as an offset in `slice`.
 */
const lastBlank = (text: string, length: string): number =>
  Math.max(etiket_ayarla(text, length).lastIndexOf(' '), 0);

/** What follows so many lines of a text, each as long as the first is up to its last blank. */
const continued =
  (text: string, lines: number): Placeholder =>
  (length) =>
    folded(text.slice(lines * lastBlank(text, length)))(length);

/** A day beyond the end of the month carries into the next. Some back offices know no shelf life: no date then. */
function expiry({ skt, skt_tarih_tipi }: LabelValues['stok'], today: Date): string {
  if (typeof skt !== 'number') return '';
  // Type 1 counts days, 2 months and 3 years; a missing or zero type counts as days. With `skt` 10
  // and type 1 on 25 March, the day becomes 35, which is 4 April.
  const added = (unit: number) => ((Number(skt_tarih_tipi) || 1) === unit ? skt : 0);
  return formatTurkishDateString(
    new Date(
      today.getFullYear() + added(3),
      today.getMonth() + added(2),
      today.getDate() + added(1),
    ),
  );
}

/**
 * Build this anew for every label: `wrapped` uses up `name` as it goes, so a second filling from
 * the same table would start with what is left.
 */
function placeholders(values: LabelValues, now: Date): Record<string, Placeholder> {
  const { stok, prices } = values;
  const places = userNumber('ondalik_basamak_fiyat');
  const refuse = (text: Text): never => {
    throw new PrintRefused(`${stok.stok_adi}\n${ceviriGetir(text)}`);
  };
  // Without some of its whole digits it would be another number.
  const number =
    (text: string): Placeholder =>
    (length) => {
      const cut = etiket_ayarla(text, length);
      // The search finds the first separator, or the end of the text. For "12,50" it gives 2, so
      // "12,5" may stand while "1" is refused. An empty cut passes as it is.
      return cut && cut.length < text.search(/[.,]|$/) ? refuse(texts.numberDoesNotFit) : cut;
    };
  // A missing price refuses only when the design asks for it, so a label that doesn't show that
  // price still prints.
  const price = (value: number | null): Placeholder =>
    value === null ? () => refuse(texts.noPrice) : number(toField(fixed(value, places)));
  const unit = (isFolded: boolean) =>
    values.isUnitOpen ? slot('unit', isFolded) : folded(values.birim_adi);
  // Break numbers run from 1 to 40, so `NOT_CHOSEN` on a stock without colours or sizes finds no
  // name and prints as empty.
  const variant = (kind: Variant) =>
    isOpen(values, kind) ? slot(kind, true) : folded(breaksOf(stok, kind).get(values.breaks[kind]));
  // The signs are replaced here already, because `continued` counts its offsets in this very text.
  const description = textOf(htmlToPlainText(stok.aciklama ?? ''));
  const shortName = textOf(stok.kisa_adi);
  const customer = read(Customer, values.evrak);

  // Each wrapped line takes its words off the name, for all placeholders after it.
  let name = textOf(stok.stok_adi);
  // The added blank lets the last word count as complete. If the cut of "SUT 1 LT " keeps "SUT 1
  // ", the line is "SUT 1" and "LT " remains for the next. A first word without a blank in the cut
  // is cut hard, and the rest of the name is given up.
  const wrapped: Placeholder = (length) => {
    const rest = `${name.trim()} `;
    const end = lastBlank(rest, length);
    name = end > 0 ? rest.slice(end + 1) : '';
    return end > 0 ? rest.slice(0, end) : etiket_ayarla(rest, length);
  };

  // The keys are the names that designs use, so renaming one empties that place on existing
  // labels. The two name entries are wrapped in functions to read `name` at the time of the call,
  // not when the table is built.
  return {
    BARKOD:
      isOpen(values, 'colour') || isOpen(values, 'size')
        ? slot('barcode', false)
        : plain(values.barkod),
    'STOK ADI': (length) => folded(name)(length),
    'STOK ADI2': (length) => continued(name, 1)(length),
    'STOK ADI SATIR': wrapped,
    MIKTAR: number(toField(fixed(values.miktar, userNumber('ondalik_basamak_miktar')))),
    FIYAT: price(prices.fiyat),
    FIYAT2: price(prices.fiyat2),
    FIYAT3: price(prices.fiyat3),
    'ESKI FIYAT': price(prices.eskifiyat),
    'KG FIYATI': price(prices.kgfiyat),
    'KDV ORAN': plain(vergi_bilgileri[stok.perakende_kdv ?? '']),
    'BIRIM KODU': unit(false),
    'BIRIM ADI': unit(true),
    'BIRIM2 ADI': folded(stok.birim2_adi),
    'BIRIM2 FIYAT': number(fixed(prices.birim2Fiyati, places)),
    TARIH: plain(prices.tarih),
    SAAT: plain(formatTurkishDateTimeString(prices.tarih).split(' ')[1]),
    BASKITARIH: plain(formatTurkishDateString(now)),
    BASKITARIHSAAT: plain(formatTurkishDateTimeString2(now)),
    'STOK KOD': plain(stok.stok_kodu),
    'STOK ACIKLAMA': plain(description),
    'STOK ACIKLAMA2': continued(description, 1),
    'STOK ACIKLAMA3': continued(description, 2),
    'STOK ACIKLAMA4': continued(description, 3),
    'STOK ACIKLAMA5': continued(description, 4),
    'STOK SKT': plain(expiry(stok, now)),
    BEDEN: plain(stok.stok_beden_kodu),
    RENK: plain(stok.stok_renk_kodu),
    MARKA: plain(stok.stok_marka_kodu),
    MODEL: plain(stok.stok_model_kodu),
    YABANCIAD: folded(stok.yabanci_adi),
    ETIKETAD: folded(stok.etiket_adi),
    CARIADI: folded(customer?.cari_adi),
    CARIKODU: folded(customer?.cari_kodu),
    CARIADRES: folded(customer?.cari_adres),
    // Stops at a whole word, and `KISAAD2` goes on from the same offset if both have the same
    // length in the design. Without a blank in the cut this one is empty and the other starts at
    // the beginning.
    KISAAD: (length) => shortName.slice(0, lastBlank(shortName, length)),
    KISAAD2: continued(shortName, 1),
    INDIRIMORAN: number(fixed(prices.indirim_oran, 0)),
    RENKKIRILIM: variant('colour'),
    BEDENKIRILIM: variant('size'),
  };
}

/** A printer makes other digits of a code that is none, and nobody finds the item by them. */
function isEan(barkod: string, length: number): boolean {
  // Zeros in front do not change an EAN check digit, so one check serves both lengths: 96385074
  // becomes 0000096385074, and its first twelve digits give 4 again.
  const digits = barkod.padStart(13, '0');
  return (
    /^\d+$/.test(barkod) &&
    barkod.length === length &&
    createBarcodeWithCheckDigit(digits.slice(0, 12)) === digits
  );
}

function designFor({ stok, barkod, barkod_tipi }: LabelValues, designs: GroupDesigns): string {
  const country = [stok.yabanci_adi, stok.kisa_adi, stok.etiket_adi][
    userNumber('yerli_etiket_bilgisi')
  ];
  // The barcode designs need both the right type and a valid code; everything else keeps the
  // general one.
  let kind: 'sablon' | 'sablon_ean13' | 'sablon_ean8' = 'sablon';
  if (barkod_tipi === 0 && isEan(barkod, 13)) kind = 'sablon_ean13';
  if (barkod_tipi === 1 && isEan(barkod, 8)) kind = 'sablon_ean8';
  // A matching country adds the suffix, as in `sablon_ean13_yerli`. A group without that design
  // gives an empty one, with no fallback to another kind.
  return (
    designs[
      country === userText('yerli_etiket_ulke_bilgisi') ? (`${kind}_yerli` as const) : kind
    ] ?? ''
  );
}

/** Picks the group's design for the item, and fills it. */
export function setEtiketYaziciItemSsablon(
  values: LabelValues,
  designs: GroupDesigns,
  now = new Date(),
): Label {
  // A map finds only the names put into it, where a plain object would also answer to inherited
  // ones such as "constructor". Unknown names become empty text.
  const known = new Map(Object.entries(placeholders(values, now)));
  return fillDesign(designFor(values, designs), (name, length) => known.get(name)?.(length) ?? '');
}
