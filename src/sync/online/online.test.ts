/*
 * Runs order and quotation searches, messages and the reading of order lines, mostly against a
 * simulated back office. The office and its wholesaler are shared by the tests; beforeEach opens
 * the store, clears the mocks, and resets the office before signing in. Faults given to
 * office.misbehave are used up one per request, which the message test relies on when it queues
 * two and expects the third request to work.
 */
import * as v from 'valibot';
import { beforeEach, expect, test, vi } from 'vitest';
import { DOLAR } from '../../../peers/backOffice/data/company';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import type { Fault } from '../../../peers/faults';
import { anyList } from '../../base/schemas';
import type { Text } from '../../languages';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { kickPelmorUser } from '../account/account';
import { mesaj_bildirim_getir, mesaj_okundu_isaretle } from './online';
import { tradeLine } from './orderLines';
import { online_siparis_getir, online_teklif_getir, SIP_TIPI } from './orders';
import { onUnreadRows, readable } from './readable';
import { texts } from './texts';

vi.mock('../account/account', () => ({ kickPelmorUser: vi.fn(async () => undefined) }));

const { office, wholesaler, signIn } = await openTestOffice();
const order = (tip: unknown) => {
  const found = wholesaler.orders.find((one) => one.tip === tip);
  if (!found) throw new Error('The wholesaler has no such order');
  return found;
};
const filter = {
  baslangic_tarihi: '2023-01-01',
  bitis_tarihi: '2050-12-31',
  cari_kodu: '',
  depo_no: order(SIP_TIPI.SATINALMA).depo_no,
};

beforeEach(async () => {
  await openMemoryStore();
  vi.clearAllMocks();
  office.reset();
  signIn();
});

test('orders and quotations come with the same members, whatever order they travel in', async () => {
  for (const tip of [SIP_TIPI.SATINALMA, 'teklif'] as const) {
    // The back office reads its orders once.
    office.reset();
    // This is the wholesaler's own object, not a copy, so the changes below reach what the office
    // serves after the reset.
    const open = order(tip);
    // 22:13:20 UTC, which is the next day here.
    open.tarih = new Date(1_700_000_000_000);
    open.toptan = true;
    open.doviz_id = DOLAR;
    const wanted = { ...filter, depo_no: open.depo_no, cari_kodu: open.cari_kodu };
    const found =
      tip === 'teklif'
        ? await online_teklif_getir(wanted)
        : await online_siparis_getir(tip, wanted);
    // Any other outcome becomes an empty list, and the match below then fails on undefined.
    const orders = found.outcome === 'found' ? found.rows : [];
    expect(orders.find(({ sira_no }) => sira_no === open.sira_no)).toMatchObject({
      seri_no: open.seri_no,
      tarih: '2023-11-15',
      cari_kodu: open.cari_kodu,
      ticaret_turu: 0,
      ...(tip !== 'teklif' && { sorumluluk_merkezi: open.sorumluluk_merkezi }),
      doviz_id: DOLAR,
      kur_carpani: expect.toSatisfy((rate) => rate > 1),
    });
  }
});

test('under MIKROV16 an order keeps its currency, whose id is a text', async () => {
  office.change({ change: 'user', set: { entegrasyon_tipi: 2 } });
  const found = await online_siparis_getir(SIP_TIPI.SATINALMA, filter);
  const ids = found.outcome === 'found' ? found.rows.map(({ doviz_id }) => doviz_id) : [];
  const guid = expect.stringMatching(/^[\da-f-]{36}$/);
  // The set drops repeats: the orders found use two currencies, and each id has to be a
  // 36-character text.
  expect([...new Set(ids)]).toEqual([guid, guid]);
});

// The change is laid over the filter. The first two rows need no fault; the others make the office
// misbehave for the next request.
test.each<[said: Text, change: Partial<typeof filter>, fault?: Omit<Fault, 'method'>]>([
  [texts.warehouseRequired, { depo_no: '' }],
  [texts.noOpenOrders, { cari_kodu: 'nobody' }],
  [texts.unidentifiedError, {}, { kind: 'status', status: 99 }],
  [texts.unidentifiedError, {}, { kind: 'nonsense' }],
  [texts.serverUnreachable, {}, { kind: 'drop' }],
])('a search without orders says why: %s', async (said, change, fault) => {
  if (fault) office.misbehave([fault]);
  expect(await online_siparis_getir(SIP_TIPI.MUSTERI, { ...filter, ...change })).toMatchObject({
    message: said,
  });
  // None of these outcomes may lead to kickPelmorUser.
  expect(kickPelmorUser).not.toHaveBeenCalled();
});

test('a message comes until it is marked as read, and trouble only means no message', async () => {
  office.change({ change: 'message', metin: 'Depo 17:00’de kapanır', tip: 1 });
  office.misbehave([{ kind: 'status' }, { kind: 'drop' }]);
  expect([await mesaj_bildirim_getir(), await mesaj_bildirim_getir()]).toEqual([[], []]);
  const [message] = await mesaj_bildirim_getir();
  expect(message).toMatchObject({ tip: 1, metin: 'Depo 17:00’de kapanır' });
  office.misbehave([{ kind: 'drop' }]);
  // Silences one console.error for the failed marking. The message stays unread after it, so the
  // second try can still succeed.
  vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
  expect(await mesaj_okundu_isaretle(message?.id ?? 0)).toBe(false);
  expect(await mesaj_okundu_isaretle(message?.id ?? 0)).toBe(true);
  expect(await mesaj_bildirim_getir()).toEqual([]);
});

test('an order line is read with either decimal sign; one whose factor, rate or discount can not be used is left out and named', async () => {
  await db.run(
    "INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (1, 1, 'TL', 1), (2, 2, 'USD', 41.85)",
  );
  // Has to follow the insert, because the rate of 41.85 expected below comes from the cached
  // currencies.
  await loadCachedData();
  const unread = vi.fn();
  onUnreadRows.subscribe(unread);
  // Name and factor by turns, for units 1 and 2. The '-12,0' comes out as a birim_katsayi of 12:
  // the sign is dropped and the comma read as a decimal point.
  const units = ['ADET', '1', 'KOLİ', '-12,0'];
  // Cells are read by position: 4 is the unit, 5 onwards the unit names and factors, 13 the
  // quantity, 16 the price and 18 the currency.
  const row = (no: number, unit: number, factors: unknown[], quantity: unknown, currency: number) =>
    Object.assign(Array(40).fill(''), [no, 0, 'S1', 'Su', unit, ...factors], {
      13: quantity,
      16: '6,5',
      18: currency,
    });
  // Only the first row survives; with no name in cell 3, its code S1 serves as stok_adi. The rest
  // fail in turn: not a list, a null factor for unit 2, the quantity 'çok', currency 9 without a
  // rate, and a discount of 120.
  const rows = [
    Object.assign(row(1, 2, units, '12,50', 2), { 3: null }),
    'odd',
    row(2, 2, ['ADET', 1, 'KOLİ', null], 3, 1),
    row(3, 1, units, 'çok', 1),
    row(4, 1, units, 3, 9),
    Object.assign(row(5, 1, units, 3, 1), { 20: '120,0' }),
  ];
  expect(readable(rows, (values) => tradeLine(v.parse(anyList, values)))).toMatchObject([
    {
      sip_id: 1,
      stok_adi: 'S1',
      birim_katsayi: 12,
      ordered: 12.5,
      fiyat: 6.5,
      doviz_kuru: 41.85,
    },
  ]);
  // One call reports the five dropped rows together.
  expect(unread.mock.calls[0]?.[0]).toHaveLength(5);
});
