import { formatYYYYMMDD } from '../../base/dates';
import { sumOf } from '../../base/numbers';
import { roundTo } from '../../base/rounding';
import { getOdemeAdi, KASA_TIPI, ODEME_CINSI, toOdemeCinsi } from '../../domain/enums';
import { OWN_BOX } from '../../domain/payments';
import { userText } from '../../domain/user';
import { boxChoice } from '../../store/cashBoxes';
import { cachedData } from '../../store/referenceCache';
import {
  PAVOPAY_MEDIATOR_TYPES,
  PAVOPAY_PAYMENT_STATUS,
  PAVOPAY_PAYMENT_TYPES,
  type Payment,
} from './protocol';

const BOX_KINDS: readonly number[] = [
  KASA_TIPI.Nakit,
  KASA_TIPI.Çek,
  KASA_TIPI['Havale Sözü'],
  KASA_TIPI['Kredi Kartı'],
];

/** The user's cash boxes by kind of payment; of the `wanted` kinds of box only, if any are named. */
export function odemeListeGetir(wanted: readonly number[] = []) {
  return BOX_KINDS.filter((tip) => wanted.length === 0 || wanted.includes(tip))
    .map((tip) => ({
      odhrk_tipi: toOdemeCinsi(tip),
      odhrk_adi: getOdemeAdi(toOdemeCinsi(tip) ?? ''),
      kasalar: cachedData.KULLANICI_KASALAR.filter(
        ({ kasa_tipi }) => Number(kasa_tipi) === tip,
      ).map(boxChoice),
    }))
    .filter(({ kasalar }) => kasalar.length > 0);
}

/** The user's first cash box for a kind of payment. */
export const boxFor = (cinsi: number) =>
  odemeListeGetir().find(({ odhrk_tipi }) => odhrk_tipi === cinsi)?.kasalar[0];

/** By kind of payment, the code of that box, or else of the one that the user's typed entries go to. */
export const boxCodes = (): Readonly<Record<number, string>> =>
  Object.fromEntries(
    (['Nakit', 'Havale Sözü', 'Kredi Kartı'] as const).map((ad) => {
      const cinsi = ODEME_CINSI[ad];
      return [cinsi, boxFor(cinsi)?.kasa_kodu || userText(OWN_BOX[ad])];
    }),
  );

/** Nothing for what goes into no cash box: the open account, a meal voucher. */
function meansOf({ PaymentTypeId, PaymentMediatorId }: Payment): ODEME_CINSI | undefined {
  if (PaymentTypeId === PAVOPAY_PAYMENT_TYPES.NAKIT) return ODEME_CINSI.Nakit;
  if (PaymentTypeId === PAVOPAY_PAYMENT_TYPES.KREDI_KARTI) return ODEME_CINSI['Kredi Kartı'];
  const isTransfer =
    PaymentTypeId === PAVOPAY_PAYMENT_TYPES.ACIK_HESAP &&
    PaymentMediatorId === PAVOPAY_MEDIATOR_TYPES['Havale/EFT'];
  return isTransfer ? ODEME_CINSI['Havale Sözü'] : undefined;
}

/**
 * What a payment has brought in. Cash counts without its change: that may be missing, or what was given be
 * named as the amount, so it is the smaller of the two.
 */
function takenIn(payment: Payment): number {
  const cash = meansOf(payment) === ODEME_CINSI.Nakit && payment.CashPayment;
  const kept = cash ? cash.GivenAmount - cash.ChangeAmount : 0;
  const named = [payment.PaymentAmount, kept].filter((amount) => amount > 0);
  return named.length > 0 ? Math.min(...named) : 0;
}

const completed = (payments: readonly Payment[]) =>
  payments.filter(({ StatusId }) => StatusId === PAVOPAY_PAYMENT_STATUS.Completed);

export const totalTaken = (payments: readonly Payment[]): number =>
  completed(payments).reduce((sum, payment) => sum + takenIn(payment), 0);

/** The payment entries for what the terminal has taken. */
function entriesOf(payments: readonly Payment[]) {
  const kasalar = boxCodes();
  return payments.flatMap((payment) => {
    const cinsi = meansOf(payment);
    if (cinsi === undefined) return [];
    return {
      cinsi,
      referans: '',
      vade: formatYYYYMMDD(new Date()),
      kasa: kasalar[cinsi] ?? '',
      meblag: roundTo(takenIn(payment), 2),
      aciklama: '',
      hesapno: '',
      cekno: '',
      kasideyeri: '',
      doviz_cinsi: 1,
      kur_carpani: '1',
    };
  });
}

/** The entries, the box of each that has one, and the change: of `given`, where that is known. */
export function pavopayResultToKorvendPayments(payments: readonly Payment[], given = 0) {
  const taken = completed(payments);
  const odemeler = entriesOf(taken);
  const change =
    given > 0
      ? given - sumOf(odemeler, ({ cinsi, meblag }) => (cinsi === ODEME_CINSI.Nakit ? meblag : 0))
      : sumOf(
          taken,
          (it) => (meansOf(it) === ODEME_CINSI.Nakit && it.CashPayment?.ChangeAmount) || 0,
        );
  return {
    odemeler,
    kasalar: odemeler.flatMap(({ cinsi }) => boxFor(cinsi) ?? []),
    para_ustu: Math.max(roundTo(change, 2), 0),
  };
}
