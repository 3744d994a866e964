/*
 * Checks the limits on quantities and the choice of page for the older card screen. Each test sets
 * the user's settings first, because the code under test reads them at the time of the call.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { header, rules, setUpUser, sources } from '../../document/fixture';
import { SaleDocument } from '../../document/sale';
import { leastOf } from './basketPopup';
import { withinStock } from './cardModes';
import { olderKinds } from './kinds';

vi.mock('../../ui/dialogs', () => ({ askConfirm: async () => true, showAlert: async () => {} }));

beforeEach(() => setUpUser({ depo_miktarkontrol_satis: 2 }));

test.each([
  ['sold', 0, 2],
  ['taken back', 1, 5],
])(
  'above what the warehouse holds nothing is sold, but taken back: %s',
  (_, normal_iade, taken) => {
    const document = new SaleDocument(header({ normal_iade }), rules(), {}, sources());
    // From 2 the step wants 5 while 3 are in stock: a sale stays at 2, a return gets its 5.
    expect(withinStock(document, 3, () => 5)(2)).toBe(taken);
  },
);

test.each([
  [0, 1, 1],
  [0, 0.25, 0.1],
  [2, 1, 0.1],
])('with %i decimals "−" leaves a line of %d with at least %d', (decimals, now, least) => {
  setUpUser({ ondalik_basamak_miktar: decimals });
  // In the first row 0.1 rounds to 0 and the fallback gives 1.
  expect(leastOf(now)).toBe(least);
});

test('who may add by barcode only gets the list, which can be scanned into', () => {
  const draft = new SaleDocument(header(), rules(), {}, sources());
  const pageOf = (yetki_sadece_barkodla_stok: number) => {
    setUpUser({ yetki_sadece_barkodla_stok });
    const kind = olderKinds.get('saleCards');
    return kind?.editor.page({ kind, draft });
  };
  expect([pageOf(0), pageOf(1)]).toEqual([
    expect.stringContaining('satisv2'),
    expect.stringContaining('document_body/'),
  ]);
});
