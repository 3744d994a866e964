import { ceviriGetir } from '../languages';
import { ask } from '../ui/dialogs';
import { evrakTamamla, leave } from './complete';
import type { OpenDocument } from './kind';
import { texts } from './texts';

/** Saves the open document or drops it. A question that is closed without an answer loses nothing. */
export async function kaydedilsin_mi(
  document: OpenDocument,
  complete: () => unknown = () => evrakTamamla(document),
): Promise<void> {
  const save = await ask({
    text: ceviriGetir(texts.askSave),
    buttons: [
      { text: ceviriGetir(texts.no), answer: false, color: 'red' },
      { text: ceviriGetir(texts.yes), answer: true, strong: true },
    ],
  });
  if (save) await complete();
  else if (save === false) leave(document);
}
