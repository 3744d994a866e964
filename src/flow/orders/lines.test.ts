/*
 * Fills sale documents from made-up order rows and checks the totals and lines that result. Each
 * test hands rows to `delivered`, which passes them through `tradeLines` and `fillFromOrders`
 * without asking a server. Before each test the store is opened and given the currencies and items
 * that the rows refer to.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { header, rules, setUpUser, sources } from '../../document/fixture';
import { SaleDocument } from '../../document/sale';
import { layOver, vergi_bilgileri } from '../../domain/user';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import type { TradeLine } from '../../sync/online/orderLines';
import { fillFromOrders, tradeLines } from './lines';

vi.mock('../../ui/waiting', () => ({ covered: (work: () => unknown) => work() }));

const ORDERS = { siparis_seri_no: ['A', 'A'], siparis_sira_no: [1, 2] };

const row = (given: Partial<TradeLine>): TradeLine => ({
  sip_id: 1,
  sip_satir_no: 0,
  stok_kodu: 'S1',
  stok_adi: 'Su',
  birim_id: 1,
  birimadi: 'ADET',
  birim_katsayi: 1,
  ordered: 1,
  delivered: 0,
  depodaki_miktar: 10,
  fiyat: 10,
  fiyat_liste_no: 1,
  doviz_cinsi: 1,
  doviz_kuru: 1,
  iskonto_oran1: 0,
  iskonto_oran2: 0,
  iskonto_oran3: 0,
  iskonto_oran4: 0,
  iskonto_oran5: 0,
  vergi_id: 1,
  ambar_adresi: '',
  barkod: '',
  beden_kodu: '',
  beden_id: 0,
  renk_kodu: '',
  renk_id: 0,
  ...given,
});

beforeEach(async () => {
  await openMemoryStore();
  setUpUser();
  await db.run(`INSERT INTO DOVIZ (id, kur_no, sembol, carpan, ana_doviz)
    VALUES (1, 1, 'TL', 1, 1), (2, 2, 'USD', 40, 0)`);
  await db.run(
    `INSERT INTO STOKLAR (id, stok_kodu, stok_cins_id) VALUES (1, 'S1', 0), (2, 'CRATE', -5)`,
  );
  // Comes after the inserts, since currency symbols are looked up in the cache and not in the
  // table.
  await loadCachedData();
});

async function delivered(...rows: TradeLine[]) {
  const sale = new SaleDocument(header(ORDERS), rules(), {}, sources());
  await fillFromOrders(sale, (orders, depoid) => tradeLines(rows, orders, depoid));
  // What is open on an order goes to `sip_miktar`; the quantity delivered is set here, to 1 for
  // each line.
  for (const line of sale.stok_listesi) await sale.satirMiktarDegistir(line, 1);
  return sale;
}

test('a currency has one rate, though each order has its own', async () => {
  const [first, second] = [40, 41].map((doviz_kuru, sip_id) =>
    row({ sip_id, doviz_cinsi: 2, doviz_kuru }),
  );
  // Two lines of 10 USD, both at 40: 400 + 400. With its own 41 the second would make it 810.
  expect((await delivered(first as TradeLine, second as TradeLine)).total).toBe(800);
});

test('VAT that is withheld on an item is withheld on what was ordered', async () => {
  layOver({ tevkifat_bilgileri: '[{"id":3,"kod":"601","tevkifat_oran":90}]' });
  vergi_bilgileri[1] = 20;
  await db.run('UPDATE STOKLAR SET tevkifat = 3 WHERE stok_kodu = ?', ['S1']);
  const sale = await delivered(row({ fiyat: 1000 }));
  // VAT is 20% of 1000, so 200; 90% of that, 180, is withheld, which leaves 1000 + 20.
  expect(sale.total).toBe(1020);
  expect(sale.stok_listesi[0]).toMatchObject({ tevkifat: 3, tevkifat_kod: '601' });
});

test('a container that was ordered takes no subtotal discount, also once it is stored', async () => {
  const sale = await delivered(row({ sip_id: 1 }), row({ sip_id: 2, stok_kodu: 'CRATE' }));
  sale.araToplamIskontoUygula(50);
  // Half off the item alone: 5, and 10 for the crate.
  expect(sale.total).toBe(15);
  const again = new SaleDocument(structuredClone(sale.evrak), rules(), {}, sources());
  // `fillFromOrders` did this for the first document; one built from stored data needs the call
  // itself.
  await again.readContainers();
  again.araToplamIskontoUygula(10);
  // 9 + 10: the new 10% replaces the earlier 50%.
  expect(again.total).toBe(19);
});
