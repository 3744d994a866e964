/*
 * Pins account receipts character by character: the opening bytes, the plain letters, the columns,
 * and how a long figure takes its room from the name. The clock is set for all tests because the
 * head prints the current time.
 */
import { expect, test, vi } from 'vitest';
import { outputText } from '../job';
import { accountReceipt, DEPOSIT_RECEIPT, STATEMENT_RECEIPT } from './receipt';

vi.setSystemTime(new Date(2024, 2, 5, 9, 7, 3));

test('a statement, on a printer with a page end and a head of its own', () => {
  const rows = [['05.03.2024', '*Tahsilat Makbuzu', 'A', '100.00', '-1500.50']];
  const settings = { sayfasonuislemi: 2, yazicitip: 1 };
  expect(outputText(accountReceipt(STATEMENT_RECEIPT, 'Çağ Gıda', rows, settings))).toBe(
    [
      '\b\r\x1bc\x00\x02\x1b@CARI HESAP EKSTRESI',
      'Sayin, Cag Gida',
      'Ekstre Tarihi : 2024-03-05 09:07:03',
      '',
      'Tarih      Evrak          Tip    Tutar    Bakiye',
      '= = = = = = = = = = = = = = = = = = = = = = = =',
      '05.03.2024 *Tahsilat Makbu A    100.00  -1500.50',
      '\n\n\n\n\n',
    ].join('\n'),
  );
});

test('long figures are printed whole, within the width of the paper', () => {
  const lines = (...[layout, cells]: [typeof STATEMENT_RECEIPT, string[]]) =>
    outputText(accountReceipt(layout, 'A', [cells], {})).split('\n');
  // The figures have 10 and 12 characters for columns of 9, so 1 + 3 are missing and the name
  // shrinks from 15 to 11. The line stays at 48.
  const sale = ['05.03.2024', 'Normal Satış Faturası', 'B', '2500000.75', '-12500000.75'];
  expect(lines(STATEMENT_RECEIPT, sale)[6]).toBe(
    '05.03.2024 Normal Sati B 2500000.75 -12500000.75',
  );
  // The quantity needs 8 characters in a column of 6, so the name keeps 18 of its 20. No gap is
  // set between the two, hence they touch.
  const crate = ['05.3.24', 'Plastik Kasa 24 Gozlu Mavi', '-2500.50', '13.00'];
  expect(lines(DEPOSIT_RECEIPT, crate)[6]).toBe('05.3.24   Plastik Kasa 24 Go-2500.50      13.00');
});

test('a deposit line keeps to 47 columns', () => {
  const rows = [['05.3.24', 'Plastik Kasa 24 Gozlu Mavi', '-2.00', '13.00']];
  const lines = outputText(accountReceipt(DEPOSIT_RECEIPT, 'A', rows, {})).split('\n');
  // The sheet writes one initialisation itself, and `accountReceipt` adds the second.
  expect(lines[0]).toBe('\x1b@\x1b@CARI DEPOZITO BAKIYESI');
  expect(lines[6]).toBe('05.3.24   Plastik Kasa 24 Gozl -2.00      13.00');
});
