import { fixed } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { ODEME_CINSI } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { userNumber } from '../../domain/user';
import {
  isRefusal,
  type OpenDocument,
  type Passed,
  type Refusal,
  type SavedDocument,
} from '../../flow/kind';
import { createPavopayDocument, invoicedTotal } from '../../services/terminal/requests';
import { bookedPayment } from '../../store/documents/paymentJournal';
import { PelmorAPI } from '../../sync/online/api';
import { uploadDocuments } from '../../sync/upload/storedUpload';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { getCustomerInfo, NO_REQUEST } from './buyerForm';
import { hold } from './held';
import { getOfficeId } from './officeIds';
import { missingCardBox, NOT_PAIRED, pair } from './pairing';
import { charge, inTheWay, settledText, settleOpen, terminalNumber } from './payment';

function overLimit(amount: number): Refusal | undefined {
  const limit = userNumber('yetki_pavo_maksimum_tutar');
  if (limit <= 0 || amount <= limit) return undefined;
  return { refused: `Pavopay ile Maksimum İşlem Tutarı Olan ${fixed(limit, 2)} ₺ Geçilemez!` };
}

async function readyToCollect({ evrak }: BaseDocument): Promise<Refusal | undefined> {
  const foreign = { refused: 'Yalnızca TL ile Pavopay Tahsilat Yapılabilir!' };
  return missingCardBox() ?? (evrak.doviz_sembol === 'TL' ? pair(NOT_PAIRED) : foreign);
}

/** The back office keeps the invoice until it is collected, and has to know it first. */
async function register(evrak: Header, amount: number): Promise<number | undefined> {
  const reply = await covered(
    () => PelmorAPI.CreatePelmorPavoFatura(evrak, amount).catch(() => undefined),
    'Fatura Tanımı Oluşturuluyor...',
  );
  return reply?.data?.id;
}

const MAY_BE_THE_SAME =
  'Ekrandaki evrak henüz kaydedilmedi. Aynı satışın tekrarıysa kaydetmeden çıkınız, değilse yeniden tamamlayınız.';

/**
 * The `pay` step of a new sale on the payment terminal, which stores it too. An `invoice` stays on the
 * customer's account; a `paidSale` gets what the terminal has taken as its `islem_listesi`.
 */
export async function paySale<D extends BaseDocument>(
  document: OpenDocument<D>,
  checked: Passed,
  purpose: 'invoice' | 'paidSale',
): Promise<SavedDocument<D> | Refusal> {
  const { kind, draft } = document;
  const { evrak } = draft;
  const { uuid } = evrak;
  // The back office is told what the customer owes, which return lines make less than the invoice.
  const amount = draft.payable;
  const invoiced = invoicedTotal(draft);
  const onAccount = purpose === 'invoice';
  const stop = overLimit(invoiced) ?? (await (onAccount ? pair() : readyToCollect(draft)));
  if (stop) return stop;

  const settled = await settleOpen(kind, (it) => it.evrak.cari_kodu === evrak.cari_kodu);
  const own = settled.find(({ payment }) => payment.uuid === uuid);
  if (own?.is === 'stored') {
    await showAlert(settledText(own));
    return own.saved;
  }
  const earlier = settled.filter(({ is }) => is === 'stored').map(settledText);
  if (earlier.length > 0) {
    void uploadDocuments(kind.stored.tip);
    return { refused: [...earlier, MAY_BE_THE_SAME].join('\n\n') };
  }
  const open = await inTheWay(settled, evrak);
  if (open) return open;
  if (await bookedPayment(uuid)) {
    return { refused: 'Bu evrakın ödemesi alınmış ve evrak kaydedilmiştir.' };
  }

  const buyer = await getCustomerInfo(evrak);
  if (!buyer) return NO_REQUEST;
  if (onAccount && !(await getOfficeId(evrak))) {
    return { refused: 'Yeni cari henüz sunucuda kayıtlı değil! Lütfen tekrar deneyiniz.' };
  }
  // The open document stays as it is: declined here, it may be paid on the device.
  const number = await terminalNumber();
  if (onAccount) {
    const pelmor_fatura_id = await register({ ...evrak, ...number }, amount);
    if (pelmor_fatura_id === undefined)
      return { refused: 'Fatura Tanımı Oluşturma Aşamasında Bir Sorunla Karşılaşıldı!' };
    // Known by it, the invoice is not registered twice.
    evrak.pelmor_fatura_id = pelmor_fatura_id;
  }

  const paidFor = { ...evrak, ...number };
  const payment = { uuid, purpose, amount, evrak: paidFor, changes: checked?.(paidFor) };
  const odemeler = onAccount ? [{ odhrk_tip: ODEME_CINSI['Açık Hesap'], meblag: invoiced }] : [];
  hold(document);
  const paid = await charge(kind, payment, createPavopayDocument(draft, buyer, odemeler));
  if (isRefusal(paid) || paid.is !== 'open') draft.outcomeFirst = undefined;
  if (isRefusal(paid)) return paid;
  if (paid.is === 'stored') return paid.saved;
  return { refused: paid.is === 'open' ? settledText(paid) : paid.reason };
}
