import { type Channel, makePubSubContext } from '../base/channel';
import { formatYYYYMMDD, timeOfDay } from '../base/dates';
import { type Numeral, toField } from '../base/numbers';
import { exact, roundToKurus } from '../base/rounding';
import { groupBy } from '../base/rows';
import { generate_evrak_uuid, type Header } from '../domain/evrak';
import { payableInLira } from '../domain/money';
import { givenQuantity } from '../domain/quantity';
import { signOf } from '../domain/stockMoves';
import { userNumber } from '../domain/user';
import { ceviriGetir, type Text } from '../languages';
import { words } from '../languages/words';
import { stocksOfKind } from '../store/stock/documentLookups';
import type { Draft } from './draft';
import {
  acikMiktar,
  ayniSatirMi,
  DEPOZITO_CINS_ID,
  hasOrder,
  hasVariant,
  isLike,
  isOrdered,
  isUnpriced,
  NO_RATES,
  newLine,
  sameItem,
  takesDiscounts,
} from './lines';
import { appliedTo, type Effects, effectsOf, NO_EFFECTS } from './movements';
import {
  AYNIKODLU_STOK_KONTROL_TIP,
  DEPOMIKTAR_KONTROL_TIP,
  type DocumentOptions,
  SIPARISDISI_STOK_KONTROL_TIP,
  SIPARISMIKTAR_KONTROL_TIP,
  withDefaults,
} from './options';
import { documentSources } from './priceSources';
import { fiyatGetir, type PriceRow } from './prices';
import type { DocumentRules } from './rules';
import type { ClosedFor, DocumentSources } from './sources';
import { texts } from './texts';
import { Sums, satirToplamHesapla, vatRateOf } from './totals';
import {
  type CheckResult,
  type DipToplam,
  type DocumentContext,
  type Evrak,
  type EvrakGirdisi,
  ISKONTO_NUMBERS,
  type IskontoOranlari,
  isReturn,
  type KalemBilgileri,
  type PreparedStock,
  type StokDurumu,
  type StokItem,
  TICARET_TURU,
} from './types';
import { withoutWeight } from './weighedBarcodes';

export interface ToplamDegisimi {
  stok_listesi: readonly StokItem[];
  dip_toplam: DipToplam;
  kalem_bilgileri: KalemBilgileri;
  /** The lines that were changed or appended, where nothing else has changed. */
  satirlar?: readonly StokItem[] | undefined;
}

const OK: CheckResult = { status: true, message: '' };
const refuse = (key: Text): CheckResult & { status: false } => ({
  status: false,
  message: ceviriGetir(key),
});

export const UNLOADED =
  'Araç Boşaltma Evraklarında Miktar Kilidi Bulunduğu İçin Daha Fazla Stok Ekleyemezsiniz!';

const CLOSED = {
  satisdursun: texts.closedForSale,
  sipdursun: texts.closedForOrder,
  malkabuldursun: 'Bu stok depoda malkabule kapalıdır!',
} as const satisfies Record<string, Text>;

/**
 * The document that is being made or changed, whatever its kind. It knows its customer's terms and
 * its own rules; nothing about it changes when another customer is picked. A line is its own identity:
 * operations on one that has left the document do nothing, so answers may come late.
 */
export class BaseDocument<E extends Evrak = Evrak> implements Draft<E> {
  readonly evrak: E;
  readonly rules: DocumentRules;
  readonly options: DocumentOptions;
  readonly context: DocumentContext;
  isClosed = false;
  /** Its payments are being taken: nobody would see or pay for goods that were added now. */
  isCollecting = false;
  declare evrakTamamla?: Draft['evrakTamamla'];
  /**
   * There while a payment of it has no outcome: asks for that, before anything changes. Answers with the document
   * that can be changed, if one can; after a payment, what `adds` an item begins the next.
   */
  outcomeFirst?: ((adds: boolean) => Promise<BaseDocument | undefined>) | undefined;
  dip_toplam: DipToplam = { kdv: 0, ara_toplam: 0, yekun: 0, iskonto: 0, iskonto_oran: 0 };
  kalem_bilgileri: KalemBilgileri = { kalem_sayisi: 0, satir_sayisi: 0, birim_detay: {} };

  readonly onDipToplamChanged: Channel<ToplamDegisimi> = makePubSubContext();
  readonly onSatirSil: Channel<{ stok: StokItem; stok_listesi: readonly StokItem[] }> =
    makePubSubContext();
  readonly onSatirMiktarDegistir: Channel<{
    stok: StokItem;
    eski_miktar: number;
    yeni_miktar: number;
  }> = makePubSubContext();
  readonly onSatirGenericHareket: Channel<Record<string, never>> = makePubSubContext();

  protected readonly sources: DocumentSources;
  /** What its stored form has done to stock and balance; a new document has done nothing. */
  readonly applied: Effects;
  private containers: ReadonlySet<string> = new Set();
  private sums: Sums | undefined;

  /** Changes `evrak` in place: what is stored later is the record that was given. */
  constructor(
    evrak: EvrakGirdisi<E>,
    rules: DocumentRules,
    context: DocumentContext = {},
    sources: DocumentSources = documentSources,
  ) {
    this.evrak = Object.assign(evrak, {
      stok_listesi: evrak.stok_listesi ?? [],
      doviz_id: (Number(evrak.doviz_id) === 0 ? undefined : evrak.doviz_id) ?? 1,
      doviz_sembol: evrak.doviz_sembol || 'TL',
      doviz_kuru: Number(evrak.doviz_kuru) || 1,
      uuid: evrak.uuid || generate_evrak_uuid(),
    }) as E;
    this.rules = rules;
    this.options = withDefaults(rules.options);
    this.context = { ...context, cari: context.cari && { ...context.cari } };
    this.sources = sources;

    if (this.stok_listesi.length > 0) this.readLines();
    this.applied = context.isStored ? this.effects() : NO_EFFECTS;
  }

  private readLines(): void {
    this.dipToplamHesapla();
    // Not simply the first line's: containers come to their item without a discount.
    const discounted = this.stok_listesi.find((line) => line.iskonto_oranAraToplam > 0);
    this.dip_toplam.iskonto_oran = discounted?.iskonto_oranAraToplam ?? 0;
  }

  /** Takes over what an interrupted edit had made of it. What its stored form has done stays. */
  goOnWith(evrak: Header): void {
    Object.assign(this.evrak, evrak);
    this.readLines();
  }

  get stok_listesi(): StokItem[] {
    return this.evrak.stok_listesi;
  }

  get total(): number {
    return this.dip_toplam.yekun;
  }

  /** What the customer pays for it, in TL. */
  get payable(): number {
    return payableInLira(this.total, this.evrak.doviz_kuru);
  }

  has(line: StokItem): boolean {
    return this.stok_listesi.includes(line);
  }

  /**
   * What the currency of a line is worth in this document, which may be older than today's rates: what
   * its header says, or another line.
   */
  rateOf(line: Pick<StokItem, 'doviz_sembol' | 'doviz_kuru'>): number {
    const { doviz_sembol, doviz_kuru } = this.evrak;
    if (line.doviz_sembol === doviz_sembol) return Number(doviz_kuru);
    const other = this.stok_listesi.find(
      (it) => it !== line && it.doviz_sembol === line.doviz_sembol,
    );
    return (other ?? line).doviz_kuru;
  }

  /** Lines of an order don't tell whether they are for returnable containers; the item cards do. */
  async readContainers(): Promise<void> {
    this.containers = await stocksOfKind(DEPOZITO_CINS_ID, this.stok_listesi.filter(hasOrder));
  }

  /** Whether the user may price a line. Where the prices of orders are locked, he may if they have none. */
  takesPrice(line: StokItem): boolean {
    const { fiyat_gosterilsin, fiyat_degistirebilsin } = this.options;
    const maySetMissing = isUnpriced(line) && userNumber('yetki_fiyat_degistirme') === 1;
    return fiyat_gosterilsin && (fiyat_degistirebilsin || maySetMissing);
  }

  takesDiscounts(line: Parameters<typeof takesDiscounts>[0] & { stok_kodu: string }): boolean {
    return takesDiscounts(line) && !this.containers.has(line.stok_kodu);
  }

  // Lines

  _dbToStok(stok: PreparedStock): StokItem {
    // Not a spread: each copy would get a shape of its own, and long documents would sum 3 times slower.
    const line = Object.assign(newLine(stok), {
      depodaki_miktar: this.availableOf(stok.stok_kodu, stok.depodaki_miktar),
      doviz_kuru: this.rateOf(stok),
      iskonto_oranAraToplam: this.dip_toplam.iskonto_oran,
    });
    if (this.takesDiscounts(stok)) return line;
    // Its kind goes along, by which it is known when the document is opened again.
    const { stok_cins_id } = stok;
    return Object.assign(line, { ...NO_RATES, iskonto_oranAraToplam: 0, stok_cins_id });
  }

  /** Adds a stock, or its quantity to the line that holds it already. Answers with that line. */
  async satirEkle(stok: PreparedStock, miktar: Numeral): Promise<StokItem> {
    const line = this._dbToStok(stok);
    line.miktar = Number(miktar);
    const found = this.ayniKodluSatirGetir(line);
    if (found) {
      const sum = exact(found.miktar + line.miktar);
      found.stok_sayac = sum > found.miktar ? (found.stok_sayac ?? 0) + 1 : 1;
      // A script may have put its own in place. What comes back is told without its sign.
      await this.satirMiktarDegistir(found, this.signed(found, 1) < 0 ? Math.abs(sum) : sum, true);
      return found;
    }
    this.stok_listesi.push(line);
    this.recompute(line);
    await this.quantityChanged(line);
    return line;
  }

  /** A sum of what was scanned keeps all its grams. */
  async satirMiktarDegistir(line: StokItem, miktar: number, isSum = false): Promise<void> {
    if (!this.has(line)) return;
    await this.setQuantity(line, isSum ? miktar : givenQuantity(miktar, line.miktar));
  }

  private async setQuantity(line: StokItem, miktar: number): Promise<void> {
    const yeni_miktar = this.signed(line, miktar);
    const eski_miktar = line.miktar;
    line.miktar = yeni_miktar;
    this.onSatirMiktarDegistir.publish({ stok: line, eski_miktar, yeni_miktar });
    this.recompute(line);
    await this.quantityChanged(line);
  }

  satirFiyatDegistir(line: StokItem, fiyat: number): void {
    if (!this.has(line)) return;
    if (isUnpriced(line)) line.siparis_fiyatsiz = true;
    Object.assign(line, { fiyat, fiyat_liste_no: 0, doviz_kuru: this.rateOf(line) });
    this.recompute(line);
  }

  /**
   * Whether a delete only takes back what was entered of an order line. Without the line, the next scan would
   * bring another item, at another price, or none where only ordered ones may be added.
   */
  staysOrdered(line: StokItem): boolean {
    // The order may have lost the line, and the document is refused for as long as it names it.
    if (this.context.wasRefused) return false;
    const { siparisdisi_stok_kontrol_tip } = this.options;
    const onlyOrdered = siparisdisi_stok_kontrol_tip === SIPARISDISI_STOK_KONTROL_TIP.EKLEME;
    return hasOrder(line) && (onlyOrdered || line.miktar !== 0);
  }

  satirSil(line: StokItem): void {
    if (!this.has(line)) return;
    if (this.staysOrdered(line)) return void this.setQuantity(line, 0);
    this.remove(line);
    this.onSatirSil.publish({ stok: line, stok_listesi: this.stok_listesi });
    this.dipToplamHesapla();
  }

  /** Rates 1 to 3; the others stay. */
  satirIskontoUygula(line: StokItem, oran1: number, oran2: number, oran3: number): void {
    this.discount(line, { iskonto_oran1: oran1, iskonto_oran2: oran2, iskonto_oran3: oran3 });
  }

  /** All ten rates: one that is not given becomes 0. */
  satirIskontoAlanlariUygula(line: StokItem, oranlar: Partial<IskontoOranlari>): void {
    this.discount(line, { ...NO_RATES, ...oranlar });
  }

  private discount(line: StokItem, rates: Partial<IskontoOranlari>): void {
    if (!this.has(line) || !this.takesDiscounts(line)) return;
    for (const n of ISKONTO_NUMBERS) {
      const rate = rates[`iskonto_oran${n}`];
      if (rate === undefined) continue;
      line[`iskonto_oran${n}`] = rate || 0;
      // The computation passes over a step without a rate: its old amount would stay.
      line[`iskonto${n}`] = 0;
    }
    this.recompute(line);
  }

  satirAciklamaDegistir(line: StokItem, aciklama: string): void {
    if (!this.has(line)) return;
    line.aciklama = aciklama;
    this.publishTotals({ satirlar: [line] });
  }

  barkodDegistir(line: StokItem, barkod: string): void {
    if (!this.has(line) || barkod === line.barkod) return;
    line.barkod = withoutWeight(barkod);
    this.onSatirGenericHareket.publish({});
  }

  /** The line that a new one would be merged into. */
  ayniKodluSatirGetir(line: StokItem): StokItem | undefined {
    if (hasOrder(line)) {
      return this.stok_listesi.find(
        (other) => other.sip_id === line.sip_id && sameItem(line, other),
      );
    }
    if (this.options.aynikodlu_stok_kontrol_tip !== AYNIKODLU_STOK_KONTROL_TIP.EKLE) return;
    // What nobody ordered stands beside the order, which would be exceeded by it.
    return this.stok_listesi.find(
      (other) =>
        !isOrdered(other) && vatRateOf(other) === vatRateOf(line) && this.mergeable(line, other),
    );
  }

  getPredicateByStok(reference: StokItem): (line: StokItem) => boolean {
    return (line) => isLike(reference, line);
  }

  getPredicateByStokIdx(index: number): (line: StokItem) => boolean {
    const reference = this.stok_listesi[index];
    return reference ? this.getPredicateByStok(reference) : () => false;
  }

  readonly ayniSatirMi = ayniSatirMi;

  private matching(reference: StokItem): StokItem[] {
    return this.stok_listesi.filter(this.getPredicateByStok(reference));
  }

  // What a kind can have of its own

  protected mergeable(line: StokItem, other: StokItem): boolean {
    return isLike(line, other);
  }

  /** The quantity with the sign that the line stores it with. */
  protected signed(_line: StokItem, miktar: number): number {
    return miktar;
  }

  /** Follows every change of a quantity; the totals stand already. */
  protected async quantityChanged(_line: StokItem): Promise<void> {}

  /** A container that came with an item, and goes with it. */
  comesAlong(_line: StokItem): boolean {
    return false;
  }

  protected remove(line: StokItem): void {
    this.stok_listesi.splice(this.stok_listesi.indexOf(line), 1);
  }

  // Totals

  satirToplamHesapla(line: StokItem): void {
    satirToplamHesapla(line, this.evrak);
  }

  protected recompute(line: StokItem): void {
    this.satirToplamHesapla(line);
    this.dipToplamHesapla([line]);
  }

  dipToplamHesapla(satirlar?: readonly StokItem[]): void {
    const { stok_listesi } = this;
    const only = satirlar?.length === 1 ? satirlar[0] : undefined;
    // Only an appended line continues the sums: taking one out of them would leave rounding errors.
    if (only && only === stok_listesi.at(-1) && this.sums?.lines === stok_listesi.length - 1) {
      this.sums.add(only);
    } else {
      this.sums = new Sums(this.evrak);
    }
    this.dip_toplam = { ...this.sums.dip_toplam, iskonto_oran: this.dip_toplam.iskonto_oran };
    this.kalem_bilgileri = this.sums.kalem_bilgileri;
    this.publishTotals({ satirlar });
  }

  protected publishTotals(more: Pick<ToplamDegisimi, 'satirlar'>): void {
    const { stok_listesi, dip_toplam, kalem_bilgileri } = this;
    this.onDipToplamChanged.publish({ stok_listesi, dip_toplam, kalem_bilgileri, ...more });
  }

  araToplamIskontoUygula(oran: number): void {
    this.dip_toplam.iskonto_oran = oran;
    for (const line of this.stok_listesi) {
      if (!this.takesDiscounts(line)) continue;
      line.iskonto_oranAraToplam = oran;
      this.satirToplamHesapla(line);
    }
    this.dipToplamHesapla();
  }

  // Prices

  /** The price of a stock on this document, from its customer's list unless another is named. */
  fiyatGetir(
    stok_kodu: string,
    fiyat_liste_no: Numeral | undefined = this.context.cari?.fiyat_liste_no,
  ): Promise<PriceRow | undefined> {
    return fiyatGetir(this.evrak, this.rules.prices, stok_kodu, fiyat_liste_no, this.sources);
  }

  // Orders

  /** Spreads a quantity over the order lines of the same item, this one first; below 0 takes away. */
  async sipMiktarKarsila(line: StokItem, miktar: number): Promise<void> {
    if (miktar === 0 || !this.has(line)) return;
    const direction = Math.sign(miktar);
    let rest = Math.abs(miktar);

    const changed = new Set<StokItem>();
    const put = (target: StokItem, amount: number) => {
      changed.add(target);
      target.miktar = exact(target.miktar + direction * amount);
      this.satirToplamHesapla(target);
    };
    for (const target of [line, ...this.matching(line)]) {
      const room = exact(direction > 0 ? (target.sip_miktar ?? 0) - target.miktar : target.miktar);
      const amount = Math.min(rest, room);
      if (amount <= 0) continue;
      put(target, amount);
      rest = exact(rest - amount);
      if (rest <= 0) break;
    }
    if (rest > 0) put(line, rest);
    this.dipToplamHesapla([...changed]);
    await Promise.all([...changed].map((target) => this.quantityChanged(target)));
  }

  /** What was ordered of the item of this line, or what is entered of it. */
  sipMiktarGetir(line: StokItem, siparis: boolean): number {
    return exact(
      this.matching(line).reduce((sum, { miktar, sip_miktar }) => {
        return sum + (siparis ? (sip_miktar ?? 0) : miktar);
      }, 0),
    );
  }

  sipMiktarGetirBySipId(sip_id: Numeral, siparis: boolean): number | undefined {
    const line = this.stok_listesi.find((other) => other.sip_id === sip_id);
    return line && this.sipMiktarGetir(line, siparis);
  }

  eksikSiparisSatirVarMi(): boolean {
    return this.stok_listesi.some(
      ({ miktar, sip_miktar }) => exact(miktar) < exact(sip_miktar ?? Number.NEGATIVE_INFINITY),
    );
  }

  // Stock

  /** Base units of a stock on the document. */
  stokListeMiktarGetir(stok_kodu: string): number {
    let sum = 0;
    for (const line of this.stok_listesi) {
      if (line.stok_kodu === stok_kodu) sum += line.miktar * line.birim_katsayi;
    }
    return exact(sum);
  }

  /**
   * What the warehouse holds for this document. Its own stored quantities have left the warehouse
   * already and would count against it twice.
   */
  availableOf(stok_kodu: string, depodaki_miktar: number): number {
    return exact(depodaki_miktar - appliedTo(this.applied, this.evrak.depoid, stok_kodu));
  }

  /** `depodaki_miktar` is what the warehouse holds for this document. */
  depoMiktariUygunMu(stok_kodu: string, eklenecek: number, depodaki_miktar: number): boolean {
    return exact(this.stokListeMiktarGetir(stok_kodu) + eklenecek) <= exact(depodaki_miktar);
  }

  /** The warehouse is read anew: others have taken from it since the line was made. */
  private async inWarehouse(stok_kodu: string, depodaki_miktar: number): Promise<number> {
    const { depoid = '' } = this.evrak;
    const figures = await this.sources.stok_miktari_getir(stok_kodu, depoid);
    return figures ? this.availableOf(stok_kodu, figures.miktar) : depodaki_miktar;
  }

  protected get comesIn(): boolean {
    const { stock } = this.rules;
    return typeof stock === 'object' ? signOf(stock, this.evrak) > 0 : isReturn(this.evrak);
  }

  /** Somebody pays for its goods. */
  get isTraded(): boolean {
    return !this.rules.isUnpaid;
  }

  /** Nobody can work out the VAT that it bears here. */
  private lacksVat(line: Parameters<typeof vatRateOf>[0]): boolean {
    const bearsVat = this.isTraded && Number(this.evrak.ticaret_turu) !== TICARET_TURU.TAXFREE;
    return bearsVat && vatRateOf(line) === undefined;
  }

  /** Asked before a stock is added or a line grows. */
  async stokDurumKontrol(durum: StokDurumu): Promise<CheckResult> {
    const { stok, satir, depodaki_miktar, eklenecek_ana_birim_miktar: eklenecek } = durum;
    const { depo_miktar_kontrol_tip } = this.options;
    const { stok_kodu } = satir ?? stok;
    if (this.lacksVat(satir ?? { vergi_id: stok.vergi_pntr })) return refuse(texts.vatUnknown);
    if (this.isTraded && stok?.tmp_girilen_fiyat === '') return refuse(texts.priceUnknown);
    // Nobody is paid for taking goods, whatever an order says.
    if (satir && Number(satir.fiyat) < 0) return refuse(texts.negativePrice);
    let message = '';

    // Only what is added or grows takes from the warehouse, unless the goods come in.
    if (
      depo_miktar_kontrol_tip !== DEPOMIKTAR_KONTROL_TIP.YOK &&
      eklenecek > 0 &&
      !this.comesIn &&
      !this.depoMiktariUygunMu(
        stok_kodu,
        eklenecek,
        await this.inWarehouse(stok_kodu, depodaki_miktar),
      )
    ) {
      if (depo_miktar_kontrol_tip === DEPOMIKTAR_KONTROL_TIP.DURDUR) {
        return refuse(texts.notMoreThanInStock);
      }
      message = ceviriGetir(texts.moreThanInStock);
    }

    if (satir && this.exceedsOrder(satir, eklenecek, durum.is_butun_siparisler)) {
      return refuse(this.rules.aboveOrderText ?? 'Siparişten fazla stok eklenemez!');
    }

    if (stok && this.isUnloaded(stok_kodu, stok.tmp_barkod)) return refuse(UNLOADED);

    const closed = await this.stokDepoKontrol(stok_kodu);
    return closed ? refuse(closed) : { status: true, message };
  }

  /**
   * For a document that was interrupted: others may have taken from the warehouse since. What could not be added now
   * is taken back, the last lines first; what it had taken when it was stored stays. Answers with what the user has
   * to know.
   */
  async checkStockAgain(): Promise<string> {
    const { DURDUR, YOK } = DEPOMIKTAR_KONTROL_TIP;
    // Where nobody can correct it, an unloading is all that there is.
    const { locksQuantities = false } = this.rules;
    const isStrict = locksQuantities || this.options.depo_miktar_kontrol_tip === DURDUR;
    if (this.comesIn || (!isStrict && this.options.depo_miktar_kontrol_tip === YOK)) return '';
    // A container goes with its item, whatever the warehouse says.
    const isChecked = (line: StokItem) => line.miktar > 0 && !this.comesAlong(line);
    const told: string[] = [];
    for (const lines of groupBy(this.stok_listesi.filter(isChecked), 'stok_kodu')) {
      const { stok_kodu, stok_adi, depodaki_miktar } = lines[0] as StokItem;
      const stored = -appliedTo(this.applied, this.evrak.depoid, stok_kodu);
      const there = Math.max(await this.inWarehouse(stok_kodu, depodaki_miktar), stored, 0);
      const taken = this.stokListeMiktarGetir(stok_kodu);
      const isTooLittle = locksQuantities && !this.context.isStored && taken < there;
      if (taken <= there && !isTooLittle) continue;
      if (!isStrict) {
        told.push(`${stok_adi}: ${toField(taken)} > ${toField(there)}`);
        continue;
      }
      await this.lessen(lines.reverse(), exact(taken - there));
      told.push(
        `${stok_adi}: ${toField(taken)} → ${toField(this.stokListeMiktarGetir(stok_kodu))}`,
      );
    }
    const text = ceviriGetir(isStrict ? texts.stockHasChanged : texts.moreThanInStock);
    return told.length > 0 ? [text, ...told].join('\n') : '';
  }

  /** Takes so many base units off these lines, one after the other; below 0 adds them. */
  private async lessen(lines: readonly StokItem[], units: number): Promise<void> {
    let rest = units;
    for (const line of lines) {
      if (rest === 0) return;
      const katsayi = Math.abs(line.birim_katsayi);
      const left = exact(Math.max(line.miktar * katsayi - rest, 0) / katsayi);
      // No part of a box.
      const miktar = katsayi > 1 ? Math.floor(left) : left;
      rest = Math.max(exact(rest - (line.miktar - miktar) * katsayi), 0);
      if (miktar > 0) await this.satirMiktarDegistir(line, miktar, true);
      else this.satirSil(line);
    }
  }

  /**
   * The document takes a stock off its vehicle already: all that there is, and so only once. Where its
   * quantity can be changed, each colour and size comes off by itself.
   */
  isUnloaded(stok_kodu: string, barkod = ''): boolean {
    const { isUnloading, locksQuantities } = this.rules;
    return (
      isUnloading === true &&
      this.stok_listesi.some(
        (line) =>
          line.stok_kodu === stok_kodu &&
          (locksQuantities || !hasVariant(line) || line.barkod === barkod),
      )
    );
  }

  /** Why the warehouse is closed to a stock. Only its first quantity on the document is asked about. */
  private async stokDepoKontrol(stok_kodu: string): Promise<Text | undefined> {
    const { stoppedBy } = this.rules;
    if (!stoppedBy || this.stokListeMiktarGetir(stok_kodu) !== 0) return undefined;
    const row = await this.sources.depo_durum_kontrol_et(stok_kodu, this.evrak.depoid ?? '');
    return row && this.closedBy(row);
  }

  /** Why a warehouse is closed to a stock, by what it says of it. */
  closedBy(row: ClosedFor): Text | undefined {
    const { stoppedBy } = this.rules;
    if (!stoppedBy) return undefined;
    if (Number(row[stoppedBy]) === 1) return CLOSED[stoppedBy];
    // Despite its name, this text in the column closes the stock; a number there says nothing.
    return row.stok_aktif === 'true' ? texts.notUsable : undefined;
  }

  private exceedsOrder(satir: StokItem, eklenecek: number, is_butun_siparisler: boolean): boolean {
    if (this.options.siparismiktar_kontrol_tip !== SIPARISMIKTAR_KONTROL_TIP.DURDUR) return false;
    if (!hasOrder(satir)) return false;
    // A script may ask with a copy, and the order may have been reloaded meanwhile.
    const line = this.stok_listesi.find(({ sip_id }) => sip_id === satir.sip_id);
    if (!line) return false;
    const lines = is_butun_siparisler ? this.matching(line) : [line];
    const open = lines.reduce((sum, it) => sum + acikMiktar(it), 0);
    return eklenecek > exact(open * satir.birim_katsayi);
  }

  // Storing

  effects(): Effects {
    return effectsOf(this.evrak, this.rules, this.payable);
  }

  async finish(): Promise<CheckResult> {
    await this.settled();
    const checked = this.tamamlamaKontrol();
    if (checked.status) this.stampTime();
    return checked;
  }

  /** Waits for what still belongs to changes already made. */
  protected async settled(): Promise<void> {}

  protected tamamlamaKontrol(): CheckResult {
    const { mayBeEmpty, checksZeroPrices } = this.rules;
    const lines = this.stok_listesi;
    if (!mayBeEmpty && lines.every((line) => line.miktar === 0)) return refuse(texts.nothingToSave);
    if (
      checksZeroPrices &&
      !this.options.sifir_fiyat_girebilir &&
      lines.some((line) => line.miktar > 0 && line.fiyat === 0)
    ) {
      return refuse(words.zeroPrice);
    }
    // From a script, an order or an older version: no dialog takes such rates.
    const overgiven = lines.find(
      ({ satir_fiyati = 0, miktar }) => roundToKurus(satir_fiyati) * miktar < 0,
    );
    if (overgiven) {
      return {
        status: false,
        message: `${overgiven.stok_adi}: ${ceviriGetir(texts.discountedBelowZero)}`,
      };
    }
    const untaxed = lines.find((line) => line.miktar !== 0 && this.lacksVat(line));
    if (!untaxed) return OK;
    return { status: false, message: `${untaxed.stok_adi}: ${ceviriGetir(texts.vatUnknown)}` };
  }

  protected stampTime(): void {
    const now = new Date();
    const { evrak_tarihi = '' } = this.evrak;
    // The time of an edit would not go with the day of the document.
    if (this.context.isStored && !evrak_tarihi.startsWith(formatYYYYMMDD(now))) return;
    const time = timeOfDay(now);
    this.evrak.evrak_saat = time;
    for (const field of ['evrak_tarihi', 'belge_tarihi'] as const) {
      const date = this.evrak[field];
      if (date) this.evrak[field] = date.split(/\s/, 1)[0] + time;
    }
  }
}
