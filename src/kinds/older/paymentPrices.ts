import { isNumeric } from '../../base/numbers';
import { exact } from '../../base/rounding';
import type { CollectedSaleDocument } from '../../document/collectedSale';
import { isPriceKnown, satirToplamHesapla } from '../../document/totals';
import type { StokItem } from '../../document/types';
import { stokFiyatDuzenle } from '../../entry/line/linePrice';
import { cachedData } from '../../store/referenceCache';
import { liste_fiyatlari_getir } from '../../store/stock/documentLookups';

type LinePrice = Pick<
  StokItem,
  'fiyat' | 'fiyat_liste_no' | 'doviz_sembol' | 'doviz_cinsi' | 'doviz_kuru'
>;

type PriceList = (typeof cachedData.FIYAT_TANIMLARI)[number];

/** The code of a payment kind, or the customer's own price list. */
export type Group = number | 'default';

/** What the lines of a sale cost by each kind of payment, and the switching between these prices. */
class PaymentPrices {
  /** In the order of their priority. */
  readonly glb_satis_kirilim = new Map<Group, Map<StokItem, LinePrice>>();
  /** What the lines cost before a payment kind priced them. */
  private readonly before = new WeakMap<StokItem, LinePrice>();

  constructor(private readonly document: CollectedSaleDocument) {}

  /** What a price list is for: the customer, a kind of payment, or neither. */
  private groupOf({ id, fiyat_tanim_eslestirme: kind }: PriceList): Group | undefined {
    const own = Number(this.document.context.cari?.fiyat_liste_no) || cachedData.VARSAYILAN_FIYAT;
    if (Number(id) === Number(own)) return 'default';
    return isNumeric(kind) && Number(kind) >= 0 ? Number(kind) : undefined;
  }

  /** Of each stock, the first line whose price came from a list takes part. */
  async debug_butun_fiyat_kirilimlarini_getir(): Promise<void> {
    const { document, glb_satis_kirilim: table } = this;
    const { evrak, stok_listesi } = document;
    const listed = stok_listesi.filter((line) => line.fiyat_liste_no !== 0);
    const lines = new Map(listed.toReversed().map((line) => [line.stok_kodu, line]));
    const lists = cachedData.FIYAT_TANIMLARI.toSorted((a, b) => Number(a.sira) - Number(b.sira));
    table.clear();

    const loaded = await Promise.all(
      lists.map(async (list) => {
        const sira_no = Number(list.id);
        const group = this.groupOf(list);
        if (group === undefined) return [];
        const rows = await liste_fiyatlari_getir({
          sira_no,
          stok_kodlari: [...lines.keys()],
          depo_kodu: evrak.depoid ?? '',
          doviz_id: evrak.doviz_id,
        });
        return rows
          .filter((row) => isPriceKnown(document.context, row))
          .map((row) => ({ group, sira_no, row }));
      }),
    );
    for (const { group, sira_no, row } of loaded.flat()) {
      const line = lines.get(row.stok_kodu);
      const prices = table.get(group) ?? new Map<StokItem, LinePrice>();
      if (!line || prices.has(line)) continue;
      const { fiyat, sembol, doviz_cinsi, doviz_kuru } = stokFiyatDuzenle(
        document,
        { ...line, ...row },
        row,
      );
      prices.set(line, {
        fiyat: exact(fiyat * line.birim_katsayi),
        fiyat_liste_no: sira_no,
        doviz_sembol: sembol,
        doviz_cinsi,
        doviz_kuru,
      });
      table.set(group, prices);
    }
    this.rememberPrices(lines.values());
    // An edit begins without its payments, and with the prices that went with them.
    if (document.islem_listesi.length === 0) this.stok_fiyatlari_tanima_gore_guncelle('default');
  }

  /** Where a line goes back to: what it costs now, unless that is a payment kind's price already. */
  private rememberPrices(lines: Iterable<StokItem>): void {
    const listed = this.glb_satis_kirilim.get('default');
    const own = new Map<StokItem, LinePrice>();
    for (const line of lines) {
      const { fiyat, fiyat_liste_no, doviz_sembol, doviz_cinsi, doviz_kuru } = line;
      const current = { fiyat, fiyat_liste_no, doviz_sembol, doviz_cinsi, doviz_kuru };
      const list = cachedData.FIYAT_TANIMLARI.find(({ id }) => Number(id) === fiyat_liste_no);
      const isSwitched = list !== undefined && typeof this.groupOf(list) === 'number';
      const price = isSwitched ? (this.before.get(line) ?? listed?.get(line) ?? current) : current;
      this.before.set(line, price);
      own.set(line, price);
    }
    this.glb_satis_kirilim.set('default', own);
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
    for (const line of lines) {
      const prices = groups.map((group) => this.glb_satis_kirilim.get(group)?.get(line));
      Object.assign(line, prices.find(Boolean));
      line.doviz_kuru = this.document.rateOf(line);
      satirToplamHesapla(line, this.document.evrak);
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
