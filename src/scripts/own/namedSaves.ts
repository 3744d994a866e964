/*
 * Builds one save function per document kind from a single factory, so that they differ only in
 * the kind they are bound to. Each call passes the document through `countedByChoice` first and
 * saves what that returns.
 */
import { type StoredKind, storedAs } from '../../domain/storedKinds';
import { saveDocument } from '../../store/documents/documents';
import type { StorableEvrak } from '../../store/documents/row';
import { countedByChoice } from './counterChoice';

/**
 * The same `kind` goes to both calls, so the counter choice and the stored kind cannot disagree.
 * For example, `satis_evrak_kaydet(evrak)` becomes `saveDocument(storedAs.SATIS,
 * countedByChoice(storedAs.SATIS, evrak))`. The names ending in `kaydet` and `kaydet2` for the
 * marketplace are bound to different kinds and are not interchangeable.
 */
const saveAs = (kind: StoredKind) => (evrak: StorableEvrak) =>
  saveDocument(kind, countedByChoice(kind, evrak));

/** `saveDocument` under the name by which scripts know it for each kind. */
export const namedSaves = {
  depo_sevk_evrak_kaydet: saveAs(storedAs.DEPO_SEVK),
  deposayim_evrak_kaydet: saveAs(storedAs.DEPO_SAYIM),
  firma_siparis_evrak_kaydet: saveAs(storedAs.FIRMA_SIPARIS),
  malkabulplanli_evrak_kaydet: saveAs(storedAs.PLANLI_MALKABUL),
  pazaryeri_evrak_kaydet: saveAs(storedAs.PAZARYERI_SATIS),
  pazaryeri_iade_evrak_kaydet: saveAs(storedAs.PAZARYERI_IADE),
  planli_depo_sevk_evrak_kaydet: saveAs(storedAs.PLANLI_DEPO_SEVK),
  plansiz_malkabul_evrak_kaydet: saveAs(storedAs.PLANSIZ_MALKABUL),
  sarfevrak_evrak_kaydet: saveAs(storedAs.SARF_EVRAK),
  satinalma_siparis_evrak_kaydet: saveAs(storedAs.SATINALMA_SIPARIS),
  satis_evrak_kaydet: saveAs(storedAs.SATIS),
  satis_planli_evrak_kaydet: saveAs(storedAs.PLANLI_SATIS),
  sube_siparis_evrak_kaydet: saveAs(storedAs.SUBE_SIPARIS),
  sube_siparis_teslim_onay_evrak_kaydet: saveAs(storedAs.SUBE_SIPARIS_TESLIM),
  tahsilat_evrak_kaydet: saveAs(storedAs.TAHSILAT),
  tahsilatli_satis_evrak_kaydet: saveAs(storedAs.TAHSILATLI_SATIS),
  tediye_evrak_kaydet: saveAs(storedAs.TEDIYE),
  teklif_evrak_kaydet: saveAs(storedAs.TEKLIF),
  pazaryeri_evrak_kaydet2: saveAs(storedAs.PAZARYERI_QR),
};
