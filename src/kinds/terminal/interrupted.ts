/*
 * Clears up payments and voids that were begun but whose end is unknown. Payments are settled
 * first and any stored documents are sent for upload; then the voids are taken one at a time, each
 * ending in a deleted document, a sale that stands, or a message that it is still open. The
 * terminal is paired beforehand only if something unresolved belongs to it.
 */
import type { BaseKind } from '../../flow/kind';
import { deleteDocument } from '../../flow/remove';
import { currentTerminal } from '../../services/terminal/driver';
import { isCancelled, isFinished } from '../../services/terminal/outcome';
import { openPayments } from '../../store/documents/paymentJournal';
import { uploadDocuments } from '../../sync/upload/storedUpload';
import { askConfirm, askToKeep, showAlert } from '../../ui/dialogs';
import { pair } from './pairing';
import { settledText, settleOpen } from './payment';
import { checkSale, endVoid, type OpenVoid, openVoids } from './voids';

const tell = (text: string) => showAlert(text, undefined, { unasked: true });

/**
 * After a restart or a sign-in, or because somebody `wantsToKnow`: what has become of a kind's open payments and
 * voids. He may know it of a terminal that is out of reach.
 */
export async function finishInterrupted(kind: BaseKind, wantsToKnow = false): Promise<void> {
  const here = await currentTerminal();
  const voids = await openVoids(kind.stored.tip);
  const payments = await openPayments(kind.stored.tip);
  // A void already known to have succeeded needs no terminal, only the deletion of its document.
  const begun = [...payments, ...voids.filter((it) => !it.isVoid)];
  let outOfReach = false;
  // An entry without a terminal counts as belonging to the current one.
  if (begun.some(({ terminal = here }) => terminal === here)) {
    const unpaired = await pair(
      'Yarım kalan bir PavoPay işlemi var, ancak cihaza ulaşılamadı. Bir sonraki işlemden önce yeniden sorulacak.',
    );
    // Only what was paid can have a slip.
    if (unpaired && !(wantsToKnow && payments.length > 0)) return tell(unpaired.refused);
    // Reached without pairing only if the user asked and payments are open. settleOpen is then
    // told that the terminal cannot be asked.
    outOfReach = unpaired !== undefined;
  }
  const settled = await settleOpen(kind, undefined, outOfReach);
  if (settled.some(({ is }) => is === 'stored')) void uploadDocuments(kind.stored.tip);
  for (const payment of settled) await tell(settledText(payment));
  // Voids stay open for the next run, since their state could not be checked.
  if (outOfReach) return;
  for (const it of voids) await finishVoid(kind, it, (it.terminal ?? here) === here);
}

async function finishVoid(kind: BaseKind, it: OpenVoid, isHere: boolean) {
  const { id, evrak, terminal } = it;
  const which = `${evrak.cari_adi} için yarım kalan PavoPay iptali`;
  // Left undefined for a sale on another terminal or a void already confirmed. A check without a
  // good status also leaves the sale unknown, so it counts neither as void nor as standing.
  const checked = isHere && !it.isVoid ? await checkSale(evrak) : undefined;
  const sale = checked?.status ? checked.data : undefined;
  const isVoid = it.isVoid || (sale !== undefined && isCancelled(sale));
  const stands = sale !== undefined && isFinished(sale);
  const question = `${which} gerçekleşmemiş. Şimdi iptal edilsin mi?`;
  // Only an explicit false means that the sale is to be cancelled; any other answer keeps it.
  const isToGo = async () => (await askToKeep(question, 'Satış Kalsın', 'İptal Et')) === false;
  if (isVoid || (stands && (await isToGo()))) {
    const refusal = await deleteDocument(kind, id);
    return tell(refusal ? refusal.refused : `${which} tamamlandı ve evrak silindi.`);
  }
  // The sale is finished and the user keeps it, so only the void is ended and the document
  // remains.
  if (stands) return endVoid(id);
  // The void is not ended here, so it comes up again on the next run.
  if (isHere) return tell(`${which} henüz sonuçlanmadı. Evrakı listeden yeniden siliniz.`);
  const mayBeSent = `${which} yalnız ${terminal} numaralı PavoPay'den öğrenilebilir. Satış orada hâlâ geçerliyse evrak sunucuya gönderilebilir. Gönderilsin mi?`;
  // Without a yes the void stays open, because the sale may have been cancelled on the other
  // terminal.
  if (await askConfirm(mayBeSent, undefined, { unasked: true })) await endVoid(id);
}
