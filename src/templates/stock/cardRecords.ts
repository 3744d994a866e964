/*
 * Turns stored stock cards into form values, which are all text, and turns filled-in forms back
 * into records for the store. Loading starts from the empty form and lays the card and its price
 * over it. A save stops at the first fault it finds, before the store is asked to write; otherwise
 * it converts the texts and passes the record on. Undefined means success, and a translatable text
 * means the save did not happen. Editing also needs the form as it was loaded, since the changed
 * fields are found by comparing the two.
 */
import { changedMembers } from '../../base/changes';
import { fromField, isNumeric, toField } from '../../base/numbers';
import { roundTo } from '../../base/rounding';
import { fiyatOlustur, isVatIncluded } from '../../document/totals';
import { TICARET_TURU } from '../../document/types';
import { userNumber, userText } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { cachedData } from '../../store/referenceCache';
import type { MasterRow } from '../../store/schema/masterSchema';
import { type CardRecord, cardPriceOf, stockCardOf } from '../../store/stock/cardRecord';
import {
  addNumberedCard,
  addStockCard,
  changeStockCard,
  recodeStockCard,
} from '../../store/stock/cards';
import { readBarcode } from '../../store/stock/stockSearch';
import { UNITS, type UnitNo } from '../../store/stock/units';
import { refusals, texts } from './texts';

/* From the fields of the three card forms to stored cards. A save answers with what is wrong. */

export type CardForm = Record<
  Exclude<keyof CardRecord, 'barkod'> | 'birim_tanit_birim_barkod',
  string
>;

/**
 * The currency is ANA_DOVIZ, else the first in DOVIZ, else empty. Unit 1 starts with factor '1'
 * and units 2 to 4 with '0', so an unnamed unit carries no factor.
 */
export const emptyCardForm = (): CardForm => ({
  stok_kodu: '',
  stok_adi: '',
  stok_ana_grup_kodu: '',
  stok_alt_grup_kodu: '',
  doviz_kur_no: String((cachedData.ANA_DOVIZ ?? cachedData.DOVIZ[0])?.kur_no ?? ''),
  fiyat: '',
  perakende_kdv: '',
  toptan_kdv: '',
  iskonto_yapilamaz: '0',
  iskd: '0',
  ...units((n) => ['', n === 1 ? '1' : '0']),
  birim_tanit_birim_barkod: '',
  sube_miktar: '0',
  sube_maliyet_fiyat: '0',
});

/**
 * Calls `of` once for each slot from 1 to 4 and spreads the pairs into eight flat members. They
 * are written out because keys computed in a loop would lose their exact names in the result type.
 */
function units<Factor>(of: (n: UnitNo) => [name: string, factor: Factor]) {
  const [birim1_adi, birim1_katsayi] = of(1);
  const [birim2_adi, birim2_katsayi] = of(2);
  const [birim3_adi, birim3_katsayi] = of(3);
  const [birim4_adi, birim4_katsayi] = of(4);
  return {
    ...{ birim1_adi, birim1_katsayi, birim2_adi, birim2_katsayi },
    ...{ birim3_adi, birim3_katsayi, birim4_adi, birim4_katsayi },
  };
}

/** The price as the form has it: what is typed there is stored with VAT included. */
function withVat(
  { fiyat, kdv_dahil }: Pick<MasterRow<'STOK_SATIS_FIYAT_LISTELERI'>, 'fiyat' | 'kdv_dahil'>,
  { toptan_kdv, perakende_kdv }: MasterRow<'STOKLAR'>,
): number {
  const { PERAKENDE } = TICARET_TURU;
  const stored = Number(fiyat);
  const price = fiyatOlustur(kdv_dahil, PERAKENDE, stored, toptan_kdv, perakende_kdv);
  // A price that needed no VAT added comes back exactly as stored. Only a computed one is rounded:
  // with two decimals, 12.3456 becomes 12.35.
  return price === stored ? stored : roundTo(price, userNumber('ondalik_basamak_fiyat'));
}

/** The form of a stored card; undefined when there is none. */
export async function db_stok_bilgileri_getir(stok_kodu: string): Promise<CardForm | undefined> {
  // The two reads don't depend on each other, so they run together. A missing card ends the load,
  // a missing price does not.
  const [card, row] = await Promise.all([stockCardOf(stok_kodu), cardPriceOf(stok_kodu)]);
  if (!card) return undefined;
  // A missing, null, zero or unreadable price fails this test, since Number gives 0 or NaN for it.
  // The currency is then taken from the card instead of the price row.
  const price = Number(row?.fiyat) > 0 ? row : undefined;
  return {
    ...emptyCardForm(),
    stok_kodu,
    stok_adi: card.stok_adi ?? '',
    stok_ana_grup_kodu: card.stok_ana_grup_kodu ?? '',
    stok_alt_grup_kodu: card.stok_alt_grup_kodu ?? '',
    doviz_kur_no: String((price ?? card).doviz_kur_no ?? ''),
    // One that can't be read is not known to be 0.
    fiyat: row?.fiyat === null ? '' : toField(price ? withVat(price, card) : 0),
    perakende_kdv: String(card.perakende_kdv ?? ''),
    toptan_kdv: String(card.toptan_kdv ?? ''),
    iskonto_yapilamaz: String(card.iskonto_yapilamaz) === 'false' ? '0' : '1',
    iskd: toField(card.iskd ?? 0),
    ...units((n) => [
      card[`birim${n}_adi`] ?? '',
      toField(Math.abs(Number(card[`birim${n}_katsayi`]))),
    ]),
  };
}

const upper = (text: string): string => text.trim().toUpperCase();
/**
 * Text that can't be read counts as 0, so this can't tell a mistake from a real zero. A caller
 * that has already read the text, for instance with the price decimals, passes the result as
 * `read`.
 */
const numberIn = (text: string, read = fromField(text)): number =>
  isNumeric(read) ? Number(read) : 0;
/**
 * The numeric test has to come first: numberIn alone would turn unreadable text into 0 and let it
 * pass.
 */
const isAmount = (text: string): boolean => isNumeric(fromField(text)) && numberIn(text) >= 0;
const priceIn = (text: string): string => fromField(text, userNumber('ondalik_basamak_fiyat'));

/** `stored`: the card that is edited. Its units can't be changed, so there is nothing to say about them. */
function fieldFault(form: CardForm, stored?: CardForm): Text | undefined {
  if (!form.stok_adi.trim()) return texts.nameRequired;
  // For a new card `stored?.fiyat` is undefined, so the first comparison is true and
  // `stored.doviz_kur_no` is not reached. For an edited card the price is checked only if it or
  // its currency changed, so a card whose price shows as empty can still be renamed.
  const hasNewPrice = form.fiyat !== stored?.fiyat || form.doviz_kur_no !== stored.doviz_kur_no;
  if (hasNewPrice && !form.fiyat.trim()) return texts.priceRequired;
  if (hasNewPrice && !isAmount(form.fiyat)) return words.priceNotNumeric;
  if (form.iskd.trim() && !isAmount(form.iskd)) return texts.discountNotNumeric;
  if (!stored && !form.birim1_adi) return texts.unitRequired;
  // Finds the first newly named unit after the first whose factor is 1 or less; an unreadable
  // factor counts as 0 and is caught too. A new card with a name in slot 3 and factor '1' gives 3,
  // which replaces the # in the message.
  const slot = UNITS.find(
    (n) =>
      n > 1 &&
      !stored?.[`birim${n}_adi`] &&
      form[`birim${n}_adi`] &&
      numberIn(form[`birim${n}_katsayi`]) <= 1,
  );
  return slot && ceviriGetir(texts.factorTooSmall).replace('#', String(slot));
}

function warehouseFault(): Text | undefined {
  // A code in the user's settings is not enough; it must also be among the loaded warehouses.
  const own = userText('varsayilan_kaynak_depo_kodu');
  const isKnown = cachedData.DEPOLAR.some(({ depo_kodu }) => depo_kodu === own);
  return isKnown ? undefined : texts.noDefaultWarehouse;
}

/** A scale's barcode is stored without its weight. */
const barcodeMember = (scanned: string) => (scanned ? { barkod: readBarcode(scanned).barkod } : {});

const groups = ({ stok_ana_grup_kodu, stok_alt_grup_kodu }: CardForm) => ({
  stok_ana_grup_kodu,
  stok_alt_grup_kodu,
});
const taxes = ({ perakende_kdv, toptan_kdv }: CardForm) => ({ perakende_kdv, toptan_kdv });

/**
 * ' ab1 ' becomes 'STOK.AB1'. The prefix is added without looking, so a code that has it already
 * must lose it first, and an empty code gives just 'STOK.', which callers have to rule out
 * themselves.
 */
export const newCodeOf = (form: Pick<CardForm, 'stok_kodu'>): string =>
  `STOK.${upper(form.stok_kodu)}`;

export async function yeni_stok_ekle(form: CardForm, barkod = ''): Promise<Text | undefined> {
  const stok_kodu = newCodeOf(form);
  // Comes first, so a code in use is reported before any other fault.
  if (await stockCardOf(stok_kodu)) return refusals.codeTaken;
  // The order decides which message the user sees: warehouse, then empty code, then the other
  // fields.
  const fault = warehouseFault() ?? (form.stok_kodu.trim() ? fieldFault(form) : texts.codeRequired);
  if (fault) return fault;
  const refusal = await addStockCard({
    stok_kodu,
    stok_adi: upper(form.stok_adi),
    ...groups(form),
    doviz_kur_no: form.doviz_kur_no,
    fiyat: priceIn(form.fiyat),
    ...taxes(form),
    iskonto_yapilamaz: form.iskonto_yapilamaz,
    iskd: fromField(form.iskd),
    ...units((n) => [form[`birim${n}_adi`], fromField(form[`birim${n}_katsayi`])]),
    ...barcodeMember(barkod),
  });
  return refusal && refusals[refusal];
}

/**
 * Checked from top to bottom, so the quantity is reported before the cost and the price.
 */
const DIGIT_LIMITS = [
  ['sube_miktar', texts.quantityTooLong],
  ['sube_maliyet_fiyat', texts.costTooLong],
  ['fiyat', texts.priceTooLong],
] as const;

/** Writes the code that the card gets into the form. */
export async function yeni_stok_ekle_v2(form: CardForm): Promise<Text | undefined> {
  // Six places at most before the decimal point, with a minus sign taking one of them: 999999.5
  // and -99999 pass, 1000000 and -100000 don't.
  const isTooLong = (value: number) => value >= 1e6 || value <= -1e5;
  // A typed 0 is handed to the check as an empty price, which makes it answer that a price is
  // required. The check gets a copy, so the form keeps what was typed.
  const isFree = isAmount(form.fiyat) && numberIn(form.fiyat) === 0;
  const fault =
    DIGIT_LIMITS.find(([field]) => isTooLong(numberIn(form[field])))?.[1] ??
    warehouseFault() ??
    fieldFault(isFree ? { ...form, fiyat: '' } : form);
  if (fault) return fault;
  // Only the first unit is stored, with factor 1 whatever the form says; the other slots are
  // cleared. Amounts go in as numbers here, not as text.
  const record = {
    stok_adi: upper(form.stok_adi),
    doviz_kur_no: form.doviz_kur_no,
    fiyat: numberIn(form.fiyat, priceIn(form.fiyat)),
    ...taxes(form),
    iskd: 0,
    ...units((n) => (n === 1 ? [form.birim1_adi, 1] : ['', 0])),
    ...barcodeMember(form.birim_tanit_birim_barkod.trim()),
    plasiyer_depo_kodu: userText('varsayilan_kaynak_depo_kodu'),
    sube_miktar: numberIn(form.sube_miktar),
    sube_maliyet_fiyat: numberIn(form.sube_maliyet_fiyat, priceIn(form.sube_maliyet_fiyat)),
  };
  const result = await addNumberedCard(record);
  // A string is the reason for a refusal; otherwise the result carries the code that was given.
  if (typeof result === 'string') return refusals[result];
  form.stok_kodu = result.stok_kodu;
  return undefined;
}

/** Stores what differs from the form as it was `shown`. A refused card may get another code. */
export async function db_stok_duzenle(form: CardForm, shown: CardForm): Promise<Text | undefined> {
  const fault = fieldFault(form, shown);
  if (fault) return fault;
  const stok_karti = {
    stok_kodu: form.stok_kodu,
    stok_adi: upper(form.stok_adi),
    ...groups(form),
    stok_reyon_kodu: '',
    doviz_kur_no: form.doviz_kur_no,
    fiyat: priceIn(form.fiyat),
    ...taxes(form),
    iskonto_yapilamaz: form.iskonto_yapilamaz,
    iskd: fromField(form.iskd) || 0,
    tevkifat: 0,
    ...units((n) => {
      const name = form[`birim${n}_adi`];
      // An unnamed slot gets factor 0, except the first, which keeps the factor in the form.
      return [name, name || n === 1 ? numberIn(form[`birim${n}_katsayi`]) : 0];
    }),
    plasiyer_depo_kodu: userText('varsayilan_kaynak_depo_kodu'),
  };
  // Upper case comes before the replace because the pattern is case-sensitive. 'stok.ab1' becomes
  // 'AB1', and newCodeOf puts the prefix back once.
  const typed = upper(form.stok_kodu).replace(/^STOK\./, '');
  const changed = changedMembers(shown, form);
  // With an empty price field there is no shown price to preserve, so the stored one is not looked
  // up.
  if (changed.has('perakende_kdv') && form.fiyat) {
    const price = await cardPriceOf(form.stok_kodu);
    // One without VAT would follow the new rate, and no longer be what stands in the form.
    if (price && !isVatIncluded(price.kdv_dahil)) changed.add('fiyat');
  }
  const keepsCode = !changed.has('stok_kodu');
  // `typed` is also empty when only the prefix was left in the field.
  if (!keepsCode && !typed) return texts.codeRequired;
  // With the same code only the changed members are named to the store. A new code sends the whole
  // card, along with the old code to find it by.
  const refusal = await (keepsCode
    ? changeStockCard(stok_karti, changed)
    : recodeStockCard(shown.stok_kodu, {
        ...stok_karti,
        stok_kodu: newCodeOf({ stok_kodu: typed }),
      }));
  // 'gone' has no entry in refusals, so it must be handled before the lookup.
  return refusal === 'gone' ? words.stockNotFound : refusal && refusals[refusal];
}
