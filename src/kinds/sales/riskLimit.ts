import type { BaseDocument } from '../../document/document';
import { isReturn } from '../../document/types';
import { roundMoney } from '../../domain/money';
import { askida_fatura_var_mi } from '../../domain/suspendedInvoice';
import { userNumber } from '../../domain/user';
import { CANCELLED, isRefusal, type Refusal, type StepResult } from '../../flow/kind';
import { ceviriGetir } from '../../languages';
import { remainingLimit, riskOf } from '../../store/customers/lookups';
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

/** By how much a customer who owes `growth` more is above his limit, in TL; 0 where he has none. */
export async function aboveRiskLimit(cari_kodu: string, growth: number): Promise<number | Refusal> {
  if (!hasRiskLimit()) return 0;
  const cari = await riskOf(cari_kodu);
  if (!cari) return { refused: ceviriGetir(texts.unknownFailure) };
  return Number(cari.risklimiti) > 0 ? roundMoney(growth - remainingLimit(cari)) : 0;
}

/**
 * Holds a sale against what its customer may still owe. Above that the user may go on: the invoice is
 * then suspended until the difference is collected.
 */
export async function risk_limiti_kontrol(
  { evrak, payable }: BaseDocument,
  before: BaseDocument | undefined,
): Promise<StepResult> {
  if (isReturn(evrak)) return undefined;
  const cari_kodu = evrak.cari_kodu ?? '';
  const above = await aboveRiskLimit(cari_kodu, payable - (before?.payable ?? 0));
  if (isRefusal(above)) return above;
  if (above <= 0) return undefined;
  // One may have been suspended since this sale was begun, whose number is not final yet.
  const isIt = before && suspendedAs(evrak.seri_no, evrak.sira_no);
  const fault = isIt ? undefined : mustCollectFirst();
  if (fault) return { refused: fault };
  if (!(await askConfirm(SUSPEND))) return CANCELLED;
  return ({ seri_no = '', sira_no = '' }) => ({
    values: fatura_askiya_al({
      seri_no,
      sira_no,
      cari_kodu,
      acikta_kalan_meblag: above,
      tahsil_edildi: false,
    }),
  });
}
