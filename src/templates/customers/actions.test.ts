/*
 * Checks that an action chosen from a customer's sheet runs with the code he has by then, even if
 * that code changed while the sheet was open.
 */
import { expect, test, vi } from 'vitest';
import { onCardsRecoded } from '../../store/cards/following';
import type { Choice } from '../../ui/choose';
import { chooseAction } from './actions';

vi.mock('../../ui/choose', () => ({
  async choose(choices: readonly Choice<unknown>[]) {
    const recodings = [{ from: 'A', to: 'B' }];
    onCardsRecoded.publish({ register: 'customers', recodings, values: {} });
    return choices[0]?.answer;
  },
}));

test('an action is about the customer whose sheet was opened, though another gets his code', async () => {
  const customer = { cari_kodu: 'A', cari_adi: 'ALI' };
  const run = vi.fn(() => customer.cari_kodu);
  await chooseAction(customer, [{ icon: '', text: '', run }]);
  expect(run).toHaveReturnedWith('B');
});
