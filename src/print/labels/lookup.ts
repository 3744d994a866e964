import { roundTo } from '../../base/rounding';
import { glb_document } from '../../document/open';
import { unitPrice } from '../../document/totals';
import { userNumber, userText } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { db } from '../../store/databases';
import { joinCurrency, KNOWN_FIRST, PRICE } from '../../store/prices/prices';
import { cachedData } from '../../store/referenceCache';
import type { MasterRow } from '../../store/schema/masterSchema';
import { isScanned } from '../../store/sql';
import { readBarcode, STOCK_NAME } from '../../store/stock/stockSearch';
import { type Birim, birimlerGetir, cardUnitName } from '../../store/stock/units';
import { table } from '../../store/tables';
import { PrintRefused } from '../refused';
import { texts } from './texts';
import { NOT_CHOSEN, type Variant } from './variants';

/** The codes of the warehouses that price and old price come from. */
interface PricedIn {
  depo: string;
  eskiDepo?: string | undefined;
}

export interface LabelRequest extends PricedIn {
  /** Counts before the stock code. */
  barkod: string;
  stok_kodu: string;
  /** The label carries this very barcode, weight included, and not the registered one. */
  forced?: boolean | undefined;
}

/** What a label can say of an item. */
export interface LabelValues {
  stok: MasterRow<'STOKLAR'>;
  barkod: string;
  barkod_tipi: number | null;
  birim_adi: string;
  /** The barcode names no unit. */
  isUnitOpen: boolean;
  breaks: Record<Variant, number>;
  miktar: number;
  /** Of the label's unit, but for `kgfiyat` and `birim2Fiyati`. */
  prices: Awaited<ReturnType<typeof pricesOf>>;
  pricedIn: PricedIn;
  /** The header of the open document. */
  evrak?: object | undefined;
}

/** A barcode whose stock has no card. */
export class StockMissing extends PrintRefused {}

type Definition = Pick<
  MasterRow<'BARKOD_TANIMLARI'>,
  'bar_kodu' | 'barkod_tipi' | 'stok_kodu' | 'beden' | 'renk'
> & {
  birim_adi: string | null;
};

interface PriceRow {
  liste: string;
  depo: string;
  /** Null: it can't be read, or its currency has no rate. */
  fiyat: number | null;
  kur: number;
  tarih: string;
}

/** Fails with a `PrintRefused` that says what is missing. */
export async function labelValues(request: LabelRequest): Promise<LabelValues> {
  if (!request.depo) throw new PrintRefused(ceviriGetir(texts.noWarehouse));
  const { barkod, miktar } = readBarcode(request.barkod);
  const definition = await db.row<Definition>(
    `SELECT b.bar_kodu, b.barkod_tipi, b.stok_kodu, b.beden, b.renk, u.birim_adi
     FROM ${table('BARKOD_TANIMLARI')} b CROSS JOIN ${table('STOK_BIRIMLERI')} u ON u.id = b.birim
     WHERE ${barkod ? isScanned('b.bar_kodu', '?1') : 'b.stok_kodu = ?1'}
     ORDER BY b.bar_kodu = ?1 DESC, b.rowid LIMIT 1`,
    [barkod || request.stok_kodu || null],
  );
  if (!definition) throw new PrintRefused(ceviriGetir(texts.noBarcode));
  const stok = await db.row<MasterRow<'STOKLAR'>>(
    `SELECT s.*, ${STOCK_NAME} FROM ${table('STOKLAR')} s WHERE s.stok_kodu = ? LIMIT 1`,
    [definition.stok_kodu],
  );
  if (!stok) throw new StockMissing(ceviriGetir(texts.noStock));

  const { renk, beden } = definition;
  const birim_adi = cardUnitName(stok, definition.birim_adi);
  const birim = birimlerGetir(stok).find(({ adi }) => adi === birim_adi);
  // The label of a box must not show the price of a piece.
  if (birim_adi && !birim) throw new PrintRefused(ceviriGetir(texts.unknownUnit));
  return {
    stok,
    barkod: request.forced ? request.barkod : (definition.bar_kodu ?? ''),
    barkod_tipi: definition.barkod_tipi,
    birim_adi: birim?.adi ?? stok.birim1_adi ?? '',
    isUnitOpen: !birim_adi && !request.forced,
    breaks: barkod
      ? { colour: Number(renk), size: Number(beden) }
      : { colour: NOT_CHOSEN, size: NOT_CHOSEN },
    miktar,
    prices: await pricesOf(stok, birim ?? BASE_UNIT, request),
    pricedIn: request,
    evrak: glb_document?.evrak,
  };
}

/** The label's item in another of its units, with the prices of that. */
export async function inUnit(values: LabelValues, adi: string): Promise<LabelValues> {
  const { stok, pricedIn } = values;
  const birim = birimlerGetir(stok).find((it) => it.adi === adi);
  if (!birim || adi === values.birim_adi) return values;
  return { ...values, birim_adi: adi, prices: await pricesOf(stok, birim, pricedIn) };
}

const BASE_UNIT = { pntr: 1, katsayi: 1 } as const;

async function pricesOf(
  stok: MasterRow<'STOKLAR'>,
  { pntr, katsayi: factor }: Pick<Birim, 'pntr' | 'katsayi'>,
  { depo, eskiDepo }: PricedIn,
) {
  const rows = await db.rows<PriceRow>(
    `SELECT CAST(f.sira_no AS TEXT) AS liste, CAST(f.depo_kodu AS TEXT) AS depo,
       IFNULL(f.fiyat_degisiklik_tarihi, '') AS tarih, ${PRICE}, d.carpan AS kur
     FROM ${table('STOK_SATIS_FIYAT_LISTELERI')} f ${joinCurrency()} WHERE f.stok_kodu = ?
     ORDER BY f.doviz_kur_no = ? DESC, ${KNOWN_FIRST}, f.sira_no`,
    [stok.stok_kodu, cachedData.ANA_DOVIZ?.kur_no ?? null],
  );
  /** As the till takes it, but in the main currency: a label names none. */
  const inUnit = ({ fiyat, kur }: PriceRow, size = factor) =>
    fiyat === null ? null : unitPrice(fiyat, size) * kur;
  const find = (where: string | undefined, liste?: string) =>
    rows.find((row) => row.depo === where && (liste === undefined || row.liste === liste));
  const central = String(cachedData.ANA_DEPO_KODU);
  const first = userText('satisfiyat_tip1');
  const second = userText('satisfiyat_tip2');
  const third = userText('satisfiyat_tip3');

  const exactly = find(depo, first);
  const row = exactly ?? find(depo) ?? find(central, first) ?? find(central);
  const fiyat = row && inUnit(row);
  if (!row || typeof fiyat !== 'number')
    throw new PrintRefused(`${stok.stok_adi}\n${ceviriGetir(texts.noPrice)}`);
  const old = find(eskiDepo, row.liste) ?? (exactly ? undefined : find(eskiDepo));

  const weight = Number(stok[`birim${pntr}_agirlik`]);
  /** Null: it can't be read. */
  const ofList = (liste: string) => {
    const listed = find(depo, liste) ?? find(central, liste);
    return listed ? inUnit(listed) : 0;
  };
  const eskifiyat = (old && inUnit(old)) ?? 0;
  const shown = (price: number) => roundTo(price, userNumber('ondalik_basamak_fiyat'));
  return {
    fiyat,
    eskifiyat,
    indirim_oran:
      shown(eskifiyat) > 0 ? ((shown(eskifiyat) - shown(fiyat)) / shown(eskifiyat)) * 100 : 0,
    fiyat2: ofList(second),
    fiyat3: third === second ? 0 : ofList(third),
    kgfiyat: weight > 0 ? fiyat / weight : fiyat,
    birim2Fiyati: inUnit(row, Number(stok.birim2_katsayi)) || fiyat,
    tarih: row.tarih,
  };
}
