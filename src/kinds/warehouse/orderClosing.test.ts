/*
 * Runs both closing steps on a document with one line, and checks the flag left in its header and
 * the question asked. The dialog is mocked to press the button with a given text.
 */
import { expect, test, vi } from 'vitest';
import { BaseDocument } from '../../document/document';
import { header, rules, setUpUser, stock } from '../../document/fixture';
import { SUBE_SIPARIS_ONAY_DURUM } from '../../domain/enums';
import { ask } from '../../ui/dialogs';
import { closeDeliveredOrders, closeShippedOrders } from './orderClosing';
import type { SevkEvrak } from './transferHeader';

vi.mock('../../ui/dialogs', () => ({ ask: vi.fn() }));

/** The flag after the step, or 'cancelled'; and what was asked. */
async function run(
  step: typeof closeShippedOrders,
  [ordered, open, entered]: number[],
  button?: string,
) {
  let asked = '';
  // If no button has the text, or none is given, the answer is undefined, which the steps take as
  // cancelled.
  vi.mocked(ask).mockImplementation(async ({ text, buttons }) => {
    asked = text;
    return buttons.find((it) => it.text === button)?.answer;
  });
  // Stored before, with less on it.
  const dsevk_siparis_kontrol_flg = SUBE_SIPARIS_ONAY_DURUM.SEVK_BEKLIYOR;
  const document = new BaseDocument<SevkEvrak>({ ...header(), dsevk_siparis_kontrol_flg }, rules());
  const line = await document.satirEkle(stock(), entered ?? 0);
  // Puts the order behind the line. With [5, 5, 3], five were ordered, five are open and three are
  // entered, so the document is short of its order.
  Object.assign(line, { sip_id: 1, asil_sip_miktar: ordered, sip_miktar: open });
  return {
    flag: (await step(document)) ? 'cancelled' : document.evrak.dsevk_siparis_kontrol_flg,
    asked,
  };
}

// The document starts out with a flag, so undefined in the first two rows shows that the step took
// the old one away. Under right 2 even a full shipment gets a flag.
test.each([
  [0, 3, undefined, undefined],
  [1, 5, undefined, undefined],
  [1, 3, 'Siparişi Kapat', 1],
  [1, 3, 'Sipariş Açık Kalsın', 0],
  [2, 5, undefined, 2],
  [2, 3, 'Kaydet', 2],
  [2, 3, 'İptal', 'cancelled'],
])(
  'with right %i, %i of 5 shipped and the answer %s, the order gets %s',
  async (right, shipped, button, flag) => {
    setUpUser({ yetki_pdsevk_siparis_kapatma: right });
    expect((await run(closeShippedOrders, [5, 5, shipped], button)).flag).toBe(flag);
  },
);

// The first row agrees throughout, so nothing is asked. In the second only the shipment is short,
// and the text must end there; in the third the shipment and the acceptance are both short, and
// the question names both.
test.each([
  [[5, 5, 5], undefined, /^$/, 3],
  [[5, 4, 4], 'Siparişi Onayla', /^Sipariş Edilen.*Yapılmış$/, 3],
  [[5, 4, 0], 'Siparişi Yeniden Aç', /Yapılmış ve Gönderilen/, 0],
])('a delivery of %j (ordered, shipped, accepted)', async (quantities, button, asked, flag) => {
  expect(await run(closeDeliveredOrders, quantities, button)).toEqual({
    flag,
    asked: expect.stringMatching(asked),
  });
});
