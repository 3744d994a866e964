/*
 * Turns a stored hire into the values of a printed receipt and prepares its two copies. Each line
 * goes through product in the currency of the fee, while receiptRecord sums the lines and converts
 * the sums to lira at the hire's rate. keepReceipt builds the record once, stores the second copy
 * and hands back a function for printing the first.
 */
import { fixed, short, sumOf } from '../../base/numbers';
import { roundTo } from '../../base/rounding';
import { flushStorage } from '../../base/storage';
import { payableInLira } from '../../domain/money';
import { userNumber, vergi_bilgileri } from '../../domain/user';
import { rememberPrint } from '../../flow/print';
import type { PrintRecord } from '../../print/record/values';
import { sayiyiYaziyaCevir } from '../../print/record/words';
import { PRINT_KIND } from '../../print/targets';
import { findVehicle } from '../../store/airport';
import { evrak_print } from '../../templates/printers/evrakPrint';
import type { Hire, StaffLine } from './desk.records';

const price = (value: number): string => fixed(value, userNumber('ondalik_basamak_fiyat'));
/**
 * The line holds a key into the tax table, not a percentage. An unknown key counts as 0 percent.
 */
const vatRate = ({ vergi_id }: StaffLine): number => Number(vergi_bilgileri[vergi_id]) || 0;
const amountOf = ({ fiyat, miktar }: StaffLine): number => fiyat * miktar;

/**
 * Prices and totals stay in the line's own currency; dovizlitutar is the one amount converted. For
 * 100 USD at 32.5049 it is 3250.49.
 */
function product(line: StaffLine) {
  const { doviz_sembol, doviz_kuru } = line;
  const total = price(amountOf(line));
  return {
    prodcode: line.stok_kodu,
    prodname: line.stok_adi,
    prodcount: `${fixed(line.miktar, userNumber('ondalik_basamak_miktar'))} ${line.birimadi}`,
    prodprice: price(line.fiyat),
    prodtax: vatRate(line),
    prodtotal_doviz: doviz_sembol,
    dovizkodu: doviz_sembol,
    alsatdovizcarpan: doviz_kuru,
    alsattevkifat: 0,
    prodtotal: total,
    prodtotal_fiyat: total,
    alsatanadovizsonucfiyat: total,
    proddiscount: ([1, 2, 3, 4, 5] as const).map((n) => price(line[`iskonto${n}`])).join(' '),
    dovizlitutar: price(amountOf(line) * Number(doviz_kuru)),
    dovizkuru: price(Number(doviz_kuru)),
  };
}

/** The print record of a hire. Its lines are in the currency of the fee, its totals in TL. */
export function receiptRecord(hire: Hire, cari_bakiye: unknown): PrintRecord {
  const lines = hire.stok_listesi;
  const { doviz_sembol = 'TL', doviz_kuru = 1 } = lines[0] ?? {};
  // Adds up first and converts once, at the rate of the first line. This holds as long as all
  // lines of a hire share a currency, as the single line of a hire does.
  const inLira = (amount: (line: StaffLine) => number) =>
    payableInLira(sumOf(lines, amount), doviz_kuru);
  // Lines at other rates add 0, so a rate that no line has still prints as 0.00.
  const vatAt = (rate: number) =>
    fixed(
      inLira((line) => (vatRate(line) === rate ? line.vergi_tutar : 0)),
      2,
    );
  // The fee includes its tax, which is why the subtotal is found by subtraction: 3250.49 less
  // 495.84 leaves 2754.65.
  const total = inLira(amountOf);
  return {
    customercode: '',
    customername: hire.Title,
    address: hire.cari_adres,
    taxoffice: hire.vergi_dairesi,
    taxnumber: hire.VergiKimlikNo,
    documentno: hire.belge_no,
    odemetipi: hire.odeme_tipi === 'nakit' ? 'NAKIT' : 'K.KARTI',
    invoicedate: hire.evrak_tarihi,
    invoicetime: hire.evrak_tarihi.split(' ')[1],
    dovizkodu: doviz_sembol,
    dovizcarpan: doviz_kuru,
    cari_bakiye,
    // The fee is paid at once.
    eski_cari_bakiye: cari_bakiye,
    aciklama: '',
    prods: lines.map(product),
    subtotal: roundTo(total - inLira((line) => line.vergi_tutar), 2),
    tax1: vatAt(1),
    tax8: vatAt(8),
    tax18: vatAt(18),
    taxdiscount: `0 ${doviz_sembol}`,
    normal_iade: 0,
    invoicetotal: fixed(total, 2),
    invoicetotaltext: sayiyiYaziyaCevir(short(total, 2), 2, 'TL', 'KR', '*'),
  };
}

/** Keeps the receipt as a second copy, to print again, and answers with what prints the first. */
export async function keepReceipt(hire: Hire): Promise<() => Promise<unknown>> {
  const record = receiptRecord(hire, (await findVehicle(hire.cari_kodu))?.bakiye);
  // Stored and flushed before the caller gets the means to print, so the second copy does not
  // depend on how the first print goes.
  rememberPrint({ ...record, aciklama: '2. Nüsha' }, PRINT_KIND.IRSALIYE);
  await flushStorage();
  return () => evrak_print(record, PRINT_KIND.IRSALIYE);
}
