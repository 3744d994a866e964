import { formatYYYYMMDD, formatYYYYMMDDTIME } from '../../base/dates';
import { KASA_TIPI, ODEME_CINSI } from '../../domain/enums';
import { OWN_BOX, type PaymentEntry } from '../../domain/payments';
import { userText } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { boxChoice, kasalar_getir } from '../../store/cashBoxes';
import { cachedData } from '../../store/referenceCache';
import { choose } from '../../ui/choose';
import type { EntryFaults } from './entryChecks';
import { odemehareket_popup } from './entryPopup';
import { texts } from './texts';

/** How a kind of document takes its payment entries. */
export interface EntryRules {
  /** Above the payment kinds. */
  question: Text;
  /** What a cheque is stored as. */
  cek_cinsi: number;
  faults: EntryFaults;
  /** An entry may be in any currency of the company; else it is in TL and names none. */
  dovizli: boolean;
  /** What the amount field begins with. */
  meblag_deger?: number;
  /** A card payment is due when its chosen box says so. */
  kart_vade_kilit?: boolean;
}

interface PaymentKind {
  ad: keyof typeof OWN_BOX;
  icon: string;
  text: Text;
  title: Text;
}

// biome-ignore format: a table
const PAYMENT_KINDS: readonly PaymentKind[] = [
  { ad: 'Nakit', icon: 'money-bill', text: texts.cash, title: texts.newCash },
  { ad: 'Çek', icon: 'money-check', text: texts.cheque, title: texts.newCheque },
  { ad: 'Senet', icon: 'file-signature', text: texts.bill, title: texts.newBill },
  { ad: 'Havale Sözü', icon: 'building-columns', text: texts.moneyOrder, title: texts.newTransfer },
  { ad: 'Kredi Kartı', icon: 'credit-card', text: texts.card, title: texts.newCard },
];

/** D1-20240305090703 */
const newReference = (): string =>
  `${userText('kod_eki')}-${formatYYYYMMDDTIME(new Date()).replace(/\D/g, '')}`;

export const choosePaymentKind = (rules: EntryRules): Promise<PaymentKind | undefined> =>
  choose(
    PAYMENT_KINDS.map((it) => ({ icon: it.icon, text: ceviriGetir(it.text), answer: it })),
    ceviriGetir(rules.question),
  );

/** The `cinsi` of its entries. */
export const codeOf = ({ ad }: PaymentKind, rules: EntryRules): number =>
  ad === 'Çek' ? rules.cek_cinsi : ODEME_CINSI[ad];

/** Asks for a payment kind, then for its entry; nothing when the user cancels. */
export async function odemeliste_hareketekle(rules: EntryRules): Promise<PaymentEntry | undefined> {
  const kind = await choosePaymentKind(rules);
  return kind && askEntry(kind, rules);
}

export async function askEntry(
  kind: PaymentKind,
  rules: EntryRules,
): Promise<PaymentEntry | undefined> {
  const kasa = userText(OWN_BOX[kind.ad]);
  const kasalar = (kasa ? [] : await kasalar_getir())
    .filter(({ kasa_tipi }) => kasa_tipi === KASA_TIPI[kind.ad])
    .map(boxChoice);
  return odemehareket_popup({
    odemehareket_baslik: ceviriGetir(kind.title),
    cinsi: codeOf(kind, rules),
    ref_kodu: kind.ad === 'Nakit' ? '' : newReference(),
    curdate: formatYYYYMMDD(new Date()),
    vade_kilit: kind.ad === 'Kredi Kartı' && kasalar.length > 0 && rules.kart_vade_kilit === true,
    meblag_deger: rules.meblag_deger ?? 0,
    dovizler: rules.dovizli ? cachedData.DOVIZ : undefined,
    cek_gosterilsin: kind.ad === 'Çek',
    kasa,
    kasalar,
    faults: rules.faults,
  });
}
