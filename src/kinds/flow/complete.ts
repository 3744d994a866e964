import { formatYYYYMMDD } from '../../base/dates';
import { getlocalstorage, type StorageValues } from '../../base/storage';
import type { Completion } from '../../document/completion';
import type { BaseDocument } from '../../document/document';
import { type Evrak, isReturn } from '../../document/types';
import { GUNLUK_OZET, gunlukOzetEkle, type SummaryKey } from '../../store/documents/dailySummary';
import { evrak_guncelle, saveDocument, type Together } from '../../store/documents/documents';
import type { Kind } from './kind';
import { visitStamp } from './visit';

/** How the daily summary names a document; nothing when its kind does not stand there. */
export const summaryKey = ({ ozet }: Kind, evrak: Evrak): SummaryKey | undefined =>
  ozet && {
    veriTipi: isReturn(evrak) ? ozet.iade : ozet.normal,
    seri: String(evrak.seri_no),
    sira: evrak.sira_no as number | string,
  };

function summarized(kind: Kind, evrak: Evrak, tutar: number): StorageValues {
  const key = summaryKey(kind, evrak);
  if (!key) return {};
  const entry = {
    tarih: formatYYYYMMDD(new Date()),
    ...key,
    tutar,
    cari_kodu: evrak.cari_kodu ?? '',
    cari_adi: evrak.cari_adi ?? '',
    kaynak_depo_kodu: evrak.depoid ?? '',
    kaynak_depo_adi: String(evrak.depoadi ?? ''),
    hedef_depo_kodu: '',
    hedef_depo_adi: '',
  } as const;
  return { [GUNLUK_OZET]: gunlukOzetEkle(getlocalstorage(GUNLUK_OZET), entry) };
}

/**
 * Stores a document that has passed its own checks, with all that follows from it, in one transaction:
 * stock, balance, summary, visit, and what its kind adds. A rejection has changed nothing.
 */
export async function completeDocument(
  kind: Kind,
  document: BaseDocument,
  doc_index?: number,
): Promise<Completion> {
  const checked = await kind.beforeStoring?.(document, doc_index);
  if (checked && 'refused' in checked) return { status: false, message: checked.refused };

  const { evrak } = document;
  const { yekun } = document.dip_toplam;
  const together = (stored: Evrak): Together => ({
    yekun,
    statements: [...document.getirBakiyeGuncellemeBatch(), ...visitStamp()],
    values: { ...summarized(kind, stored, yekun), ...checked?.(stored) },
  });
  const id =
    doc_index === undefined
      ? await saveDocument(document.kind, evrak, together)
      : await evrak_guncelle(evrak, doc_index, together);
  return { status: true, message: '', id };
}
