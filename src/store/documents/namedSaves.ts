/*
 * Gives scripts one save function per kind of document, all of which end in `saveDocument`. All
 * but the last are built by `saveAs`, which finds the kind by its type; the last passes its
 * marketplace variant directly.
 */
import { O_EVRAK_TIPI } from '../../domain/enums';
import { marketplaceVariants, storedKinds } from '../../domain/storedKinds';
import { saveDocument } from './documents';

/**
 * Taken from `saveDocument` itself, so the two signatures can't drift apart.
 */
type Evrak = Parameters<typeof saveDocument>[1];

/**
 * The kind is looked up when a document is saved, not when this module loads. A type without a
 * kind thus rejects that one save, before anything is stored, and leaves the others usable.
 */
const saveAs = (tip: O_EVRAK_TIPI) => async (evrak: Evrak) => {
  const kind = storedKinds.get(tip);
  if (!kind) throw new Error(`No kind is stored as ${tip}`);
  return saveDocument(kind, evrak);
};

/** `saveDocument` under the name by which scripts know it for each kind. */
export const namedSaves = {
  depo_sevk_evrak_kaydet: saveAs(O_EVRAK_TIPI.DEPO_SEVK),
  deposayim_evrak_kaydet: saveAs(O_EVRAK_TIPI.DEPO_SAYIM),
  firma_siparis_evrak_kaydet: saveAs(O_EVRAK_TIPI.FIRMA_SIPARIS),
  malkabulplanli_evrak_kaydet: saveAs(O_EVRAK_TIPI.PLANLI_MALKABUL),
  pazaryeri_evrak_kaydet: saveAs(O_EVRAK_TIPI.PAZARYERI_SATIS),
  pazaryeri_iade_evrak_kaydet: saveAs(O_EVRAK_TIPI.PAZARYERI_IADE),
  planli_depo_sevk_evrak_kaydet: saveAs(O_EVRAK_TIPI.PLANLI_DEPO_SEVK),
  plansiz_malkabul_evrak_kaydet: saveAs(O_EVRAK_TIPI.PLANSIZ_MALKABUL),
  sarfevrak_evrak_kaydet: saveAs(O_EVRAK_TIPI.SARF_EVRAK),
  satinalma_siparis_evrak_kaydet: saveAs(O_EVRAK_TIPI.SATINALMA_SIPARIS),
  satis_evrak_kaydet: saveAs(O_EVRAK_TIPI.SATIS),
  satis_planli_evrak_kaydet: saveAs(O_EVRAK_TIPI.PLANLI_SATIS),
  sube_siparis_evrak_kaydet: saveAs(O_EVRAK_TIPI.SUBE_SIPARIS),
  sube_siparis_teslim_onay_evrak_kaydet: saveAs(O_EVRAK_TIPI.SUBE_SIPARIS_TESLIM_ONAY),
  tahsilat_evrak_kaydet: saveAs(O_EVRAK_TIPI.TAHSILAT),
  tahsilatli_satis_evrak_kaydet: saveAs(O_EVRAK_TIPI.TAHSILATLI_SATIS),
  tediye_evrak_kaydet: saveAs(O_EVRAK_TIPI.TEDIYE),
  teklif_evrak_kaydet: saveAs(O_EVRAK_TIPI.TEKLIF),
  pazaryeri_evrak_kaydet2: (evrak: Evrak) => saveDocument(marketplaceVariants.qr, evrak),
};
