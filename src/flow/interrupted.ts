import { BaseDocument } from '../document/document';
import { secilen_cari_getir } from '../entry/header';
import { ceviriGetir } from '../languages';
import { type InterruptedDraft, leaveBackup } from '../store/documents/draftBackups';
import { ask } from '../ui/dialogs';
import { covered } from '../ui/waiting';
import { keepBackup } from './draftBackup';
import { reopen } from './edit';
import { openDocument, openEditor } from './editor';
import { showFailure } from './failures';
import type { BaseKind, OpenDocument } from './kind';
import { texts } from './texts';

/** An interrupted document as it was last seen; an edit goes on as one. */
export async function resumeDraft(
  kind: BaseKind,
  { id, backup, evrak }: InterruptedDraft,
): Promise<OpenDocument> {
  if (id === undefined) {
    const { cari_kodu, cari_adres_no } = evrak;
    const cari = cari_kodu ? await secilen_cari_getir(cari_kodu, cari_adres_no) : undefined;
    return { kind, draft: keepBackup(kind.open(evrak, { cari }), backup) };
  }
  const document = await reopen(kind, id);
  const { draft } = document;
  Object.assign(draft.evrak, evrak, { uuid: draft.evrak.uuid });
  if (draft instanceof BaseDocument) draft.dipToplamHesapla();
  keepBackup(draft, backup);
  return document;
}

/** Offers the document that the end of the last run has taken out of its editor. */
export async function offerInterrupted(
  kind: BaseKind,
  interrupted: InterruptedDraft,
): Promise<void> {
  if (openDocument) return;
  const { evrak, backup } = interrupted;
  const about = [
    ceviriGetir(kind.title),
    evrak.cari_adi,
    `${(evrak.stok_listesi ?? evrak.islem_listesi ?? []).length} ${ceviriGetir(texts.lines)}`,
  ];
  const goesOn = await ask({
    text: `${ceviriGetir(texts.interrupted)}\n\n${about.filter(Boolean).join('\n')}`,
    buttons: [
      { text: ceviriGetir(texts.discard), answer: false, color: 'red' },
      { text: ceviriGetir(texts.goOn), answer: true, strong: true },
    ],
  });
  // Without an answer it is offered again at the next start.
  if (goesOn === undefined) return;
  if (!goesOn) return void leaveBackup(backup, interrupted);
  try {
    await openEditor(await covered(() => resumeDraft(kind, interrupted)));
  } catch (error) {
    // The stored document has been sent or deleted meanwhile.
    await leaveBackup(backup, interrupted);
    await showFailure(error);
  }
}
