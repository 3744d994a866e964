import {
  formatTimeString,
  formatTurkishDateString,
  formatTurkishDateTimeString2,
} from '../../base/dates';
import { fixed } from '../../base/numbers';
import { HEADER_FIELDS } from '../../domain/evrak';
import { pricePlaces } from '../record/lines';
import { dayOf, type PrintRecord, readAmount, salesRep, textOf } from '../record/values';
import { PRINT_KIND } from '../targets';
import type { Field } from './design';
import { get_special_field_tokens } from './rules';

const names = (list: string): string[] => list.trim().split(/\s+/);

const RECORD_VALUES = new Set<string>([
  ...HEADER_FIELDS,
  ...names(`customername customercode address taxoffice taxnumber documentno evrakseri evraksira depoadi
    tckn plaka ettn docdesc eevrak_tipi ozel_alan_1 kalemsayisi totalprodcounter sourcestoragecode
    targetstoragecode sourcestoragename targetstoragename marketplace_ordernumber`),
]);
const AMOUNTS = new Set(
  names(`subtotal tax1 tax8 tax18 taxtotal taxdiscount totaldiscount invoicetotal
    tsatis_payments_totalsum cari_bakiye`),
);

/** The lists of a record, and the field types that are repeated for each of their elements. */
const BLOCKS = {
  prods: [
    ...names(`prodname prodcode prodprice prodcount prodtotal prodtax prodbirim birim dovizkodu
      dovizlitutar dovizkuru prodbarkod prodcounter aciklama odemetipi tutar`),
    ...['', 1, 2, 3, 4, 5, 6, 7].flatMap((n) => [`proddiscount${n}`, `proddiscountrate${n}`]),
  ],
  deposit_prods: names(`deposit_prodcode deposit_prodname deposit_prodcountout deposit_prodcountin
    deposit_prodcountnet`),
  tsatis: names('tsatis_payments_type tsatis_payments_sum'),
  unitinfo: names('unitinfo_birimadi unitinfo_miktar unitinfo_barkodsayi'),
  unitinfo_stockcode: names(`unitinfo_stockcode_stokadi unitinfo_stockcode_stokkodu
    unitinfo_stockcode_birimadi unitinfo_stockcode_miktar unitinfo_stockcode_barkodsayi`),
};
const BLOCK_OF_TYPE = new Map(
  Object.entries(BLOCKS).flatMap(([list, types]) => types.map((type) => [type, list] as const)),
);

/** The list that a field is repeated for, if any. */
export const blockOf = (field: Field | undefined): string | undefined =>
  field && BLOCK_OF_TYPE.get(field.type);

/** An amount bears a star and a rate a per cent sign, unless a pattern dresses the field. */
export function marked(mark: '*' | '%', field: Field, member: unknown): string {
  if (member === undefined || member === null) return '';
  return (field.bounded_decorator_id === undefined ? mark : '') + textOf(member);
}

/** The customer's balance before the document; NaN where the record doesn't tell. */
function previousBalance(record: PrintRecord): number {
  const { eski_cari_bakiye, tsatis_payments_totalsum: paid } = record;
  if (eski_cari_bakiye !== undefined) return readAmount(eski_cari_bakiye);
  const balance = readAmount(record.cari_bakiye);
  const total = readAmount(record.invoicetotal) * readAmount(record.dovizcarpan ?? 1);
  if (paid !== undefined) return balance - readAmount(paid) + total;
  const raised =
    readAmount(record.normal_iade) === 0 || readAmount(record.evrak_tipi) === PRINT_KIND.TEDIYE;
  return raised ? balance - total : balance + total;
}

/** The text of a field outside the blocks; undefined for a type that has none. */
export function fieldText(field: Field, record: PrintRecord): string | undefined {
  const { type } = field;
  if (RECORD_VALUES.has(type)) return textOf(record[type]);
  if (AMOUNTS.has(type)) return marked('*', field, record[type]);
  switch (type) {
    case 'text':
      return field.text;
    case 'ozelalan':
      return get_special_field_tokens(field.text, record);
    case 'plasiyer_adi':
      return textOf(salesRep(record));
    case 'invoicetime':
      return formatTimeString(textOf(record.invoicetime));
    case 'invoicedate':
      return formatTurkishDateString(dayOf(record.invoicedate));
    case 'printdate':
      return formatTurkishDateString(new Date());
    case 'printdatetime':
      return formatTurkishDateTimeString2(new Date());
    case 'eskicaribakiye': {
      const balance = previousBalance(record);
      return Number.isNaN(balance) ? '' : marked('*', field, fixed(balance, pricePlaces()));
    }
    default:
      return undefined;
  }
}

/** The raster command of an image field; undefined where the record calls for no image. */
export function fieldImage(field: Field, { fatura_tip }: PrintRecord): string | undefined {
  const logo = { 1: field.imgEarsiv, 2: field.imgEfatura }[Number(fatura_tip)];
  const raster = field.type === 'img' ? field.img : logo;
  if (!raster) return undefined;
  const [width, height] = [field.imgW >> 3, field.imgH];
  // Exactly as many bytes as announced, or the printer would take the text behind for dots.
  const dots = Array.from({ length: width * height }, (_, n) =>
    String.fromCharCode((raster[n] ?? 0) & 0xff),
  );
  const size = String.fromCharCode(width % 256, width >> 8, height % 256, height >> 8);
  return `\x1dv0\x00${size}${dots.join('')}`;
}
