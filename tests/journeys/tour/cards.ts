/*
 * Leads a guide through the screens for customers, stocks, older ways to start a document, pickers
 * and invoices, and exports these walks as one tour. A walk opens an address, waits for a selector
 * that proves the screen is there, and has it judged under a name. `look` leaves the screen as it
 * is for the next step, while `glance` closes the modal it has judged. Since `open` goes by way of
 * the main menu, a walk may end on any screen.
 */
import { choose, goBack, IRI_MERCIMEK, MERCIMEK, scan, takeOrdered, tap } from '../steps';
import { start } from './documents';
import { DIALOG, type Guide, POPUP, SHEET, type Tour } from './guide';

declare global {
  var PelmorAPI: typeof import('../../../src/scripts/sync').PelmorAPI;
}

const SALES = '/zpages/pelmor_satis';

async function customers(guide: Guide): Promise<void> {
  const { page, look, glance, open, press } = guide;
  await open(`${SALES}/cari/cari/`);
  await look('customers', '.pick-row');
  await press('.pick-row');
  await look('customer: actions', SHEET);
  await choose(page, 'Cari Bakiye Göster');
  // Leaves out the sheet of actions, which may still be closing, and the preloader, so that only
  // the balance itself is judged.
  await glance('customer: balance', '.modal-in:not(.choices, .dialog-preloader)');
  await press('.pick-row');
  await choose(page, 'Ekstre');
  await press('.calendar-month-current .calendar-day');
  await press('.calendar-month-current .calendar-day-today');
  // Not a glance: the calendar has to stay open for the button that confirms the two days.
  await look('date range', '.calendar');
  await tap(page, 'Tamam');
  // The popup with the calendar matches `POPUP` too, so without this exclusion it could be judged
  // as the statement.
  await glance('statement', `${POPUP}:not(:has(.calendar))`);
  await press('.pick-row');
  await choose(page, 'Düzenle');
  await look('customer: card', '.address-card');
  await press('.address-actions button');
  await look('customer: address', '#adres');
  await open(`${SALES}/rota/rota/`);
  await look('route', '.visit');
  await press('.visit');
  await glance('route: actions', SHEET);
}

async function stocks(guide: Guide): Promise<void> {
  const { page, look, open, press } = guide;
  await open(`${SALES}/stok/stok/`);
  await look('stocks', '.stock-row');
  await press('.stock-row');
  await look('stock: actions', SHEET);
  await choose(page, 'Düzenle');
  await look('stock: card', '#stok_adi');
  await open(`${SALES}/fiyatgor/fiyatgor/`);
  await scan(page, MERCIMEK);
  await guide.glance('price checker', DIALOG);
  await open('/workgroup/');
  // `void` drops what the call returns, so `evaluate` does not wait for it while the picker is
  // still to be judged.
  await page.evaluate(() => void hariciStokEkle());
  await guide.glance('stock picker', `${POPUP} .stock-row`);
}

async function older(guide: Guide): Promise<void> {
  const { page, look, glance, open } = guide;
  await open('/zpages/older_start/tabs');
  await start(guide, 'two tabs', 'Ahmet Bakkaliyesi');
  await takeOrdered(page, IRI_MERCIMEK);
  await look('two tabs: lines', '.line-face');
  await tap(page, 'Stok Ekle');
  await look('two tabs: stocks', '.stock-row');
  await goBack(page);
  await page.getByRole('tab', { name: 'Tahsilat' }).click();
  await look('two tabs: collection', '.page-current .total');

  await open('/zpages/older_start/saleCards');
  await start(guide, 'older cards', 'Ahmet Bakkaliyesi');
  await page.getByRole('button', { name: 'Artır' }).first().click();
  await look('older cards', '.stock-card');
  await tap(page, 'Sepet');
  await glance('older basket', '.basket-card');

  await open('/zpages/older_start/countList');
  // Filled in before `start`, which presses the main button and so leaves the form.
  await page.locator('#sayim_evrak_no').fill('7');
  await start(guide, 'older count');
  await takeOrdered(page, MERCIMEK);
  await look('older count: lines', '.line-face');
  await tap(page, 'Stok Ekle');
  await look('older count: stocks', '.stock-row');
}

async function addressPicker(guide: Guide): Promise<void> {
  await guide.open(`${SALES}/carisec/carisec/`);
  await guide.look('customer picker page', '.pick-row');
  // A customer is pressed first, before the page that picks one of the addresses is opened.
  await guide.press('.pick-row');
  await guide.open(`${SALES}/carisec/cariadressec/`);
  await guide.look('address picker page', '.pick-row');
}

async function terminalInvoices({ page, server, open, glance }: Guide): Promise<void> {
  // Both ids come from the first rows of the server's own tables, and they go into the invoice as
  // well as the address below, so that the two agree.
  const cari_id = Number(server.wholesaler.rows('CARI_HESAPLAR')[0]?.id);
  const cari_adres_id = Number(server.wholesaler.rows('CARI_HESAP_ADRESLERI')[0]?.id);
  const invoice = { uuid: 'TOUR', pavopay_sale_id: 1, cari_id, cari_adres_id };
  // The function runs in the page and cannot see this scope, so the invoice is handed over as an
  // argument. It is awaited before the list opens.
  await page.evaluate((paid) => PelmorAPI.CreatePelmorPavoFatura(paid, 1250), invoice);
  await open(`/zpages/popups/document_pavopay_fatura_menu/${cari_id}/${cari_adres_id}`);
  await glance('invoices for the terminal', '.terminal-invoices li');
}

export const cards: Tour = {
  routes: /pelmor_satis|popups|older_start|deposayim|barkod_tanit/,
  walks: { customers, stocks, older, addressPicker, terminalInvoices },
};
