import { BaseDocument } from '../../document/document';
import { balanceMove } from '../../document/movements';
import { isInvoice, isReturn } from '../../document/types';
import { askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import { userNumber } from '../../domain/user';
import {
  CANCELLED,
  isRefusal,
  type OpenDocument,
  type Refusal,
  type StepResult,
} from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import { aboveLimit, riskOf } from '../../store/customers/lookups';
import { askConfirm } from '../../ui/dialogs';
import { fatura_askiya_al, suspendedAs } from './suspendedInvoice';
import { texts } from './texts';

const SUSPEND =
  'Risk limitini aştınız! Faturayı askıya almak ister misiniz? (Fatura askıya alındığı takdirde satış işlemleri, askıdaki faturanın tahsilatı yapılana kadar kilitlenecektir!)';

const COLLECT_FIRST =
  'Askıda faturanın tahsilatını gerçekleştirmeden satış işlemi yapamazsınız. Lütfen önce ilgili faturanın tahsilatını yapınız.';

/** A sale over the risk limit would take the place of the invoice that is suspended already. */
export const mustCollectFirst = () => (askida_fatura_var_mi() ? COLLECT_FIRST : undefined);

export const hasRiskLimit = (): boolean => userNumber('yetki_risklimiti') === 1;

/** What was let pass of a dispatch note, which moves no balance. One that gives back makes no room for others. */
function passedBefore({ before }: OpenDocument): number {
  if (!(before instanceof BaseDocument) || isInvoice(before.evrak)) return 0;
  const { payable } = before;
  const suspended = suspendedAs(before.evrak);
  return suspended ? payable - (suspended.irsaliye_meblag ?? payable) : Math.max(payable, 0);
}

/**
 * By how much its customer is above his limit when he owes this for a document, in TL; 0 where he has none.
 * Of a correction only what it adds counts: what the stored form has moved is in his balance already.
 */
export async function aboveRiskLimit(
  document: OpenDocument,
  owed: number,
): Promise<number | Refusal> {
  const { draft, applied } = document;
  if (!hasRiskLimit()) return 0;
  const cari = await riskOf(draft.evrak.cari_kodu ?? '');
  if (!cari) return { refused: ceviriGetir(texts.unknownFailure) };
  return aboveLimit(cari, owed - balanceMove(applied) - passedBefore(document));
}

/**
 * Holds a sale against what its customer may still owe. Above that the user may go on: the invoice is
 * then suspended until the difference is collected.
 */
export async function risk_limiti_kontrol(
  document: OpenDocument<BaseDocument>,
): Promise<StepResult> {
  const { before } = document;
  const { evrak, payable } = document.draft;
  if (isReturn(evrak)) return undefined;
  // One may have been suspended since this sale was begun, whose number is not final yet.
  const isIt = before && suspendedAs(evrak);
  const above = await aboveRiskLimit(document, payable);
  if (isRefusal(above)) return above;
  if (above <= 0) return undefined;
  const fault = isIt ? undefined : mustCollectFirst();
  if (fault) return { refused: fault };
  if (!(await askConfirm(SUSPEND))) return CANCELLED;
  return ({ uuid = '', seri_no = '', sira_no = '' }) => ({
    values: fatura_askiya_al({
      seri_no,
      sira_no,
      cari_kodu: evrak.cari_kodu ?? '',
      acikta_kalan_meblag: above,
      tahsil_edildi: false,
      uuid,
      ...(!isInvoice(evrak) && { irsaliye_meblag: payable - passedBefore(document) }),
    }),
  });
}
