/*
 * Runs the same entries through both fault checks, since collections and payments out differ in
 * order and in number of messages. Each table row changes some fields of one faultless card entry
 * and names the expected texts by key.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { formatYYYYMMDD } from '../../base/dates';
import { PaymentEntry } from '../../domain/payments';
import { collectionFaults, paymentFaults } from './entryChecks';
import { texts } from './texts';

type Fault = keyof typeof texts;

/**
 * Passes both checks just barely: three decimals are not cut off, so '4500.125' counts as 8
 * characters, the most allowed, and a due date of today is not yet past.
 */
const card = {
  cinsi: 19,
  kasa: 'K1',
  referans: 'R',
  vade: formatYYYYMMDD(new Date()),
  meblag: '4500.125',
};

// Amounts are judged in lira: 0.01 at a rate of 0.2 is 0.002 and refused, while 0.004 at 4000 is
// 16 and accepted.
test.each<[Partial<PaymentEntry>, Fault[], Fault[]]>([
  [{}, [], []],
  [{ cinsi: 0, referans: '' }, [], []],
  [{ kasa: '', meblag: '' }, ['noCashBox'], ['noCashBox']],
  [{ referans: '', vade: '' }, ['referenceMissing', 'dueMissing'], ['referenceMissing']],
  [{ vade: '', meblag: '1.2345678' }, ['amountTooLong'], ['dueMissing']],
  [{ vade: '2020-01-01', meblag: '' }, ['duePast', 'amountMissing'], ['duePast']],
  [{ cinsi: 0, vade: '2020-01-01' }, ['duePast'], []],
  [{ meblag: '126484.32' }, [], []],
  [{ meblag: '100000000' }, ['amountTooLong'], ['amountTooLong']],
  [{ meblag: '0' }, ['amountInvalid'], ['amountInvalid']],
  [{ meblag: '0.004' }, ['amountInvalid'], ['amountInvalid']],
  [{ meblag: '0.01', kur_carpani: 0.2 }, ['amountInvalid'], ['amountInvalid']],
  [{ meblag: '0.004', kur_carpani: 4000 }, [], []],
  [{ meblag: '1.000.5' }, ['amountInvalid'], ['amountInvalid']],
])('%o: a collection says %o, a payment out %o', (given, collected, paid) => {
  const entry = v.parse(PaymentEntry, { ...card, ...given });
  expect(collectionFaults(entry)).toEqual(collected.map((key) => texts[key]));
  expect(paymentFaults(entry)).toEqual(paid.map((key) => texts[key]));
});
