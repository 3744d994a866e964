import { formatYYYYMMDD } from '../../base/dates';
import { isNumeric } from '../../base/numbers';
import { ODEME_CINSI } from '../../domain/enums';
import { type PaymentEntry, paymentInLira } from '../../domain/payments';
import type { Text } from '../../languages';
import { texts } from './texts';

/** What the user is told about an entry; nothing when it may be added. */
export type EntryFaults = (entry: PaymentEntry) => Text[];

type Check = (entry: PaymentEntry) => Text | false;

const isCash = ({ cinsi }: PaymentEntry): boolean => cinsi === ODEME_CINSI.Nakit;

const box: Check = ({ kasa }) => kasa === '' && texts.noCashBox;
const reference: Check = (entry) =>
  !isCash(entry) && entry.referans.trim() === '' && texts.referenceMissing;
/** Its kuruş don't count: what is due may always be paid. */
const length: Check = ({ meblag }) =>
  String(meblag).replace(/\.\d{1,2}$/, '').length > 8 && texts.amountTooLong;
const due: Check = ({ vade }) => vade === '' && texts.dueMissing;
const past: Check = ({ vade }) => vade !== '' && vade < formatYYYYMMDD(new Date()) && texts.duePast;
const amount: Check = (entry) => {
  if (entry.meblag === '') return texts.amountMissing;
  return !(isNumeric(entry.meblag) && paymentInLira(entry) > 0) && texts.amountInvalid;
};

const failed = (entry: PaymentEntry, checks: readonly Check[]): Text[] =>
  checks.map((check) => check(entry)).filter((fault) => fault !== false);

/** Money that comes in: all faults at once, then those of `more`. No box and a long amount stand alone. */
export function collectionFaults(entry: PaymentEntry, ...more: Check[]): Text[] {
  const [alone] = failed(entry, [box, length]);
  return alone ? [alone] : failed(entry, [reference, due, past, amount, ...more]);
}

/** Money that goes out: the first fault only. Cash may have been paid on an earlier day. */
export const paymentFaults: EntryFaults = (entry) =>
  failed(entry, [box, reference, due, length, ...(isCash(entry) ? [] : [past]), amount]).slice(
    0,
    1,
  );
