import { ceviriGetir } from '../languages';
import { db } from '../store/databases';
import { getLabelPrintDoc as queuedLabels } from '../store/documents/labelQueueBackup';
import { texts } from '../sync/online/texts';
import { sendLabelDocument } from '../sync/upload/labelDocument';
import { showAlert } from '../ui/dialogs';

export { etiket_ayarla } from '../print/labels/design';
export { htmlToPlainText } from '../print/labels/plainText';
export { evrak_etiket_yazdir, scanbarcode_etiket_islem } from '../templates/labels/labelFlow';
export { labelQueue } from '../templates/labels/queueButton';

/** The row of the saved label queue, with what of it is still to be printed; null without any. */
export async function getLabelPrintDoc(): Promise<object | null> {
  const items = await queuedLabels();
  if (!items) return null;
  const row = await db.row(
    'SELECT id, last_update, sadece_evrak FROM etiket_kuyruk_yedek ORDER BY id DESC LIMIT 1',
  );
  return { ...row, icerik: JSON.stringify(items) };
}

const ACCEPTED = 1;
const UNIDENTIFIED = 99;

/** Whether the back office has taken a label document. Fails without a reply. */
export async function etiket_evrak_gonder(document: object): Promise<boolean> {
  const status = await sendLabelDocument(document);
  if (status === UNIDENTIFIED) await showAlert(ceviriGetir(texts.unidentifiedError));
  return status === ACCEPTED;
}
