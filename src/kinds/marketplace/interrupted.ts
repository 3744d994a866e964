import type { PazaryeriEvrak } from '../../document/marketplace';
import { openDocument } from '../../flow/editor';
import { isRefusal, type Refusal } from '../../flow/kind';
import { store } from '../../flow/store';
import { isOk, PazaryeriService } from '../../services/marketplace/client';
import { type Closing, openClosings } from '../../store/documents/closings';
import { uploadDocuments } from '../../sync/upload/documentUpload';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navigate } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import { nextOf } from '../sales/eDocuments';
import { closeOrder } from './closing';
import { openDraft } from './draft';
import { codePage } from './pages';
import { iadepazaryeritamamla } from './return';
import { checkoutSale, marketplaceSale } from './sale';

async function finish({ tur, evrak }: Closing<PazaryeriEvrak>): Promise<Refusal | undefined> {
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
export const finishClosings = oneAtATime(async () => {
  for (const closing of await openClosings<PazaryeriEvrak>()) {
    // The open document may be using its number or its order.
    if (openDocument) return;
    const refusal = await covered(() => finish(closing), 'Sipariş Durumu Kontrol Ediliyor...');
    const subject = `Yarım kalan #${closing.evrak.sip_no}`;
    if (!refusal) await showAlert(`${subject} tamamlandı.`);
    else if (refusal.refused) await showAlert(`${subject} tamamlanamadı: ${refusal.refused}`);
  }
});

/** A closing waits two minutes for its reply: nobody is kept that long for a server that is away. */
export async function finishClosingsIfOnline(): Promise<void> {
  if (isOk(await PazaryeriService.siparisler_getir())) await finishClosings();
}
