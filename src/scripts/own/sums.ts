import { sumOf } from '../../base/numbers';
import { exact } from '../../base/rounding';
import { Sums } from '../../document/totals';
import { type Evrak, type StokItem, TICARET_TURU } from '../../document/types';

/** The total of a stored sale before withholding, in its own currency or in the main one. */
export function satisyekunhesapla(evrak?: Evrak | null, is_ana_doviz_cinsi = false): number {
  if (!evrak) return 0;
  const doviz_kuru = Number(evrak.doviz_kuru) || 1;
  const { yekun, tevkifat = 0 } = new Sums({ ...evrak, doviz_kuru }).dip_toplam;
  return exact((yekun + tevkifat) * (is_ana_doviz_cinsi ? doviz_kuru : 1));
}

/* The older sums know five discounts and the subtotal's: no others, and no withholding. */

const STEPS = [
  ...([1, 2, 3, 4, 5] as const).map((n) => [`iskonto_oran${n}`, `iskonto${n}`] as const),
  ['iskonto_oranAraToplam', 'iskonto_araToplam'],
] as const;

/** What its discounts leave of a line, in the line's currency. Writes their amounts into the line. */
export function hesaplaSatirKalanTutar(ctx: readonly StokItem[], idx: number): number {
  const line = ctx[idx];
  if (!line) return 0;
  let net = Math.abs(line.fiyat * line.miktar);
  for (const [oran, iskonto] of STEPS) {
    if (!(line[oran] >= 0)) continue;
    line[iskonto] = (net / 100) * line[oran];
    net -= line[iskonto];
  }
  return net;
}

/** Discounts and VAT are stored with their sign and in the document's currency: they count as they are. */
export function tahsilatlisatisyekunhesapla(evrak?: Evrak | null): number {
  if (!evrak) return 0;
  const addsVat = Number(evrak.ticaret_turu) === TICARET_TURU.TOPTAN;
  const amount = (line: StokItem) =>
    (line.fiyat * line.miktar * line.doviz_kuru) / (Number(evrak.doviz_kuru) || 1) -
    sumOf(STEPS, ([, iskonto]) => line[iskonto] ?? 0) +
    (addsVat ? line.vergi_tutar : 0);
  return exact(sumOf(evrak.stok_listesi, amount));
}
