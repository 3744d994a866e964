import { O_EVRAK_TIPI } from '../../domain/enums';
import type { BaseKind } from '../../flow/kind';
import { printStored } from '../../flow/print';
import { pdf } from '../../kinds/sales/pdf';
import { db } from '../../store/databases';
import { type Callback, told } from './told';

/** What prints the stored documents of a type. */
const PRINTS = {
  deposevk_print: O_EVRAK_TIPI.DEPO_SEVK,
  deposevkplanli_print: O_EVRAK_TIPI.PLANLI_DEPO_SEVK,
  firmasiparis_print: O_EVRAK_TIPI.FIRMA_SIPARIS,
  malkabulplanli_print: O_EVRAK_TIPI.PLANLI_MALKABUL,
  malkabulplansiz_print: O_EVRAK_TIPI.PLANSIZ_MALKABUL,
  satinalmasiparis_print: O_EVRAK_TIPI.SATINALMA_SIPARIS,
  satispazaryeri_print: O_EVRAK_TIPI.PAZARYERI_SATIS,
  satisplanli_print: O_EVRAK_TIPI.PLANLI_SATIS,
  satisv2_print: O_EVRAK_TIPI.SATIS,
  subesiparis_print: O_EVRAK_TIPI.SUBE_SIPARIS,
  tahsilat_print: O_EVRAK_TIPI.TAHSILAT,
  tahsilatli_satis_print: O_EVRAK_TIPI.TAHSILATLI_SATIS,
  tediye_print: O_EVRAK_TIPI.TEDIYE,
  teklif_print: O_EVRAK_TIPI.TEKLIF,
};

export const printNames: readonly string[] = Object.keys(PRINTS);

/** Prints and PDFs of stored documents by their row. Their kinds are loaded when one is asked for. */
export function paperOf(
  kindOf: (tip: O_EVRAK_TIPI) => Promise<BaseKind | undefined>,
): Record<string, unknown> {
  /** Of this row, or of the newest of the type. */
  const printOf =
    (tip: O_EVRAK_TIPI) =>
    async (docid?: number | null, ...callbacks: Callback[]): Promise<void> => {
      const row = await db.row<{ id: number }>(
        `SELECT id FROM doc2 WHERE evrakTipi = ?1
           AND id = ifnull(?2, (SELECT MAX(id) FROM doc2 WHERE evrakTipi = ?1))`,
        [tip, docid ?? null],
      );
      const kind = await kindOf(tip);
      // A row that is not there is told like any print that fails.
      if (kind) await told((options) => printStored(kind, row?.id ?? 0, options), ...callbacks);
    };
  return {
    ...Object.fromEntries(Object.entries(PRINTS).map(([name, tip]) => [name, printOf(tip)])),
    async exportIt(evrakId: number): Promise<void> {
      const row = await db.row<{ evrakTipi: O_EVRAK_TIPI }>(
        'SELECT evrakTipi FROM doc2 WHERE id = ?',
        [evrakId],
      );
      const kind = await kindOf(row?.evrakTipi ?? O_EVRAK_TIPI.SATIS);
      if (kind) await pdf.run(kind, evrakId);
    },
  };
}
