import type { Numeral } from '../base/numbers';
import { exact, roundTo, roundToKurus } from '../base/rounding';
import { payableInLira } from '../domain/money';
import { userNumber, vergi_bilgileri } from '../domain/user';
import {
  type DipToplam,
  type DocumentContext,
  type Evrak,
  ISKONTO_NUMBERS,
  type KalemBilgileri,
  type StokItem,
  TICARET_TURU,
} from './types';

type Taxed = Pick<StokItem, 'vergi_id' | 'kdv_oran'>;

/**
 * The VAT of a line in percent: what it was made with, or else what stands behind its id today. The id 0 stands
 * for no VAT, and the empty text for no id.
 */
export function vatRateOf({ vergi_id, kdv_oran }: Taxed): number | undefined {
  const isNone = vergi_id !== '' && Number(vergi_id) === 0;
  return kdv_oran ?? vergi_bilgileri[vergi_id] ?? (isNone ? 0 : undefined);
}

/** 1.18 for 18 %. An id without a rate bears no VAT. */
export const kdvCarpanGetir = (vergi_id: Numeral | null): number =>
  1 + (vatRateOf({ vergi_id: vergi_id ?? '' }) ?? 0) * 0.01;

/** The VAT on an amount, or inside it, as the trade type has it. It carries the amount's sign. */
export const kdvHesaplama = (
  ticaret_turu: Numeral | undefined,
  tutar: number,
  vergi_id: Numeral,
): number => lineVat(ticaret_turu, tutar, { vergi_id });

/** The same at the rate of a line. */
export function lineVat(ticaret_turu: Numeral | undefined, tutar: number, line: Taxed): number {
  const carpan = 1 + (vatRateOf(line) ?? 0) * 0.01;
  switch (Number(ticaret_turu)) {
    case TICARET_TURU.TOPTAN:
      return tutar * carpan - tutar;
    case TICARET_TURU.PERAKENDE:
      return tutar - tutar / carpan;
    default:
      return 0;
  }
}

export const isVatIncluded = (kdv_dahil: unknown): boolean =>
  ['true', '1'].includes(String(kdv_dahil));

/** A list price as the document's trade type wants it: with VAT for retail, without it otherwise. */
export function fiyatOlustur(
  kdv_dahil: unknown,
  ticaret_turu: Numeral | undefined,
  fiyat: number,
  toptan_kdv: Numeral | null,
  perakende_kdv: Numeral | null,
): number {
  const retail = Number(ticaret_turu) === TICARET_TURU.PERAKENDE;
  const carpan = kdvCarpanGetir(retail ? perakende_kdv : toptan_kdv);
  if (isVatIncluded(kdv_dahil) === retail) return fiyat;
  return retail ? fiyat * carpan : fiyat / carpan;
}

/**
 * What a unit costs, whose base unit costs this much. That is rounded first: a gram at 0.164 TL would cost
 * 0.16, and a kilogram of it 160.
 */
export const unitPrice = (each: number, katsayi: number): number =>
  exact(roundTo(each, userNumber('ondalik_basamak_fiyat')) * Math.abs(katsayi));

/** The seven discounts that a document's customer gets on everything. */
export const cariIskontolari = ({ cari }: DocumentContext): number[] =>
  ([1, 2, 3, 4, 5, 6, 7] as const).map((n) => Number(cari?.[`cari_iskonto_oran${n}`] ?? 0));

/** Whether the back office has sent a price, and the customer's discounts on it, so that it can be read. */
export const isPriceKnown = <Row extends { fiyat: number | null }>(
  context: DocumentContext,
  row: Row,
): row is Row & { fiyat: number } =>
  row.fiyat !== null && cariIskontolari(context).every((rate) => rate <= 100);

/** What discounts leave of a price, one after the other. */
export const netFiyat = (fiyat: number, oranlar: readonly number[]): number =>
  oranlar.reduce((left, oran) => (oran > 0 ? left - (left / 100) * oran : left), fiyat);

const STEPS = ISKONTO_NUMBERS.map(
  (n) => [`iskonto_oran${n}`, `iskonto${n}`] as const satisfies readonly (keyof StokItem)[],
);

/** What the sums read of a line. A print's copy has that too. */
type SummedLine = Pick<
  StokItem,
  | 'fiyat'
  | 'miktar'
  | 'birimadi'
  | 'doviz_kuru'
  | 'vergi_tutar'
  | 'tevkifat_oran'
  | 'iskonto_cari'
  | 'iskonto_araToplam'
  | (typeof STEPS)[number][1]
>;

interface Summed extends Pick<Evrak, 'ticaret_turu' | 'doviz_kuru'> {
  stok_listesi: readonly SummedLine[];
}

/** Price times quantity, in the document's currency. */
const grossOf = (line: SummedLine, documentRate: number): number =>
  line.fiyat * line.miktar * (line.doviz_kuru / documentRate);

export function satirToplamHesapla(line: StokItem, evrak: Evrak): void {
  const { ticaret_turu } = evrak;
  // The company may change its rates, or give an id up, before the document is complete.
  line.kdv_oran = vatRateOf(line);
  let tutar = grossOf(line, Number(evrak.doviz_kuru));
  for (const [oran, iskonto] of STEPS) {
    if (!(line[oran] > 0)) continue;
    line[iskonto] = (tutar / 100) * line[oran];
    tutar -= line[iskonto];
  }

  const withVat =
    Number(ticaret_turu) === TICARET_TURU.TOPTAN
      ? tutar + lineVat(ticaret_turu, tutar, line)
      : tutar;
  // Lines of an order wait at quantity 0: there is no unit to divide by yet.
  line.stok_birim_tutar = line.miktar === 0 ? 0 : roundTo(withVat / line.miktar, 2);

  line.iskonto_araToplam = (tutar / 100) * Math.max(line.iskonto_oranAraToplam || 0, 0);
  tutar -= line.iskonto_araToplam;
  line.vergi_tutar = lineVat(ticaret_turu, tutar, line);
  line.satir_fiyati = tutar;
}

/** The sums of a document's lines as they were last computed. A new line is added to them. */
export class Sums {
  lines = 0;
  private kdv = 0;
  private iskonto = 0;
  private gross = 0;
  private tevkifat = 0;
  private kalem_sayisi = 0;
  private readonly units = new Map<string, number>();

  constructor(private readonly evrak: Summed) {
    for (const line of evrak.stok_listesi) this.add(line);
  }

  add(line: SummedLine): void {
    this.lines += 1;
    this.kdv += line.vergi_tutar;
    for (const [, amount] of STEPS) this.iskonto += line[amount] ?? 0;
    this.iskonto += (line.iskonto_cari ?? 0) + (line.iskonto_araToplam ?? 0);
    this.gross += grossOf(line, Number(this.evrak.doviz_kuru));
    this.tevkifat += line.vergi_tutar * (Math.max(line.tevkifat_oran ?? 0, 0) * 0.01);
    this.units.set(line.birimadi, (this.units.get(line.birimadi) ?? 0) + line.miktar);
    if (line.miktar > 0) this.kalem_sayisi += line.miktar;
  }

  get dip_toplam(): Omit<DipToplam, 'iskonto_oran'> {
    const { kdv, iskonto, gross, tevkifat } = this;
    const net = gross - iskonto;
    const total = Number(this.evrak.ticaret_turu) === TICARET_TURU.TOPTAN ? net + kdv : net;
    // Goods exchanged for the same come to 0, not to -0.0000000000000008, which is shown as -0,00.
    return {
      kdv: exact(kdv),
      iskonto: exact(iskonto),
      ara_toplam: exact(total - kdv),
      yekun: exact(total - tevkifat),
      tevkifat: exact(tevkifat),
    };
  }

  get kalem_bilgileri(): KalemBilgileri {
    const units = [...this.units].map(([unit, miktar]) => [unit, exact(miktar)]);
    return {
      kalem_sayisi: exact(this.kalem_sayisi),
      satir_sayisi: this.lines,
      birim_detay: Object.fromEntries(units),
    };
  }
}

/**
 * A document's sums as people read them, in its currency or another: the total is what is to be paid, the
 * subtotal is rounded by itself, and VAT is the rest. So they add up, and are the same everywhere.
 */
export function roundedSums(
  { yekun, ara_toplam, iskonto, tevkifat = 0 }: Omit<DipToplam, 'iskonto_oran'>,
  kur: Numeral = 1,
) {
  const withVat = payableInLira(yekun + tevkifat, kur);
  const subtotal = payableInLira(ara_toplam, kur);
  const total = payableInLira(yekun, kur);
  return {
    ara_toplam: subtotal,
    iskonto: payableInLira(iskonto, kur),
    kdv: exact(withVat - subtotal),
    tevkifat: exact(withVat - total),
    yekun: total,
  };
}

/** What each part of a total comes to, so that they add up to it: the largest takes the rest. */
export function roundedParts(amounts: readonly number[], total: number): number[] {
  const parts = amounts.map(roundToKurus);
  const size = Math.max(...parts.map(Math.abs));
  const largest = parts.findIndex((part) => Math.abs(part) === size);
  const others = parts.reduce((sum, part, n) => (n === largest ? sum : sum + part), 0);
  return parts.map((part, n) => (n === largest ? exact(total - others) : part));
}
