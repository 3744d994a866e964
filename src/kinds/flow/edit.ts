import { getlocalstorage } from '../../base/storage';
import { makeDocument } from '../../document/open';
import type { Evrak } from '../../document/types';
import { evrakustbilgi_popup, secilen_cari_getir } from '../../entry/header';
import { ceviriGetir } from '../../languages';
import { GUNLUK_OZET, gunlukOzetNumarala } from '../../store/documents/dailySummary';
import { evrak_guncelle, leaveEditor, openInEditor } from '../../store/documents/documents';
import { showAlert } from '../../ui/dialogs';
import { summaryKey } from './complete';
import { closeDocument, openEditor } from './editor';
import type { Kind } from './kind';
import { forgetHeader } from './start';

/** Reopens a stored document in the editor, with the terms that its customer has now. */
export async function evrak_duzenle(kind: Kind, id: number): Promise<void> {
  const fault = kind.editFault?.();
  if (fault) return showAlert(fault);
  closeDocument();
  const evrak = (await openInEditor(id)).evrak as Evrak;
  try {
    const cari = evrak.cari_kodu ? await secilen_cari_getir(evrak.cari_kodu) : undefined;
    forgetHeader();
    openEditor(makeDocument(evrak, { cari }), id);
  } catch (error) {
    leaveEditor(id);
    throw error;
  }
}

/** Changes the header of a stored document in its popup; true when it was stored anew. */
export async function evrak_duzenle_ust_bilgi(kind: Kind, id: number): Promise<boolean> {
  if (!kind.headerEdit) return false;
  const { evrak_baslik, ...edit } = kind.headerEdit;
  const evrak = (await openInEditor(id)).evrak as Evrak;
  try {
    return await evrakustbilgi_popup({
      ...edit,
      evrak_baslik: ceviriGetir(evrak_baslik),
      evrak,
      kaydet: (changes) => storeHeader(kind, id, evrak, { ...evrak, ...changes }),
    });
  } finally {
    leaveEditor(id);
  }
}

/** What names the document by its number is renumbered with it. */
export async function storeHeader(kind: Kind, id: number, before: Evrak, after: Evrak) {
  const [old, renewed] = [summaryKey(kind, before), summaryKey(kind, after)];
  await evrak_guncelle(after, id, () => ({
    values: {
      ...kind.renumbered?.(before, after),
      ...(old &&
        renewed && {
          [GUNLUK_OZET]: gunlukOzetNumarala(getlocalstorage(GUNLUK_OZET), old, renewed),
        }),
    },
  }));
}
