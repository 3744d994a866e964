import { type Numeral, readNumber } from '../base/numbers';
import { exact } from '../base/rounding';
import { SATIR_TIP } from '../domain/enums';
import { userNumber, userText } from '../domain/user';
import { ISKONTO_NUMBERS, type IskontoOranlari, type PreparedStock, type StokItem } from './types';

export const hasOrder = (line: { sip_id?: Numeral | null }): boolean =>
  (line.sip_id ?? null) !== null;

/** Whether the order itself has this line. The id 0 stands for none; a text may be one. */
export const isOrdered = ({ sip_id }: { sip_id?: Numeral | null }): boolean =>
  Number(sip_id ?? 0) !== 0;

/** Whether nothing was agreed for an order line: whoever delivers it has to know the price. */
export const isUnpriced = (line: StokItem): boolean =>
  hasOrder(line) && (line.siparis_fiyatsiz === true || Number(line.fiyat) === 0);

/** What is still to be entered of an order line. One that was delivered in excess takes from no other. */
export const acikMiktar = ({
  miktar,
  sip_miktar,
}: Pick<StokItem, 'miktar' | 'sip_miktar'>): number =>
  Math.max(exact((sip_miktar ?? 0) - miktar), 0);

/** Kind of stock that returnable containers are. */
export const DEPOZITO_CINS_ID = -5;

/** Only sales tell their lines apart. */
export const lineType = ({ satir_tip }: { satir_tip?: SATIR_TIP }): SATIR_TIP =>
  satir_tip ?? SATIR_TIP.NORMAL;

/** The line of a container, whether it goes to the customer or comes back. Only sales have such lines. */
export const isDeposit = ({ satir_tip }: { satir_tip?: SATIR_TIP }): boolean =>
  satir_tip === SATIR_TIP.DEPOZITO || satir_tip === SATIR_TIP.DEPOZITO_IADE;

/** What is paid for a container is given back with it: it takes no discounts, in any document. */
export const takesDiscounts = (
  line: Parameters<typeof isDeposit>[0] & { stok_cins_id?: number | null },
): boolean => !isDeposit(line) && line.stok_cins_id !== DEPOZITO_CINS_ID;

/** 10 TL and 10 USD are two prices, and a box of 6 is none of 12, though the card had it so before. */
export const sameItem = (a: StokItem, b: StokItem): boolean =>
  a.stok_kodu === b.stok_kodu &&
  Number(a.fiyat) === Number(b.fiyat) &&
  a.birim_id === b.birim_id &&
  a.birim_katsayi === b.birim_katsayi &&
  String(a.doviz_cinsi) === String(b.doviz_cinsi);

/** Colours and sizes of an item are told apart by their barcodes. */
export const hasVariant = (line: StokItem): boolean => Boolean(line.renk_kodu || line.beden_kodu);

type Variant = { [Name in 'renk_id' | 'beden_id']?: Numeral | null };

/** Two colours or sizes, though orders may name none of their barcodes, or one for all. */
const isOtherVariant = (a: Variant, b: Variant): boolean =>
  (['renk_id', 'beden_id'] as const).some(
    (name) => Number(a[name]) > 0 && Number(b[name]) > 0 && Number(a[name]) !== Number(b[name]),
  );

/** Whether a line is for the colour and size of this barcode: they may have several, and orders name one at most. */
export function isOfVariant(line: StokItem, variant: Variant, barkod: string): boolean {
  if (isOtherVariant(line, variant)) return false;
  const { renk_id, beden_id } = line;
  const isNamed = Number(renk_id) > 0 || Number(beden_id) > 0;
  const isSame =
    Number(renk_id) === Number(variant.renk_id) && Number(beden_id) === Number(variant.beden_id);
  return line.barkod === barkod || (isNamed && isSame);
}

const sameVariant = (a: StokItem, b: StokItem): boolean =>
  a.barkod === b.barkod && !isOtherVariant(a, b);

/** Whether a line stands for the same thing as another, whichever order they are for. */
export const isLike = (reference: StokItem, line: StokItem): boolean =>
  sameItem(reference, line) && (!hasVariant(reference) || sameVariant(reference, line));

/** The same item in the same colour and size, and for the same order line if the first has one. */
export const ayniSatirMi = (a: StokItem, b: StokItem): boolean =>
  sameItem(a, b) &&
  (['renk_kodu', 'beden_kodu', 'renk_id', 'beden_id'] as const).every((key) => a[key] === b[key]) &&
  (!hasOrder(a) || a.sip_id === b.sip_id);

/** A withholding with its code and rate, as the server wrote its table into the user record. */
export function withholdingOf(
  id: Numeral = 0,
): Pick<StokItem, 'tevkifat' | 'tevkifat_kod' | 'tevkifat_oran'> {
  let entry: { id: unknown; kod?: unknown; tevkifat_oran?: unknown } | undefined;
  if (Number(id) !== 0) {
    try {
      const table: unknown = JSON.parse(userText('tevkifat_bilgileri') || '[]');
      if (Array.isArray(table)) entry = table.find((row) => String(row?.id) === String(id));
    } catch (error) {
      console.error('The withholding table is unreadable', error);
    }
  }
  return {
    tevkifat: id,
    tevkifat_kod: String(entry?.kod ?? ''),
    tevkifat_oran: readNumber(entry?.tevkifat_oran) ?? 0,
  };
}

const NO_DISCOUNTS = Object.fromEntries(ISKONTO_NUMBERS.map((n) => [`iskonto${n}`, 0])) as Record<
  `iskonto${(typeof ISKONTO_NUMBERS)[number]}`,
  number
>;
export const NO_RATES = Object.fromEntries(
  ISKONTO_NUMBERS.map((n) => [`iskonto_oran${n}`, 0]),
) as IskontoOranlari;

/** What a line has while nothing is entered yet. */
export const BLANK_LINE = {
  miktar: 0,
  ...NO_RATES,
  iskonto_oranAraToplam: 0,
  ...NO_DISCOUNTS,
  iskonto_araToplam: 0,
  vergi_tutar: 0,
  cha_vade: 0,
  aciklama: '',
};

/** The line of a prepared stock, without a quantity and with nothing of its document yet. */
export function newLine(stok: PreparedStock): StokItem {
  const rates = Object.fromEntries(
    ISKONTO_NUMBERS.map((n) => [`iskonto_oran${n}`, Number(stok[`tmp_iskonto${n}`]) || 0]),
  ) as IskontoOranlari;
  const discounted = Object.values(rates).some((rate) => rate > 0);
  return {
    stok_kodu: stok.stok_kodu,
    stok_adi: stok.stok_adi,
    birimadi: stok.tmp_birim,
    birim_id: stok.tmp_birim_pntr,
    birim_katsayi: stok.tmp_katsayi,
    depodaki_miktar: stok.depodaki_miktar,
    rezerve_miktar: stok.rezerve_miktar ?? 0,
    fiyat: Number.parseFloat(String(stok.tmp_girilen_fiyat)) || 0,
    fiyat_liste_no: stok.fiyat_liste_no,
    vergi_id: stok.vergi_pntr,
    ...withholdingOf(stok.tevkifat ?? 0),
    doviz_sembol: stok.doviz_sembol,
    doviz_cinsi: stok.doviz_cinsi,
    doviz_kuru: stok.doviz_kuru,
    iskonto_yapilamaz:
      stok.iskonto_yapilamaz === 'true' ||
      (discounted && userNumber('yetki_sart_iskonto_degistirme') === 0),
    ...BLANK_LINE,
    ...rates,
    aciklama: stok.tmp_aciklama || stok.aciklama || '',
    barkod: stok.tmp_barkod,
    beden_kodu: stok.beden_kodu ?? '',
    beden_id: stok.beden_id ?? 0,
    beden_label: stok.beden_label,
    renk_kodu: stok.renk_kodu ?? '',
    renk_id: stok.renk_id ?? 0,
    renk_label: stok.renk_label,
    resim_yolu: stok.resim_yolu ?? '',
    stok_sayac: 1,
  };
}
