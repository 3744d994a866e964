import type { Numeral } from '../../base/numbers';
import { fixed, fromField, toField } from '../../base/numbers';
import { roundTo } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import { isUnpriced } from '../../document/lines';
import { isPriceKnown } from '../../document/totals';
import { readQuantity } from '../../domain/quantity';
import { userNumber } from '../../domain/user';
import { satis_fiyati_getir } from '../../store/prices/prices';
import { cachedData } from '../../store/referenceCache';
import { birimGetir, type EntryStock, type SatirAlanlari } from './lineEntry';
import { type StokFiyat, stokFiyatDuzenle } from './linePrice';
import type { BarkodGirdisi, SiparisGirdisi, StokListeBilgileri } from './variants';

const fiyatMetni = (fiyat: number): string =>
  toField(fixed(fiyat, userNumber('ondalik_basamak_fiyat')));

/** Who may only scan sees no quantity. */
export const asksQuantity = (): boolean => userNumber('yetki_sadece_barkodla_stok') === 0;

const miktarMetni = (miktar: number): string => toField(miktar || (asksQuantity() ? 0 : 1));

export type Currency = Pick<StokFiyat, 'sembol' | 'doviz_cinsi' | 'doviz_kuru'>;

/** The fields of the line popup, and how they depend on each other. */
abstract class SatirFormu<Girdi extends { barkod: string }> {
  miktar = '';
  fiyat = '';
  aciklama = '';
  barkod = '';
  iade = false;
  /** The price in the field is the user's, not the one that was found. */
  protected fiyatYazildi = false;

  constructor(
    protected readonly bilgiler: StokListeBilgileri<Girdi>,
    public birim: string,
  ) {}

  get birimler(): string[] {
    return [...this.bilgiler.keys()];
  }

  /** The default of the chosen unit. */
  get girdi(): Girdi | undefined {
    return this.bilgiler.get(this.birim)?.[0];
  }

  fiyatYaz(text: string): void {
    this.fiyat = text;
    this.fiyatYazildi = text.trim() !== '';
  }

  /** A weight keeps the grams that its label has. */
  miktarYaz(miktar: number): void {
    this.miktar = miktarMetni(miktar);
  }

  protected get yazilanFiyat(): string {
    return fromField(this.fiyat, userNumber('ondalik_basamak_fiyat'));
  }

  /** Takes a price from the analysis, which is that of a base unit. */
  abstract fiyatSec(fiyat: string, doviz: Currency): void;

  birimDegistir(birim: string): void {
    this.birim = birim;
    this.barkod = this.girdi?.barkod ?? '';
  }

  alanlar(): SatirAlanlari {
    const { birim, aciklama, barkod, iade } = this;
    // Without its sign, as in the dialog that changes it later: nobody is paid for taking goods.
    const fiyat = this.fiyatYazildi ? this.yazilanFiyat.replace(/^-/, '') : '';
    return { birim, aciklama, barkod, iade, miktar: readQuantity(this.miktar), fiyat };
  }
}

/** A line for open order lines: each unit brings its quantity and its price. */
export class SiparisFormu extends SatirFormu<SiparisGirdisi> {
  /** Of a price that was taken from the analysis. */
  private secilenDoviz: Currency | undefined;

  constructor(bilgiler: StokListeBilgileri<SiparisGirdisi>, birim: string) {
    super(bilgiler, birim);
    this.birimDegistir(birim);
  }

  override birimDegistir(birim: string): void {
    super.birimDegistir(birim);
    this.miktarYaz(this.girdi?.bekleyen_miktar ?? 0);
    this.fiyat = fiyatMetni(this.girdi?.fiyat ?? 0);
    this.fiyatYazildi = false;
    this.secilenDoviz = undefined;
  }

  /** The currency of the price in the field: that of the order, unless another was taken. */
  get doviz(): Currency | undefined {
    if (this.secilenDoviz || !this.girdi) return this.secilenDoviz;
    const { doviz_sembol: sembol, doviz_cinsi, doviz_kuru } = this.girdi.satir;
    return { sembol, doviz_cinsi, doviz_kuru };
  }

  fiyatSec(fiyat: string, doviz: Currency): void {
    this.secilenDoviz = doviz;
    const katsayi = Math.abs(this.girdi?.satir.birim_katsayi ?? 1);
    this.fiyatYaz(fiyatMetni(Number(fiyat) * katsayi));
  }

  /**
   * The order lines of the chosen unit that have this price; without one, the default. That takes any price if it was
   * ordered without one.
   */
  fiyattaki(fiyat: string): SiparisGirdisi | undefined {
    if (fiyat === '') return this.girdi;
    const secilen = this.secilenDoviz;
    const offered = (this.bilgiler.get(this.birim) ?? []).filter(
      ({ satir }) => !secilen || String(satir.doviz_cinsi) === String(secilen.doviz_cinsi),
    );
    const typed = Number(fiyat);
    // An order's price may have more decimals than the field shows of it.
    const shown = (price: number) => roundTo(price, userNumber('ondalik_basamak_fiyat'));
    return (
      offered.find((girdi) => girdi.fiyat === typed) ??
      offered.find((girdi) => shown(girdi.fiyat) === typed) ??
      offered.find((girdi) => girdi === this.girdi && isUnpriced(girdi.satir))
    );
  }
}

/** A new line: its price follows it through units, currencies and price lists. */
export class StokFormu extends SatirFormu<BarkodGirdisi> {
  /** Of a base unit. Not rounded, so that from kilogram to gram and back is the same price. */
  private anaBirimFiyati: number;
  /** The price list that is chosen; empty while none is. */
  fiyat_tanimi: Numeral;
  /** Base units that the line takes, whatever its unit, and as what they stand in the field. */
  private hepsi: { miktar: number; metin: string } | undefined;
  private sorgu: Promise<void> | undefined;

  constructor(
    private readonly document: BaseDocument,
    private readonly stok: EntryStock,
    public stok_fiyat: StokFiyat,
    bilgiler: StokListeBilgileri<BarkodGirdisi>,
    birim: string,
  ) {
    super(bilgiler, birim);
    this.anaBirimFiyati = stok_fiyat.fiyat;
    const liste_no = String(stok_fiyat.sira_no || document.context.cari?.fiyat_liste_no);
    this.fiyat_tanimi =
      cachedData.FIYAT_TANIMLARI.find(({ id }) => String(id) === liste_no)?.id ?? '';
    this.birimDegistir(birim);
  }

  private get katsayi(): number {
    return birimGetir(this.stok, this.birim).katsayi;
  }

  private fiyatGoster(): void {
    this.fiyat = fiyatMetni(this.anaBirimFiyati * this.katsayi);
  }

  override fiyatYaz(text: string): void {
    super.fiyatYaz(text);
    this.anaBirimFiyati = this.fiyatYazildi
      ? (Number(this.yazilanFiyat) || 0) / this.katsayi
      : this.stok_fiyat.fiyat;
    // A price that is still being looked up comes too late.
    this.sorgu = undefined;
  }

  override birimDegistir(birim: string): void {
    super.birimDegistir(birim);
    this.fiyatGoster();
    if (this.hepsi) this.hepsiniAl(this.hepsi.miktar);
  }

  fiyatSec(fiyat: string, doviz: Currency): void {
    this.sorgu = undefined;
    const secilen = { ...doviz, fiyat: Number(fiyat), sira_no: 0, isUnread: false };
    this.fiyatla({ ...this.stok_fiyat, ...secilen });
  }

  /** Takes all that there is, in any unit. */
  hepsiniAl(anaBirimMiktari: number): void {
    this.miktar = toField(roundTo(anaBirimMiktari / this.katsayi, 4));
    this.hepsi = { miktar: anaBirimMiktari, metin: this.miktar };
  }

  override alanlar(): SatirAlanlari {
    const alanlar = super.alanlar();
    // 116 pieces are no round number of boxes: none of them may be left behind.
    return this.hepsi?.metin === this.miktar
      ? { ...alanlar, miktar: String(this.hepsi.miktar / this.katsayi) }
      : alanlar;
  }

  /** Whether the price lists can be chosen from. */
  get fiyatTanimiSecilir(): boolean {
    return (
      this.document.rules.switchesPriceList === true &&
      userNumber('yetki_stok_fliste_degistir') === 1
    );
  }

  fiyatTanimiDegistir(id: Numeral): Promise<void> {
    this.fiyat_tanimi = id;
    return this.yenidenFiyatla();
  }

  dovizDegistir(kur_no: Numeral): Promise<void> {
    const doviz = cachedData.DOVIZ.find((row) => String(row.kur_no) === String(kur_no));
    if (doviz?.carpan) {
      this.stok_fiyat = {
        ...this.stok_fiyat,
        sembol: doviz.sembol ?? '',
        doviz_cinsi: doviz.kur_no ?? kur_no,
        doviz_kuru: doviz.carpan,
      };
    }
    return this.yenidenFiyatla();
  }

  private fiyatla(stok_fiyat: StokFiyat): void {
    this.stok_fiyat = stok_fiyat;
    this.anaBirimFiyati = stok_fiyat.fiyat;
    this.fiyatYazildi = false;
    this.fiyatGoster();
  }

  /** Takes the price of the chosen list in the chosen currency; without one the price is 0. */
  private yenidenFiyatla(): Promise<void> {
    // Without an answer nobody knows it.
    this.fiyatla({ ...this.stok_fiyat, fiyat: 0, sira_no: 0, isUnread: true });
    const sorgu = this.listedekiFiyat().then((row) => {
      if (this.sorgu !== sorgu) return;
      if (!row) this.stok_fiyat = { ...this.stok_fiyat, isUnread: false };
      else if (isPriceKnown(this.document.context, row))
        this.fiyatla(stokFiyatDuzenle(this.document, this.stok, row));
    });
    this.sorgu = sorgu;
    return sorgu;
  }

  private async listedekiFiyat() {
    const sorgu = {
      stok_kodu: this.stok.stok_kodu ?? '',
      depo_kodu: this.document.evrak.depoid,
      doviz_listesi: [this.stok_fiyat.doviz_cinsi],
    };
    const row = await satis_fiyati_getir({ ...sorgu, sira_no: this.fiyat_tanimi });
    // Whoever can't choose a list gets the default one's price where the customer's has none.
    return row || this.fiyatTanimiSecilir ? row : satis_fiyati_getir(sorgu);
  }

  /** Resolves when no price lookup is running; a failure goes to whoever started the lookup. */
  async fiyatHazir(): Promise<void> {
    await this.sorgu?.catch(() => {});
  }
}
