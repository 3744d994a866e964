import type { Numeral } from '../../base/numbers';
import { exact } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import { BLANK_LINE, withholdingOf } from '../../document/lines';
import { ISKONTO_NUMBERS, type StokItem } from '../../document/types';
import { userNumber, vergi_bilgileri } from '../../domain/user';
import { renk_beden_bilgileri_getir } from '../../entry/line/variants';
import { ceviriGetir } from '../../languages';
import { cachedData } from '../../store/referenceCache';
import {
  depo_miktarlari_getir,
  renk_bedenleri_getir,
  tevkifatlari_getir,
} from '../../store/stock/documentLookups';
import {
  type BranchLine,
  customerOrderRows,
  type OrderNumbers,
  online_sube_siparis_detaylar,
  online_teklif_detaylar,
  supplierOrderRows,
  type TradeLine,
} from '../../sync/online/orderLines';
import { waitForRows } from '../../templates/sync/onlineOrders';
import { covered } from '../../ui/waiting';
import { CANCELLED, type Refusal } from '../kind';
import { texts } from './texts';

/** The lines of orders as those of a document. Undefined: the user has been told why there are none. */
export type OrderLines = (orders: OrderNumbers, depoid: Numeral) => Promise<StokItem[] | undefined>;

/** Gives a new document the lines of the orders that its header names. */
export async function fillFromOrders(
  draft: BaseDocument,
  linesOf: OrderLines,
): Promise<Refusal | undefined> {
  const { siparis_seri_no = [], siparis_sira_no = [], depoid = '' } = draft.evrak;
  const lines = await covered(() => linesOf({ siparis_seri_no, siparis_sira_no }, depoid));
  if (!lines) return CANCELLED;
  // Cancelled, or delivered by somebody else, since they were listed. A branch confirms what was never shipped, too.
  if (!lines.some((line) => (line.asil_sip_miktar ?? line.sip_miktar ?? 0) > 0)) {
    return { refused: ceviriGetir(texts.noLongerOpen) };
  }
  draft.evrak.stok_listesi = [];
  for (const line of lines) {
    // That of the lines before it: each order may have come with a rate of its own.
    line.doviz_kuru = draft.rateOf(line);
    draft.stok_listesi.push(line);
  }
  await draft.readContainers();
  draft.dipToplamHesapla();
  return undefined;
}

const untouched = ({ siparis_seri_no, siparis_sira_no }: OrderNumbers) => ({
  ...BLANK_LINE,
  sip_seri_no: siparis_seri_no,
  sip_sira_no: siparis_sira_no,
});

type Currency = Pick<TradeLine, 'doviz_cinsi' | 'doviz_kuru'>;

/** One that the device doesn't know goes by its number: as lira, its price would lose its rate. */
function currencySymbol({ doviz_cinsi, doviz_kuru }: Currency): string {
  const known = cachedData.DOVIZ.find((row) => String(row.kur_no) === String(doviz_cinsi));
  return known?.sembol ?? (doviz_kuru === 1 ? 'TL' : String(doviz_cinsi));
}

type Variant = Pick<TradeLine, 'renk_kodu' | 'beden_kodu' | 'renk_id' | 'beden_id'>;

/** The device's own quantities count: they include the documents that the server has not got yet. */
async function withFigures<Row extends Variant & Pick<StokItem, 'stok_kodu' | 'depodaki_miktar'>>(
  rows: readonly Row[],
  depoid: Numeral,
) {
  const stock = await depo_miktarlari_getir(
    depoid,
    rows.map(({ stok_kodu }) => stok_kodu),
  );
  return rows.map((row) => ({
    ...row,
    depodaki_miktar: stock.get(row.stok_kodu) ?? row.depodaki_miktar,
    ...renk_beden_bilgileri_getir(row.renk_kodu, row.beden_kodu, row.renk_id, row.beden_id),
  }));
}

export async function tradeLines(
  rows: readonly TradeLine[] | undefined,
  orders: OrderNumbers,
  depoid: Numeral,
): Promise<StokItem[] | undefined> {
  if (!rows) return undefined;
  const blank = untouched(orders);
  // The office's rows don't tell it.
  const withheld = await tevkifatlari_getir(rows.map(({ stok_kodu }) => stok_kodu));
  return (await withFigures(rows, depoid)).map(({ ordered, delivered, ...row }) => ({
    ...blank,
    ...row,
    ...withholdingOf(withheld.get(row.stok_kodu)),
    sip_miktar: exact(ordered - delivered),
    doviz_sembol: currencySymbol(row),
  }));
}

export const supplierOrderLines: OrderLines = async (orders, depoid) =>
  tradeLines(await waitForRows(() => supplierOrderRows(orders)), orders, depoid);

export const quotationLines: OrderLines = async (orders, depoid) =>
  tradeLines(await waitForRows(() => online_teklif_detaylar(orders)), orders, depoid);

export const customerOrderLines: OrderLines = async (orders, depoid) => {
  const keepsDiscounts = userNumber('yetki_sart_iskonto_degistirme') === 0;
  const rows = (await waitForRows(() => customerOrderRows(orders)))?.map(
    ({ discountFlag, ...row }) => ({
      ...row,
      iskonto_yapilamaz:
        ['0', 'false'].includes(discountFlag) ||
        (keepsDiscounts && ISKONTO_NUMBERS.some((n) => row[`iskonto_oran${n}`] > 0)),
    }),
  );
  return tradeLines(rows, orders, depoid);
};

/** The lowest id with this rate. */
const vatId = (rate: number): Numeral =>
  Object.keys(vergi_bilgileri).find((id) => Number(vergi_bilgileri[id]) === rate) ?? 0;

type Quantities = Pick<StokItem, 'sip_miktar' | 'asil_sip_miktar'>;

/** Of branch orders. A row for which `quantities` has none is left out. */
const branchLines =
  (quantities: (row: BranchLine) => Quantities | false): OrderLines =>
  async (orders, depoid) => {
    const rows = await waitForRows(() => online_sube_siparis_detaylar(orders));
    if (!rows) return undefined;
    const variants = await renk_bedenleri_getir(rows);
    const named = rows.map((row, n) => ({ ...row, ...(variants[n] as Variant) }));
    const blank = { ...untouched(orders), doviz_cinsi: 0, doviz_kuru: 1, doviz_sembol: 'TL' };
    return (await withFigures(named, depoid)).flatMap((row) => {
      const { ordered: _ordered, delivered: _delivered, kdv, ...line } = row;
      const own = quantities(row);
      return own ? { ...blank, ...line, ...own, vergi_id: vatId(kdv) } : [];
    });
  };

export const linesToShip = branchLines(({ ordered, delivered }) => {
  const sip_miktar = exact(ordered - delivered);
  return sip_miktar > 0 && { sip_miktar };
});

/** No more can be accepted than was shipped. */
export const linesToAccept = branchLines(
  ({ ordered, delivered }) =>
    ordered > 0 && { asil_sip_miktar: ordered, sip_miktar: exact(delivered) },
);
