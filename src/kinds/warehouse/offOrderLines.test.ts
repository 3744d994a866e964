/*
 * Checks how the user's rule and answer decide on a planned transfer with a line that no order
 * asked for.
 */
import { expect, test, vi } from 'vitest';
import { BaseDocument } from '../../document/document';
import { header, rules, setUpUser, sources, stock } from '../../document/fixture';
import { askConfirm } from '../../ui/dialogs';
import { checkOffOrderLines } from './offOrderLines';

vi.mock('../../ui/dialogs', () => ({ askConfirm: vi.fn() }));

// Each row is the rule, the answer and whether the transfer passes. Rule 2 refuses even though the
// answer would be yes.
test.each([
  [0, true, true],
  [1, true, true],
  [1, false, false],
  [2, true, false],
])('a planned transfer of what nobody ordered, rule %i', async (rule, confirmed, passes) => {
  setUpUser({ miktarkontrol_planli_deposevk: rule });
  vi.mocked(askConfirm).mockResolvedValue(confirmed);
  const document = new BaseDocument(header(), rules(), {}, sources());
  // The quantity of 1 gets past the refusal of empty transfers, so the rule itself is reached.
  await document.satirEkle(stock(), 1);
  expect((await checkOffOrderLines(document)) === undefined).toBe(passes);
});
