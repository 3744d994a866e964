import { getlocalstorage } from '../../base/storage';
import { makeDocument } from '../../document/open';
import type { Evrak } from '../../document/types';
import { ceviriGetir } from '../../languages';
import { GUNLUK_OZET, gunlukOzetSil } from '../../store/documents/dailySummary';
import { DocumentRefused, evrak_getir, evrak_sil } from '../../store/documents/documents';
import { askConfirm } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { summaryKey } from './complete';
import type { Kind } from './kind';
import { texts } from './texts';

/** Deletes a stored document when the user means it; true when it is gone. */
export async function askAndDelete(kind: Kind, id: number): Promise<boolean> {
  if (!(await askConfirm(ceviriGetir(texts.deleteDocument)))) return false;
  await covered(() => deleteDocument(kind, id));
  return true;
}

/** Takes back, with the document itself, all that completing it did on this device. */
export async function deleteDocument(kind: Kind, id: number): Promise<void> {
  const stored = await evrak_getir(id);
  if (!stored) throw new DocumentRefused('gone');
  const document = makeDocument(stored.evrak as Evrak);
  const key = summaryKey(kind, document.evrak);
  const values = await kind.deleted?.(document);
  await evrak_sil(id, () => ({
    statements: document.getirBakiyeGuncellemeBatch(true),
    values: {
      ...values,
      ...(key && { [GUNLUK_OZET]: gunlukOzetSil(getlocalstorage(GUNLUK_OZET), key) }),
    },
  }));
}
