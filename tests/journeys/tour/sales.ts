/*
 * Takes the selling screens from the choice of a customer to documents that are stored and sent,
 * and hands each stop to the guide, which has the screen checked. The walks run one after another
 * on the same page and server, in the order in which `sales.walks` lists them. Each begins by
 * opening a path of its own, so it doesn't matter where the walk before it has stopped. Their
 * documents do matter: `reports` needs a stored sale and comes last.
 */
import { goBack, MERCIMEK, MERCIMEK_KOLI, scan, takeOrdered, tap } from '../steps';
import { confirmDialog } from '../terminal';
import { fill, lookAtList, payCash, start } from './documents';
import { DIALOG, EDITOR, type Guide, POPUP, SHEET, type Tour } from './guide';

const SALES = '/zpages/pelmor_satis';
const BUYER = 'Ahmet Bakkaliyesi';

async function sale(guide: Guide): Promise<void> {
  const { page, look, glance, open, press } = guide;
  await open(`${SALES}/satis/satissecim/`);
  await press('#carisecim');
  await glance('customer picker', `${POPUP} .pick-row`);
  await press('.header-more');
  await press('.search-link');
  await glance('option list', `${POPUP} li`);
  await start(guide, 'sale', BUYER);
  await look('sale: empty editor', `${EDITOR} .barcode-field:focus`);
  await scan(page, MERCIMEK_KOLI);
  await look('line', '#line-quantity:focus');
  await tap(page, 'F. Analiz');
  await glance('price analysis', DIALOG);
  await press('.add-button');
  await press('.line-face');
  await look('sale: opened line', '.line-buttons');
  await page.locator('.line-buttons').getByRole('button', { name: 'İskonto' }).click();
  await glance('discounts', DIALOG);
  await press('.grand .count');
  await glance('item counts', '.modal-in');
  await goBack(page);
  await look('leaving', DIALOG);
  // Leaving is asked about and then refused, so the editor stays open with its line for the steps
  // that follow.
  await confirmDialog(page, 'İptal');
  await tap(page, 'Stok Ekle');
  await look('stock search', '.page-current .stock-row');
  await goBack(page);
  // The stock search has just closed over the editor. The next scan is meant for the editor's
  // field, which must have the focus again first.
  await page.locator(`${EDITOR} .barcode-field:focus`).waitFor();
  await scan(page, '4000002');
  await look('unknown barcode', SHEET);
  await press('.choice');
  await look('stocks for a barcode', '.page-current .stock-row');
  await press('.stock-row');
  await glance('barcode for a stock');
  await fill(guide, 'sale');
  await lookAtList(guide, 'sale', `${SALES}/satis/satis/`);
  await tap(page, 'ÜstBilgi');
  await glance('header');
}

async function catalogue(guide: Guide): Promise<void> {
  const { page, look, glance, open, press } = guide;
  await open(`${SALES}/teklif/teklifsecim/`);
  // A global of the page that outlives this step. It is set before `start`, so that the sheet with
  // the choice comes up, and cleared as soon as that has been looked at.
  await page.evaluate('picksEditor = true');
  await start(guide, 'quotation', BUYER);
  await look('choice of editor', SHEET);
  await page.evaluate('picksEditor = false');
  await press('.choice');
  await page.getByRole('button', { name: 'Artır' }).first().click();
  await look('catalogue', '.page-current .stock-card');
  await page.getByRole('button', { name: 'BİRİMLER' }).first().click();
  await glance('units', '.modal-in');
  await tap(page, 'TEMİZLİK VE SARF');
  await tap(page, 'AMBALAJ VE İŞ GİYSİSİ');
  await page.getByRole('button', { name: 'R/B SEÇ' }).first().click();
  await glance('colours and sizes');
  await tap(page, 'Sepet');
  await look('basket', '.basket-card');
  await tap(page, 'Tamamla');
  // Completing leads back to this page. Waiting for it keeps the opening of the list from
  // overtaking the storing of the quotation.
  await page.locator('.page-current[data-name=teklifsecim]').waitFor();
  await lookAtList(guide, 'quotation', `${SALES}/teklif/teklif/`);
}

/**
 * Ends with the document still open, after a line and a cash payment have been entered in it.
 */
async function collectedSale(guide: Guide): Promise<void> {
  const { page, look, open } = guide;
  await open(`${SALES}/tahsilatlisatis/tahsilatlisatissecim/`);
  await start(guide, 'sale with collection', BUYER);
  await takeOrdered(page, MERCIMEK);
  await look('sale with collection: editor', `${EDITOR} .line-face`);
  await tap(page, 'Tahsilat');
  await payCash(guide, 'sale with collection');
  await guide.glance('sale with collection: payments', '.folding-row');
}

/**
 * One folder name gives the paths, the name for `start` and the names of the screens: 'tahsilat'
 * opens `/zpages/pelmor_satis/tahsilat/tahsilatsecim/` and has its list at
 * `/zpages/pelmor_satis/tahsilat/tahsilat/`.
 */
const money = (folder: string) => async (guide: Guide) => {
  await guide.open(`${SALES}/${folder}/${folder}secim/`);
  await start(guide, folder, BUYER);
  await payCash(guide, folder);
  await guide.press('.folding-row summary');
  await guide.look(`${folder}: entries`, '.folding-row');
  await tap(guide.page, 'Tamamla');
  await guide.page.locator('.folding-row').waitFor({ state: 'detached' });
  await lookAtList(guide, folder, `${SALES}/${folder}/${folder}/`);
};

/** Of the documents that the walks before it have made. */
async function reports({ page, look, glance, open, press }: Guide): Promise<void> {
  await open('/workgroup/');
  await press('#ekran_gunluk_ozet');
  await look('daily summary', POPUP);
  await tap(page, 'Tahsilat Kasa Dökümü');
  // The statement opens over the daily summary, which stays in the page. The selector asks for a
  // popup that follows another, so the summary alone doesn't satisfy it.
  await glance('cash statement', `${POPUP} ~ ${POPUP}`);
  await goBack(page);
  await tap(page, 'Gönder / Al');
  await look('send and receive', SHEET);
  await page.getByRole('button', { name: 'Veri Gönder' }).click();
  await glance('results of sending');
  // The tour keeps finished documents in their lists, so the sale has the class `sent` here
  // because `Veri Gönder` has run just before.
  await open(`${SALES}/satis/satis/`);
  await press('.stored-document.sent');
  await glance('sale: sent', SHEET);
}

/**
 * The pattern is not anchored at its start: in `/zpages/pelmor_satis/satis/satissecim/` it matches
 * from the end of `pelmor_satis`, as `satis/satis/`.
 */
export const sales: Tour = {
  routes:
    /satis\/(satis|teklif|tahsilat|tediye|stoksec)\/|tahsilatlisatis(secim)?\/$|document_body(\/|_2)|document_stokekle$|smart_select|raporlar|mail/,
  walks: {
    sale,
    catalogue,
    collectedSale,
    collection: money('tahsilat'),
    paymentOut: money('tediye'),
    reports,
  },
};
