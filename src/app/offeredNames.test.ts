import { expect, test } from 'vitest';
import { header, setUpUser } from '../document/fixture';
import { setOpenDocument } from '../document/open';
import { quotation } from '../kinds/sales/quotation';
import { openMemoryStore } from '../store/memoryStore';
import { publishOperations } from './operations';

/** What the scripts of companies count on, by subject, with its type. */
const OFFERED: Record<string, string> = {
  // Documents, their lines and prices
  'AYNIKODLU_STOK_KONTROL_TIP.YENI': 'number',
  'DEPOMIKTAR_KONTROL_TIP.DURDUR': 'number',
  'EVRAK_TURU.IRSALIYE': 'number',
  'SIPARISDISI_STOK_KONTROL_TIP.EKLEME': 'number',
  'SIPARISMIKTAR_KONTROL_TIP.DURDUR': 'number',
  'TICARET_TURU.TAXFREE': 'number',
  glb_depo_sevk_islem_tipi: 'number',
  glb_mevcut_evrak_seri: 'string',

  // Customers, routes and stock cards

  // Printers, designs, labels and scales

  // The back office and the marketplace
};

test('scripts find each name, and what they expect behind it', async () => {
  await openMemoryStore();
  setUpUser({});
  publishOperations();
  setOpenDocument(quotation.open(header({}), {}));
  const sortOf = (name: string): unknown => {
    try {
      return new Function(`return typeof ${name}`)();
    } catch (error) {
      return String(error);
    }
  };
  expect(Object.fromEntries(Object.keys(OFFERED).map((name) => [name, sortOf(name)]))).toEqual(
    OFFERED,
  );
});
