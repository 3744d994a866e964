import { isNumeric } from '../../base/numbers';
import type { CollectedSaleDocument } from '../../document/collectedSale';
import type { PriceRow } from '../../document/prices';
import { UNPRICED } from '../../document/sale';
import { isPriceKnown, unitPrice } from '../../document/totals';
import type { StokItem } from '../../document/types';
import { stokFiyatDuzenle } from '../../entry/line/linePrice';
import { cachedData } from '../../store/referenceCache';
import { liste_fiyatlari_getir } from '../../store/stock/documentLookups';

type LinePrice = Pick<
  StokItem,
  'fiyat' | 'fiyat_liste_no' | 'doviz_sembol' | 'doviz_cinsi' | 'doviz_kuru'
>;

type PriceList = (typeof cachedData.FIYAT_TANIMLARI)[number];

/** The code of a payment kind, or what the lines cost without one. */
export type Group = number | 'default';

const priceOf = (line: StokItem): LinePrice => {
  const { fiyat, fiyat_liste_no, doviz_sembol, doviz_cinsi, doviz_kuru } = line;
  return { fiyat, fiyat_liste_no, doviz_sembol, doviz_cinsi, doviz_kuru };
};

/** What the lines of a sale cost by each kind of payment, and the switching between these prices. */
class PaymentPrices {
  /** In the order of their priority. */
  readonly glb_satis_kirilim = new Map<Group, Map<StokItem, LinePrice>>();
  /** What the lines cost before a payment kind priced them. */
  private readonly before = new WeakMap<StokItem, LinePrice>();

  constructor(private readonly document: CollectedSaleDocument) {}

  /** The kind of payment that a price list is for; undefined for the customer's own and for all others. */
  private paidBy({ id, fiyat_tanim_eslestirme: kind }: PriceList): number | undefined {
    const own = Number(this.document.context.cari?.fiyat_liste_no) || cachedData.VARSAYILAN_FIYAT;
    if (Number(id) === Number(own)) return undefined;
    return isNumeric(kind) && Number(kind) >= 0 ? Number(kind) : undefined;
  }

  /** Of each stock, the first line whose price came from a list takes part. */
  async debug_butun_fiyat_kirilimlarini_getir(): Promise<void> {
    const { document, glb_satis_kirilim: table } = this;
    const { evrak, stok_listesi } = document;
    const listed = stok_listesi.filter((line) => line.fiyat_liste_no !== 0);
    const lines = new Map(listed.toReversed().map((line) => [line.stok_kodu, line]));
    const lists = cachedData.FIYAT_TANIMLARI.toSorted((a, b) => Number(a.sira) - Number(b.sira));
    const { isStored } = document.context;
    const isReopened = !table.has('default') && (isStored || document.islem_listesi.length > 0);
    table.clear();

    const loaded = await Promise.all(
      lists.map(async (list) => {
        const sira_no = Number(list.id);
        const kind = this.paidBy(list);
        if (kind === undefined) return [];
        const rows = await liste_fiyatlari_getir({
          sira_no,
          stok_kodlari: [...lines.keys()],
          depo_kodu: evrak.depoid ?? '',
          doviz_id: evrak.doviz_id,
        });
        return rows.map((row) => ({ kind, row: { ...row, sira_no } }));
      }),
    );
    for (const { kind, row } of loaded.flat()) {
      const line = lines.get(row.stok_kodu);
      const prices = table.get(kind) ?? new Map<StokItem, LinePrice>();
      if (!line || prices.has(line)) continue;
      // Completing stops at it until somebody gives it a price.
      const unpriced = { ...priceOf(line), fiyat: 0, fiyat_liste_no: UNPRICED };
      const isKnown = isPriceKnown(document.context, row);
      prices.set(line, isKnown ? this.inLine(line, row) : unpriced);
      table.set(kind, prices);
    }
    const own = await Promise.all(
      [...lines.values()].map(
        async (line) => [line, await this.ownPrice(line, isReopened === true)] as const,
      ),
    );
    table.set('default', new Map(own));
    // An edit begins without its payments, and with the prices that went with them.
    if (document.islem_listesi.length === 0) this.stok_fiyatlari_tanima_gore_guncelle('default');
  }

  /** What a price row comes to for the line. */
  private inLine(line: StokItem, row: PriceRow): LinePrice {
    const vergi_id = Number(line.vergi_id);
    const vat = { toptan_kdv: vergi_id, perakende_kdv: vergi_id };
    const price = stokFiyatDuzenle(this.document, { ...line, ...vat }, row);
    return {
      fiyat: unitPrice(price.fiyat, line.birim_katsayi),
      fiyat_liste_no: price.sira_no,
      doviz_sembol: price.sembol,
      doviz_cinsi: price.doviz_cinsi,
      doviz_kuru: price.doviz_kuru,
    };
  }

  /** Where a line goes back to. What was stored with its payments has lost the price that it had before. */
  private async ownPrice(line: StokItem, isReopened: boolean): Promise<LinePrice> {
    const list = cachedData.FIYAT_TANIMLARI.find(({ id }) => Number(id) === line.fiyat_liste_no);
    const isLost = isReopened && list && this.paidBy(list) !== undefined;
    const row = isLost && (await this.document.fiyatGetir(line.stok_kodu));
    return row && isPriceKnown(this.document.context, row)
      ? this.inLine(line, row)
      : (this.before.get(line) ?? priceOf(line));
  }

  /** A kind of payment was chosen. Its prices hold unless one of higher priority is paid. */
  debug_stoklari_guncelle(tip: number): void {
    const first = [...this.glb_satis_kirilim.keys()].find((it) => it === tip || this.isPaid(it));
    if (first === tip) this.stok_fiyatlari_tanima_gore_guncelle(tip);
  }

  /** An entry was cancelled or deleted: with the last of its kind, that kind's prices go. */
  kasa_hareket_vazgec(tip: number): void {
    const table = this.glb_satis_kirilim;
    const priced = table.get(tip);
    if (!priced || this.isPaid(tip)) return;
    const paid = [...table.keys()].filter((group) => this.isPaid(group));
    const lines = paid.length > 0 ? priced.keys() : (table.get('default')?.keys() ?? []);
    this.apply(lines, [...paid, 'default']);
  }

  stok_fiyatlari_tanima_gore_guncelle(group: Group): void {
    this.apply(this.glb_satis_kirilim.get(group)?.keys() ?? [], [group]);
  }

  private isPaid(group: Group): boolean {
    return this.document.islem_listesi.some(({ cinsi }) => cinsi === group);
  }

  /** Each line takes its price from the first of the groups that has one. */
  private apply(lines: Iterable<StokItem>, groups: readonly Group[]): void {
    const table = this.glb_satis_kirilim;
    for (const line of lines) {
      const group = groups.find((it) => table.get(it)?.has(line));
      if (group === undefined || group === 'default') this.before.delete(line);
      else if (!this.before.has(line)) this.before.set(line, priceOf(line));
      if (group !== undefined) Object.assign(line, table.get(group)?.get(line));
      line.doviz_kuru = this.document.rateOf(line);
      this.document.satirToplamHesapla(line);
    }
    this.document.dipToplamHesapla();
  }
}

const tables = new WeakMap<CollectedSaleDocument, PaymentPrices>();

export function pricesOf(document: CollectedSaleDocument): PaymentPrices {
  const prices = tables.get(document) ?? new PaymentPrices(document);
  tables.set(document, prices);
  return prices;
}
