import { afterEach, expect, test, vi } from 'vitest';
import { createHandheld } from '../../peers/shell/handheld';
import { showAlert } from '../ui/dialogs';
import { delmeasap, prepare, testprint } from './printers';

vi.mock('../ui/dialogs', () => ({ showAlert: vi.fn() }));
afterEach(() => vi.unstubAllGlobals());

test('a raw command goes to the first USB printer, or the user hears that there is none', async () => {
  const handheld = createHandheld({ usbPrinters: ['Kasa', 'Depo'] });
  vi.stubGlobal('window', { terminalBridge: handheld });
  await delmeasap('\x1bi');
  expect(handheld.written).toEqual([{ to: 'Kasa', text: '\x1bi' }]);

  vi.stubGlobal('window', { terminalBridge: createHandheld() });
  await delmeasap('\x1bi');
  expect(showAlert).toHaveBeenCalledExactlyOnceWith('USB Yazıcı Bulunamadı!');
});

test('a design need not have rules, patterns or page settings, and may write numbers as texts', () => {
  const alanlar = [{ type: 'documentno', row: '1', col: '2', field_length: '3' }];
  expect(testprint({ documentno: 'B123' }, { alanlar }).map(({ data }) => data)).toEqual([
    '\x1b@\n',
    '\x1b@  B12\n\n\n\n\n',
  ]);
});

test('pixels are packed from the highest bit, and a short last byte is filled', () => {
  expect(atob(prepare([1, 1, 0, 0, 0, 1, 1, 1, 0, 1]))).toBe('\xc7\x40');
});
