import type { Numeral } from '../base/numbers';
import { Queue } from '../base/queue';
import { SATIR_TIP } from '../domain/enums';
import type { Header } from '../domain/evrak';
import { userNumber } from '../domain/user';
import { ceviriGetir } from '../languages';
import { cachedData } from '../store/referenceCache';
import type { ListedStock } from '../store/stock/documentLookups';
import { BaseDocument } from './document';
import { BLANK_LINE, DEPOZITO_CINS_ID, isDeposit, lineType } from './lines';
import type { DocumentRules } from './rules';
import type { Depozito, DocumentSources } from './sources';
import { texts } from './texts';
import { cariIskontolari, fiyatOlustur, isPriceKnown, netFiyat, unitPrice } from './totals';
import type { DocumentContext, EvrakGirdisi } from './types';
import {
  type CheckResult,
  type Evrak,
  isReturn,
  type PreparedStock,
  type StokItem,
  TICARET_TURU,
} from './types';

/** The returnable containers of a sale, line by line: how many go to the customer, and how many come back. */
export const depozitoHareketleri = <Line extends Pick<StokItem, 'stok_cins_id' | 'miktar'>>(
  evrak: Pick<Evrak, 'normal_iade'> & { stok_listesi: readonly Line[] },
) =>
  evrak.stok_listesi
    .filter(({ stok_cins_id }) => Number(stok_cins_id) === DEPOZITO_CINS_ID)
    .map((line) => {
      const miktar = Math.abs(line.miktar);
      const isBack = line.miktar < 0 || isReturn(evrak);
      return { line, giden: isBack ? 0 : miktar, gelen: isBack ? miktar : 0 };
    });

/** A container's barcode without its leading zeros: older documents may have lost them. */
export const containerKey = (barkod: string): string => barkod.replace(/^0+(?=\d+$)/, '');

/** The price list of a line whose price is missing. */
export const UNPRICED = -1;

/** The kind of line that a stock becomes when it is sold. */
export const soldAs = ({ stok_cins_id }: { stok_cins_id?: number | null }) =>
  stok_cins_id === DEPOZITO_CINS_ID ? SATIR_TIP.DEPOZITO : SATIR_TIP.NORMAL;

const comesBack = (line: StokItem): boolean =>
  lineType(line) === SATIR_TIP.IADE || lineType(line) === SATIR_TIP.DEPOZITO_IADE;

/** By the codes of stocks. */
type ListedPrices = ReadonlyMap<string, ListedStock & { sira_no: number }>;

const codeOf = ({ depozit }: Depozito): string => depozit.stok_kodu ?? '';

export interface SaleRules extends DocumentRules {
  /** Asks how many of each container go with an item, in the order given; nothing: none. */
  howManyDeposits(
    item: string,
    depozitolar: readonly Depozito['depozit'][],
  ): Promise<readonly number[] | undefined>;
}

/**
 * A sale can take goods back among those it sells, and the containers that items are sold in follow
 * them by themselves, as lines right above the item's.
 */
export class SaleDocument<E extends Evrak = Evrak> extends BaseDocument<E> {
  declare readonly rules: SaleRules;
  /** Deposit line to the line of its item. What is stored is the item's count of them. */
  private readonly items = new WeakMap<StokItem, StokItem>();
  /** The newest look-up of each line: the answers of older ones are dropped. */
  private readonly newest = new WeakMap<StokItem, object>();
  private readonly running = new Set<Promise<unknown>>();
  private readonly asking = new Queue();

  constructor(
    evrak: EvrakGirdisi<E>,
    rules: SaleRules,
    context?: DocumentContext,
    sources?: DocumentSources,
  ) {
    super(evrak, rules, context, sources);
    this.readDeposits();
    this.keepPriceList();
  }

  override goOnWith(evrak: Header): void {
    super.goOnWith(evrak);
    this.readDeposits();
    this.keepPriceList();
  }

  private readDeposits(): void {
    this.stok_listesi.forEach((item, at) => {
      const above = this.stok_listesi.slice(Math.max(0, at - (item.depozito_miktar ?? 0)), at);
      for (const line of above.filter(isDeposit)) this.items.set(line, item);
    });
  }

  override _dbToStok(stok: PreparedStock): StokItem {
    return {
      ...super._dbToStok(stok),
      stok_cins_id: stok.stok_cins_id,
      iskonto_cari: 0,
      satir_tip: stok.satir_tip ?? SATIR_TIP.NORMAL,
    };
  }

  override comesAlong(line: StokItem): boolean {
    return this.items.has(line);
  }

  protected override mergeable(line: StokItem, other: StokItem): boolean {
    // A container that came with an item goes with it again: nothing else may be counted on its line.
    return (
      super.mergeable(line, other) && lineType(line) === lineType(other) && !this.comesAlong(other)
    );
  }

  private get isReturn(): boolean {
    return isReturn(this.evrak);
  }

  protected override signed(line: StokItem, miktar: number): number {
    return comesBack(line) && !this.isReturn ? 0 - Math.abs(miktar) : miktar;
  }

  protected override remove(line: StokItem): void {
    this.removeDeposits(line);
    const item = this.items.get(line);
    if (item) item.depozito_miktar = (item.depozito_miktar ?? 0) - 1;
    super.remove(line);
  }

  private removeDeposits(item: StokItem): void {
    const end = this.stok_listesi.indexOf(item);
    let start = end;
    while (start > 0 && this.items.get(this.stok_listesi[start - 1] as StokItem) === item) start--;
    this.stok_listesi.splice(start, end - start);
    item.depozito_miktar = 0;
  }

  protected override async quantityChanged(line: StokItem): Promise<void> {
    if (this.options.depozito_islem_yap) await this.depozitoStokEkle(line);
  }

  /** Completing waits for it, so that no container is missing from what is stored. */
  private async track<T>(work: Promise<T>): Promise<T> {
    this.running.add(work);
    try {
      return await work;
    } finally {
      this.running.delete(work);
    }
  }

  protected override async settled(): Promise<void> {
    while (this.running.size > 0) await Promise.allSettled(this.running);
  }

  // Deposits

  /** Puts the containers that belong to the line's quantity in the place of those it had. */
  depozitoStokEkle(item: StokItem): Promise<void> {
    return this.track(this.replaceDeposits(item));
  }

  /**
   * The containers that must come along; only where there are none, those that the user wants. One
   * question waits for the other: by then a newer scan may have made it needless.
   */
  private async choose(
    found: readonly Depozito[],
    item: string,
    isCurrent = () => true,
  ): Promise<readonly Depozito[]> {
    const mandatory = found.filter(({ miktar }) => miktar >= 0);
    if (mandatory.length > 0 || found.length === 0) return mandatory;
    return this.asking.add(async () => (isCurrent() ? this.askFor(found, item) : []));
  }

  /** Those that the user wants to go along, and how many of each. */
  private async askFor(found: readonly Depozito[], item: string): Promise<readonly Depozito[]> {
    const depozitolar = found.map(({ depozit }) => depozit);
    const counts = await this.rules.howManyDeposits(item, depozitolar);
    return depozitolar
      .map((depozit, n) => ({ depozit, miktar: counts?.[n] ?? 0 }))
      .filter(({ miktar }) => miktar > 0);
  }

  private async replaceDeposits(item: StokItem): Promise<void> {
    const ticket = {};
    this.newest.set(item, ticket);
    const isCurrent = () => this.newest.get(item) === ticket && this.has(item);

    let chosen: readonly Depozito[] = [];
    let listed: ListedPrices = new Map();
    try {
      const { stok_kodu, miktar } = item;
      const found =
        miktar === 0
          ? []
          : await this.sources.depozitolar_getir({ stok_kodu, depo_kodu: this.depo, miktar });
      if (isCurrent()) chosen = await this.choose(found, item.stok_adi, isCurrent);
      listed = await this.chosenPrices(chosen.map(codeOf));
    } finally {
      // Also when the look-up has failed: the old ones belong to another quantity.
      if (isCurrent()) this.setDeposits(item, chosen, listed);
    }
  }

  private setDeposits(
    item: StokItem,
    depozitolar: readonly Depozito[],
    listed: ListedPrices,
  ): void {
    const had = item.depozito_miktar ?? 0;
    this.removeDeposits(item);
    const tip = lineType(item) === SATIR_TIP.IADE ? SATIR_TIP.DEPOZITO_IADE : SATIR_TIP.DEPOZITO;
    // Each goes right above the item, over those before it.
    const lines = depozitolar.map((depozito) => this.depositLine(depozito, tip, listed)).reverse();
    for (const line of lines) this.items.set(line, item);
    this.stok_listesi.splice(this.stok_listesi.indexOf(item), 0, ...lines);
    item.depozito_miktar = lines.length;
    if (had + lines.length > 0) this.dipToplamHesapla();
  }

  /** Containers come back without the goods: those of the item that this barcode belongs to. */
  depozitoIadeCagir(barkod: string): Promise<CheckResult> {
    return this.track(this.takeBackDeposits(barkod));
  }

  private async takeBackDeposits(barkod: string): Promise<CheckResult> {
    const found = await this.sources.depozitolar_getir({ barkod, depo_kodu: this.depo, miktar: 1 });
    if (found.length === 0)
      return { status: false, message: 'Girilen barkoda ait depozito stoku bulunamadı!' };
    const chosen = await this.choose(found, barkod);
    const listed = await this.chosenPrices(chosen.map(codeOf));
    const lines = chosen.map((depozito) =>
      this.depositLine(depozito, SATIR_TIP.DEPOZITO_IADE, listed),
    );
    this.stok_listesi.push(...lines);
    this.dipToplamHesapla(lines);
    return { status: true, message: '' };
  }

  /** Nobody can give a container that comes along what it lacks, and it must not be sold too cheap. */
  protected override tamamlamaKontrol(): CheckResult {
    const unpriced = this.stok_listesi.find(
      (line) => isDeposit(line) && line.fiyat_liste_no === UNPRICED,
    );
    if (!unpriced) return super.tamamlamaKontrol();
    return { status: false, message: `${unpriced.stok_adi}: ${ceviriGetir(texts.priceUnknown)}` };
  }

  private get depo(): Numeral {
    return this.evrak.depoid ?? '';
  }

  private depositLine(
    { depozit, miktar }: Depozito,
    satir_tip: SATIR_TIP,
    listed: ListedPrices,
  ): StokItem {
    const { ticaret_turu } = this.evrak;
    const { toptan_kdv, perakende_kdv } = depozit;
    const wholesale = Number(ticaret_turu) === TICARET_TURU.TOPTAN;
    const line: StokItem = {
      stok_kodu: depozit.stok_kodu ?? '',
      stok_adi: depozit.stok_adi ?? '',
      birimadi: depozit.birim_adi,
      birim_id: depozit.birim_pntr,
      birim_katsayi: 1,
      stok_cins_id: DEPOZITO_CINS_ID,
      depodaki_miktar: this.availableOf(depozit.stok_kodu ?? '', depozit.depodaki_miktar ?? 0),
      fiyat: fiyatOlustur(
        depozit.kdv_dahil,
        ticaret_turu,
        depozit.fiyat ?? 0,
        toptan_kdv,
        perakende_kdv,
      ),
      fiyat_liste_no: depozit.fiyat === null ? UNPRICED : (depozit.sira_no ?? 0),
      vergi_id: (wholesale ? toptan_kdv : perakende_kdv) ?? '',
      doviz_sembol: depozit.doviz_sembol ?? '',
      doviz_cinsi: depozit.doviz_cinsi ?? 0,
      doviz_kuru: depozit.doviz_kuru ?? 1,
      ...BLANK_LINE,
      barkod: depozit.depozito_barkod,
      satir_tip,
    };
    line.miktar = this.signed(line, miktar);
    line.doviz_kuru = this.rateOf(line);
    this.takeListed(line, listed);
    this.satirToplamHesapla(line);
    return line;
  }

  // Price list

  /** Prices the document from another list, and what is added later too. */
  fiyatTanimDegistir(fiyat_tanim_id: Numeral): Promise<void> {
    return this.track(this.switchPriceList(fiyat_tanim_id));
  }

  /** After an interruption too, the chosen list takes the place of the customer's. */
  private keepPriceList(): void {
    const { cari } = this.context;
    const { secilen_fiyat_tanimi } = this.evrak;
    if (cari && secilen_fiyat_tanimi !== undefined) cari.fiyat_liste_no = secilen_fiyat_tanimi;
  }

  private async switchPriceList(fiyat_tanim_id: Numeral): Promise<void> {
    this.evrak.secilen_fiyat_tanimi = fiyat_tanim_id;
    this.keepPriceList();
    // A price without a list was typed by hand or agreed with the customer.
    const listed = this.stok_listesi.filter(
      (line) => line.fiyat_liste_no !== 0 || line.fiyat === 0,
    );
    const codes = (lines: readonly StokItem[]) => lines.map(({ stok_kodu }) => stok_kodu);
    const prices = await this.chosenPrices(codes(listed.filter(isDeposit)), codes(listed));
    if (this.evrak.secilen_fiyat_tanimi !== fiyat_tanim_id) return;

    for (const line of listed) {
      this.takeListed(line, prices);
      this.satirToplamHesapla(line);
    }
    this.dipToplamHesapla();
  }

  /**
   * The prices of the list that was chosen for this sale; none where the customer's own is in use. Containers
   * that it lacks have those of the default list.
   */
  private async chosenPrices(
    containers: readonly string[],
    stok_kodlari = containers,
  ): Promise<ListedPrices> {
    const { secilen_fiyat_tanimi, doviz_id } = this.evrak;
    const prices = new Map<string, ListedStock & { sira_no: number }>();
    if (secilen_fiyat_tanimi === undefined) return prices;
    const take = async (list: Numeral, codes: readonly string[]) => {
      if (codes.length === 0) return;
      const rows = await this.sources.liste_fiyatlari_getir({
        sira_no: list,
        stok_kodlari: [...new Set(codes)],
        depo_kodu: this.depo,
        doviz_id,
      });
      for (const row of rows) prices.set(row.stok_kodu, { ...row, sira_no: Number(list) });
    };
    await take(secilen_fiyat_tanimi, stok_kodlari);
    const others = containers.filter((code) => !prices.has(code));
    await take(cachedData.VARSAYILAN_FIYAT, others);
    return prices;
  }

  /**
   * Gives a line its listed price. Without one, completing stops at it until somebody gives it a price. Nobody
   * can give a container one: it keeps its own.
   */
  private takeListed(line: StokItem, listed: ListedPrices): void {
    const row = listed.get(line.stok_kodu);
    // Its customer's discounts don't count for a container.
    if (row && isPriceKnown(isDeposit(line) ? {} : this.context, row))
      this.reprice(line, row, row.sira_no);
    else if (row || !isDeposit(line)) Object.assign(line, { fiyat: 0, fiyat_liste_no: UNPRICED });
  }

  private reprice(
    line: StokItem,
    row: ListedStock & { fiyat: number },
    fiyat_liste_no: number,
  ): void {
    const { ticaret_turu } = this.evrak;
    const { kdv_dahil, toptan_kdv, perakende_kdv } = row;
    const listed = fiyatOlustur(kdv_dahil, ticaret_turu, row.fiyat, toptan_kdv, perakende_kdv);
    // Who may not see the customer's discounts has them in the prices. Containers have none.
    const hidesDiscounts = userNumber('yetki_iskonto_gozuksun') !== 1 && !isDeposit(line);
    const single = hidesDiscounts ? netFiyat(listed, cariIskontolari(this.context)) : listed;
    line.fiyat = unitPrice(single, line.birim_katsayi);
    const { sembol, doviz_cinsi, doviz_kuru } = row;
    Object.assign(line, { fiyat_liste_no, doviz_sembol: sembol ?? '', doviz_cinsi, doviz_kuru });
    line.doviz_kuru = this.rateOf(line);
  }
}
