import { isNumeric } from '../../base/numbers';
import { isRecord } from '../../base/payload';
import { userText } from '../../domain/user';

/**
 * All that a design can show of one document: texts, numbers and lists of such records. Designs name
 * its members, and it survives being stored as JSON.
 */
export type PrintRecord = Readonly<Record<string, unknown>>;

/** The value of an amount as a record has it, with or without its currency; NaN if it has none. */
export function readAmount(member: unknown): number {
  const [digits = ''] = String(member).trim().split(' ');
  const plain = digits.includes(',') ? digits.replaceAll('.', '').replace(',', '.') : digits;
  return isNumeric(plain) ? Number(plain) : Number.NaN;
}

/** By a name out of a design, which may be any word. */
export const memberOf = (record: PrintRecord, name: string): unknown =>
  Object.hasOwn(record, name) ? record[name] : undefined;

/** Control characters become blanks: a name must not command the printer, nor a note begin a row. */
export const textOf = (member: unknown): string =>
  String(member ?? '').replace(/\r\n|\p{Cc}/gu, ' ');

/** A date without its time. Not all have two digits for the day. */
export const dayOf = (member: unknown): string => textOf(member).trim().split(/[ T]/)[0] ?? '';

export const listOf = (member: unknown): PrintRecord[] =>
  Array.isArray(member) ? member.filter(isRecord) : [];

export const salesRep = (record: PrintRecord): unknown =>
  record.plasiyer_adi ?? userText('tam_adi');

const PAYMENT_NAMES: Readonly<Record<number, string>> = {
  [-1]: 'Y.CEKI',
  0: 'NAKIT',
  1: 'CEK',
  2: 'SENET',
  17: 'H.SOZU',
  19: 'K.KARTI',
  100: 'A.HESAP',
};

/** How paper names a kind of payment. */
export const odemeTipiGetir = (code: unknown): string =>
  (isNumeric(code) && PAYMENT_NAMES[Number(code)]) || '';
