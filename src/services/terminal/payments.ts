import { formatYYYYMMDD } from '../../base/dates';
import { rounded } from '../../document/totals';
import { ODEME_CINSI, toOdemeCinsi } from '../../domain/enums';
import { cachedData } from '../../store/referenceCache';
import {
  PAVOPAY_MEDIATOR_TYPES,
  PAVOPAY_PAYMENT_STATUS,
  PAVOPAY_PAYMENT_TYPES,
  type Payment,
} from './protocol';

/** The user's first cash box for a kind of payment. */
export const boxFor = (cinsi: ODEME_CINSI) =>
  cachedData.KULLANICI_KASALAR.find(({ kasa_tipi }) => toOdemeCinsi(kasa_tipi ?? '') === cinsi);

/** Nothing for what goes into no cash box: the open account, a meal voucher. */
function kindOf({ PaymentTypeId, PaymentMediatorId }: Payment): ODEME_CINSI | undefined {
  if (PaymentTypeId === PAVOPAY_PAYMENT_TYPES.NAKIT) return ODEME_CINSI.Nakit;
  if (PaymentTypeId === PAVOPAY_PAYMENT_TYPES.KREDI_KARTI) return ODEME_CINSI['Kredi Kartı'];
  const isTransfer =
    PaymentTypeId === PAVOPAY_PAYMENT_TYPES.ACIK_HESAP &&
    PaymentMediatorId === PAVOPAY_MEDIATOR_TYPES['Havale/EFT'];
  return isTransfer ? ODEME_CINSI['Havale Sözü'] : undefined;
}

/** The payment entries for what the terminal has taken. Cash counts without its change. */
export const pavopayResultToKorvendPayments = (payments: readonly Payment[]) =>
  payments.flatMap((payment) => {
    const cinsi = kindOf(payment);
    if (payment.StatusId !== PAVOPAY_PAYMENT_STATUS.Completed || cinsi === undefined) return [];
    const cash = cinsi === ODEME_CINSI.Nakit && payment.CashPayment;
    return {
      cinsi,
      referans: '',
      vade: formatYYYYMMDD(new Date()),
      kasa: boxFor(cinsi)?.kasa_kodu ?? '',
      meblag: rounded(cash ? cash.GivenAmount - cash.ChangeAmount : payment.PaymentAmount, 2),
      aciklama: '',
      hesapno: '',
      cekno: '',
      kasideyeri: '',
      doviz_cinsi: 1,
      kur_carpani: '1',
    };
  });
