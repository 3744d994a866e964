import type { Numeral } from '../base/numbers';
import { exact } from '../base/rounding';
import { BaseDocument } from './document';
import type { CheckResult, Evrak } from './types';

/** The header of a count or a consumption document. It has its warehouse under two pairs of names. */
export interface SayimEvrak extends Evrak {
  depo_kodu?: string;
  depo_adi?: string;

  // Counts
  sayim_evrak_no?: Numeral;
  /** The round, 1 to 5. */
  sayim_sira_no?: Numeral;
  /** Number and round, as the list shows them. */
  sayimbilgisi?: string;
  sayim_tanim?: string;

  /** Consumption: 0 in, 1 out. */
  sarf_evrak_tip?: string;
}

/** A document of quantities. Its dates carry no time, and only counted lines are stored. */
export class DepoSayimDocument extends BaseDocument<SayimEvrak> {
  /** The quantities of all lines, whatever their units. */
  override get total(): number {
    return exact(Object.values(this.kalem_bilgileri.birim_detay).reduce((sum, n) => sum + n, 0));
  }

  override async finish(): Promise<CheckResult> {
    const checked = this.tamamlamaKontrol();
    if (checked.status) {
      for (const [place, line] of [...this.stok_listesi.entries()]) {
        line.stok_idx = place;
        if (line.miktar === 0) this.satirSil(line);
      }
    }
    return checked;
  }
}
