import type { Numeral } from '../base/numbers';
import { exact } from '../base/rounding';
import { EVRAK_SERI_TIP } from '../domain/enums';
import { BaseDocument } from './document';
import { hasOrder, withholdingOf } from './lines';
import type { DocumentRules } from './rules';
import type { DocumentContext, Evrak, EvrakGirdisi, PreparedStock, StokItem } from './types';
import { terazibarkodmu } from './weighedBarcodes';

export interface PazaryeriSatir extends StokItem {
  /** As the order names it; `barkod` follows what was scanned. */
  sip_barkod?: string;
  /** How many of the line's unit the marketplace sells as one. */
  pazaryeri_katsayi?: number;
  /** Replaced by other items, in the marketplace's units. */
  alt_miktar?: number;
  iptal_miktar?: number;
  /** It is given in place of so much of an order line, in that line's unit. */
  yerine?: { sip_satir_no: Numeral | undefined; miktar: number };
  kategori_adi?: string;

  // Returns
  claimItemId?: Numeral;
  /** Absent while it is undecided. */
  is_accepted?: boolean;
}

/** The header of a marketplace sale or return. */
export interface PazaryeriEvrak extends Evrak {
  stok_listesi: PazaryeriSatir[];
  seri_kaynak: EVRAK_SERI_TIP;
  sip_id: Numeral;
  sip_no: string;
  /** A `SIP_KAYNAK` */
  sip_kaynak: number;
  /** The version of the order at the last refresh, or the id of the return. */
  sip_guid: string;
  sip_tutar: number;
  /** The order has lines that are not here: they came later, or could not be read. */
  eksik_satir_var?: boolean;
}

/** An order as the server has it now. */
export interface SiparisDurumu {
  sip_guid: string;
  /** Undefined when it can't be read. */
  sip_tutar: number | undefined;
  /** Those that can't be read count too. */
  satir_sayisi: number;
  satirlar: readonly {
    stok_kodu: string;
    birim_id: number;
    miktar: number;
    teslim_miktar: number;
    sip_id: Numeral;
    sip_barkod: string;
  }[];
}

/** So much of an order line is given as another item. */
export interface Replacement {
  line: PazaryeriSatir;
  miktar: number;
}

export interface PazaryeriRules extends DocumentRules {
  /** What an item that is not on the order stands in for. Undefined: it is not added after all. */
  askReplacement?(
    document: PazaryeriDocument,
    stok: PreparedStock,
  ): Promise<Replacement | 'nothing' | undefined>;
}

/** Consumers withhold no VAT: they have paid the whole price before it is picked. */
export const paidWhole = <Line extends StokItem>(line: Line): Line =>
  Object.assign(line, withholdingOf());

export const packOf = (line: PazaryeriSatir): number => line.pazaryeri_katsayi || 1;

/**
 * Whether as much of an item is given as was entered of it, whatever it replaces: a scale says so, or it
 * comes in another unit, and 12 boxes are no match for 12 pieces.
 */
export const hasOwnQuantity = (barkod: string, katsayi: number, line: PazaryeriSatir): boolean =>
  terazibarkodmu(barkod) || katsayi !== line.birim_katsayi;

/** One claimed order or return of a marketplace. */
export class PazaryeriDocument extends BaseDocument<PazaryeriEvrak> {
  private readonly askReplacement: PazaryeriRules['askReplacement'];

  constructor(
    evrak: EvrakGirdisi<PazaryeriEvrak>,
    rules: PazaryeriRules,
    context?: DocumentContext,
  ) {
    super(evrak, rules, context);
    this.askReplacement = rules.askReplacement;
  }

  override get stok_listesi(): PazaryeriSatir[] {
    return this.evrak.stok_listesi;
  }

  /** A return is told by its series alone until it is stored. */
  protected override get comesIn(): boolean {
    return this.evrak.seri_kaynak === EVRAK_SERI_TIP.SERI_IADE || super.comesIn;
  }

  /** An item that the user gives up is answered with a line that is not in the document. */
  override async satirEkle(stok: PreparedStock, miktar: Numeral): Promise<StokItem> {
    const replaced = this.askReplacement ? await this.askReplacement(this, stok) : 'nothing';
    if (!replaced) return this._dbToStok(stok);
    if (replaced === 'nothing') return super.satirEkle(stok, miktar);
    const { line } = replaced;
    this.replace(line, replaced.miktar);
    const yerine = { sip_satir_no: line.sip_satir_no, miktar: 0 };
    const given: PreparedStock & Pick<PazaryeriSatir, 'yerine'> = { ...stok, yerine };
    const added: PazaryeriSatir = await super.satirEkle(
      given,
      hasOwnQuantity(stok.tmp_barkod, stok.tmp_katsayi, line) ? miktar : replaced.miktar,
    );
    if (added.yerine) added.yerine.miktar = exact(added.yerine.miktar + replaced.miktar);
    return added;
  }

  override _dbToStok(stok: PreparedStock & Pick<PazaryeriSatir, 'yerine'>): PazaryeriSatir {
    const line: PazaryeriSatir = paidWhole(super._dbToStok(stok));
    return stok.yerine ? Object.assign(line, { yerine: stok.yerine }) : line;
  }

  /** What is given in place of an order line stays apart, also from its own order line. */
  protected override mergeable(line: PazaryeriSatir, other: PazaryeriSatir): boolean {
    return (
      line.yerine?.sip_satir_no === other.yerine?.sip_satir_no &&
      !(line.yerine && hasOrder(other)) &&
      super.mergeable(line, other)
    );
  }

  override satirMiktarDegistir(
    line: PazaryeriSatir,
    miktar: number,
    isSum?: boolean,
  ): Promise<void> {
    this.followAlternative(line, miktar);
    return super.satirMiktarDegistir(line, miktar, isSum);
  }

  override satirSil(line: PazaryeriSatir): void {
    this.followAlternative(line, 0);
    super.satirSil(line);
  }

  /** So much more of an order line, or less, is given as another item. */
  private replace(line: PazaryeriSatir, miktar: number): void {
    if (hasOrder(line)) line.sip_miktar = exact((line.sip_miktar ?? 0) - miktar);
    line.alt_miktar = exact((line.alt_miktar ?? 0) + miktar / packOf(line));
  }

  /** What an alternative no longer covers is to be picked again, in whole packs. */
  private followAlternative(
    { yerine, barkod, birim_katsayi }: PazaryeriSatir,
    miktar: number,
  ): void {
    const line = yerine && this.stok_listesi.find((it) => it.sip_satir_no === yerine.sip_satir_no);
    if (!line || miktar >= yerine.miktar) return;
    if (miktar > 0 && hasOwnQuantity(barkod, birim_katsayi, line)) return;
    const covered = Math.floor(exact(Math.max(0, miktar) / packOf(line))) * packOf(line);
    this.replace(line, covered - yerine.miktar);
    yerine.miktar = covered;
  }

  /**
   * Notes what the server has cancelled: first of all what is not picked yet. The open quantity comes with
   * the next refresh.
   */
  async satirIptal(line: PazaryeriSatir, miktar: number): Promise<void> {
    if (!this.has(line)) return;
    line.iptal_miktar = exact((line.iptal_miktar ?? 0) + miktar);
    const remaining = Math.max(0, exact((line.sip_miktar ?? 0) - miktar));
    await this.satirMiktarDegistir(line, Math.min(line.miktar, remaining));
  }

  declare siparisYenile?: () => Promise<void>;

  /** Takes over the order as the server has it now. False: nothing about it has changed. */
  siparisDurumuUygula({ sip_guid, sip_tutar, satir_sayisi, satirlar }: SiparisDurumu): boolean {
    if (satirlar.length === 0 || sip_guid === this.evrak.sip_guid) return false;
    Object.assign(this.evrak, { sip_guid, sip_tutar: sip_tutar ?? this.evrak.sip_tutar });
    for (const line of this.stok_listesi) {
      delete line.sip_id;
      delete line.sip_miktar;
    }
    for (const row of satirlar) {
      const line = this.stok_listesi.find(
        ({ sip_id, stok_kodu, birim_id, sip_barkod }) =>
          sip_id === undefined &&
          stok_kodu === row.stok_kodu &&
          birim_id === row.birim_id &&
          sip_barkod === row.sip_barkod,
      );
      if (!line) continue;
      line.sip_id = row.sip_id;
      line.sip_miktar = exact(
        row.miktar - row.teslim_miktar - (line.alt_miktar ?? 0) * packOf(line),
      );
    }
    this.evrak.eksik_satir_var = this.hasMore({ satir_sayisi, satirlar });
    this.publishTotals({});
    return true;
  }

  override eksikSiparisSatirVarMi(): boolean {
    return this.evrak.eksik_satir_var === true || super.eksikSiparisSatirVarMi();
  }

  hasMore({ satir_sayisi, satirlar }: Pick<SiparisDurumu, 'satir_sayisi' | 'satirlar'>): boolean {
    const ids = new Set(this.stok_listesi.map(({ sip_id }) => String(sip_id)));
    return satir_sayisi > satirlar.filter(({ sip_id }) => ids.has(String(sip_id))).length;
  }

  /** Whether the order has lost so much of a line since the last refresh. */
  isCancelled(
    { satirlar }: SiparisDurumu,
    { sip_barkod }: PazaryeriSatir,
    miktar: number,
  ): boolean {
    const sum = (quantities: number[]) => exact(quantities.reduce((a, b) => a + b, 0));
    const before = this.stok_listesi.flatMap((line) =>
      line.sip_id && line.sip_barkod === sip_barkod
        ? (line.sip_miktar ?? 0) + (line.alt_miktar ?? 0) * packOf(line)
        : [],
    );
    const now = satirlar.flatMap((row) =>
      row.sip_barkod === sip_barkod ? row.miktar - row.teslim_miktar : [],
    );
    return sum(now) <= exact(sum(before) - miktar);
  }

  /** Puts earlier lines in place of the present ones. */
  takeBack(lines: readonly PazaryeriSatir[]): void {
    this.stok_listesi.splice(0, Number.POSITIVE_INFINITY, ...lines);
    this.dipToplamHesapla();
  }

  /** An item of a return is taken back whole or not at all. */
  decide(line: PazaryeriSatir, isAccepted: boolean): Promise<void> {
    line.is_accepted = isAccepted;
    return this.satirMiktarDegistir(line, isAccepted ? (line.sip_miktar ?? 0) : 0);
  }
}
