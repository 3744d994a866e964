import type { PazaryeriEvrak } from '../../document/marketplace';
import { openDocument } from '../../flow/editor';
import { CANCELLED, isRefusal, type Refusal } from '../../flow/kind';
import { store } from '../../flow/store';
import { PazaryeriService } from '../../services/marketplace/client';
import type { SiparisBilgileri } from '../../services/marketplace/rows';
import { type Closing, noteLeft, openClosings } from '../../store/documents/closings';
import { uploadDocuments } from '../../sync/upload/storedUpload';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navigate } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import { nextOf } from '../sales/eDocuments';
import { closeOrder, stillWaits } from './closing';
import { openDraft } from './draft';
import { codePage } from './pages';
import { iadepazaryeritamamla } from './return';
import { checkoutSale, marketplaceSale } from './sale';

/*
 * A closing that got no clear answer is looked at when the waiting orders are next known. Where its order is gone,
 * the same request is sent again: accepted, the document is stored; refused, the user decides, as a copy of the
 * request may have been refused. An order that still waits is closed only if he says so.
 */

/** Nothing is closed without its picker: he may have left it for good. */
async function mayFinish({ siparis, evrak, son_hali }: Closing<PazaryeriEvrak>): Promise<boolean> {
  // It stays noted: the back office may still be closing it.
  if (son_hali) return false;
  const question = `#${evrak.sip_no} siparişinin tamamlanması yarım kalmış; sipariş hâlâ bekliyor. Topladığınız haliyle şimdi tamamlansın mı?`;
  const goesOn = await askConfirm(question, undefined, { unasked: true });
  if (!goesOn) await noteLeft(siparis, evrak);
  return goesOn;
}

/** Opened again and left, a return may have lines that he has not decided about: that says nothing. */
const isDecided = ({ stok_listesi }: PazaryeriEvrak): boolean =>
  stok_listesi.every(({ is_accepted }) => is_accepted !== undefined);

async function finish(
  closing: Closing<PazaryeriEvrak>,
  orders: readonly SiparisBilgileri[],
): Promise<Refusal | undefined> {
  const { tur, son_hali } = closing;
  const evrak = son_hali && (tur !== 'return' || isDecided(son_hali)) ? son_hali : closing.evrak;
  if (stillWaits(evrak, orders) && !(await mayFinish(closing))) return CANCELLED;
  // Another document may have taken its number meanwhile.
  const number = await nextOf(evrak.seri_kaynak);
  if (isRefusal(number)) return number;
  const draft = openDraft({ ...evrak, ...number });
  if (tur === 'return') return iadepazaryeritamamla(draft);

  const byCode = tur === 'code';
  const kind = byCode ? checkoutSale : marketplaceSale;
  const closed = await closeOrder(draft, byCode ? 'code' : 'upload');
  if (isRefusal(closed)) return closed;
  const id = await store({ kind, draft }, [closed]);
  if (byCode) navigate(codePage(id));
  else void uploadDocuments(kind.stored.tip);
  return undefined;
}

/** Finishes the completions that a lost reply or the end of the application has cut short. */
export const finishClosings = oneAtATime(async (orders: readonly SiparisBilgileri[]) => {
  for (const closing of await openClosings<PazaryeriEvrak>()) {
    // The open document may be using its number or its order.
    if (openDocument) return;
    const refusal = await covered(
      () => finish(closing, orders),
      'Sipariş Durumu Kontrol Ediliyor...',
    );
    const subject = `Yarım kalan #${closing.evrak.sip_no}`;
    if (!refusal) await showAlert(`${subject} tamamlandı.`, undefined, { unasked: true });
    else if (refusal.refused)
      await showAlert(`${subject} tamamlanamadı: ${refusal.refused}`, undefined, { unasked: true });
  }
});

/** Without the list of the waiting orders, which a server that is away does not give. */
export async function resumeClosings(): Promise<void> {
  const { data } = await PazaryeriService.siparisler_getir();
  if (data) await finishClosings(data);
}
