import type { Numeral } from '../base/numbers';
import type { EVRAK_SERI_TIP } from '../domain/enums';
import { BaseDocument } from './document';
import type { DocumentRules } from './rules';
import { exact } from './totals';
import type { DocumentContext, Evrak, EvrakGirdisi, PreparedStock, StokItem } from './types';

export interface PazaryeriSatir extends StokItem {
  /** As the order names it; `barkod` follows what was scanned. */
  sip_barkod?: string;
  /** How many of the line's unit the marketplace sells as one. */
  pazaryeri_katsayi?: number;
  /** Replaced by other items, in the marketplace's units. */
  alt_miktar?: number;
  iptal_miktar?: number;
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
}

/** An order as the server has it now. */
export interface SiparisDurumu {
  sip_guid: string;
  sip_tutar: number;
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

export const packOf = (line: PazaryeriSatir): number => line.pazaryeri_katsayi || 1;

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

  /** An item that the user gives up is answered with a line that is not in the document. */
  override async satirEkle(stok: PreparedStock, miktar: Numeral): Promise<StokItem> {
    const replaced = this.askReplacement ? await this.askReplacement(this, stok) : 'nothing';
    if (!replaced) return this._dbToStok(stok);
    if (replaced === 'nothing') return super.satirEkle(stok, miktar);
    const { line } = replaced;
    line.sip_miktar = exact((line.sip_miktar ?? 0) - replaced.miktar);
    line.alt_miktar = exact((line.alt_miktar ?? 0) + replaced.miktar / packOf(line));
    return super.satirEkle(stok, replaced.miktar);
  }

  /** Notes what the server has cancelled. The open quantity comes with the next refresh. */
  async satirIptal(line: PazaryeriSatir, miktar: number): Promise<void> {
    if (!this.has(line)) return;
    line.iptal_miktar = exact((line.iptal_miktar ?? 0) + miktar);
    await this.satirMiktarDegistir(line, Math.max(0, exact(line.miktar - miktar)));
  }

  /** Takes over the order as the server has it now. False: nothing about it has changed. */
  siparisYenile({ sip_guid, sip_tutar, satirlar }: SiparisDurumu): boolean {
    if (sip_guid === this.evrak.sip_guid) return false;
    Object.assign(this.evrak, { sip_guid, sip_tutar });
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
    this.publishTotals({});
    return true;
  }

  /** An item of a return is taken back whole or not at all. */
  decide(line: PazaryeriSatir, isAccepted: boolean): Promise<void> {
    line.is_accepted = isAccepted;
    return this.satirMiktarDegistir(line, isAccepted ? (line.sip_miktar ?? 0) : 0);
  }
}
