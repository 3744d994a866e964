/*
 * Runs `requestBluetoothPermission` against a simulated handheld and checks its outcome, that
 * disconnecting comes first, and how many permission questions follow.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createHandheld } from '../../peers/shell/handheld';
import { requestBluetoothPermission } from './bluetooth';

afterEach(() => vi.unstubAllGlobals());

const NOT_ALLOWED = 'Bluetooth yazıcı ile çalışılabilmesi için yetkinin verilmesi gerekmektedir!';

// Version 11 is below 12, so nothing is asked and the refusal has no effect; `12.1` parses to 12
// and asks both. A refusal ends the loop, after one question for the first permission and two for
// the second.
test.each([
  { version: '11', refused: ['BLUETOOTH_SCAN'], questions: 0, answer: 'allowed' },
  { version: '12.1', refused: [], questions: 2, answer: 'allowed' },
  { version: '13', refused: ['BLUETOOTH_SCAN'], questions: 1, answer: NOT_ALLOWED },
  { version: '13', refused: ['BLUETOOTH_CONNECT'], questions: 2, answer: NOT_ALLOWED },
])('Android $version, refusing $refused', async ({ version, refused, questions, answer }) => {
  const handheld = createHandheld({ version, refused });
  vi.stubGlobal('window', { terminalBridge: handheld });
  vi.stubGlobal('localStorage', { getItem: () => 'id' });
  vi.stubGlobal('navigator', { userAgent: '' });

  const asked = requestBluetoothPermission().then(() => 'allowed');
  expect(await asked.catch((error: Error) => error.message)).toBe(answer);
  expect(handheld.calls[0]).toBe('bluetooth.disconnect');
  expect(handheld.calls.filter((call) => call === 'permissions.request')).toHaveLength(questions);
});
