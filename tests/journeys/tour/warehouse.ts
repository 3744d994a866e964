/*
 * Goes through counting, transfers, receipts, orders, document control and marketplace picking,
 * and has the screens on the way checked by the guide. Three helpers carry the shared parts:
 * `fillAndSend` waits until the back office has the document, `fromOrder` leads from a search of
 * orders to the editor, and `claim` takes a marketplace order. The walks run in the order of
 * `warehouse.walks`. Those that look at unsent documents in their lists come before the first that
 * switches sending on.
 */
import { expect } from 'vitest';
import { goBack, MERCIMEK, scan, select, takeOrdered, tap } from '../steps';
import { confirmDialog } from '../terminal';
import { fill, lookAtList, start } from './documents';
import { DIALOG, EDITOR, type Guide, MAIN, POPUP, SHEET, type Tour } from './guide';
import { settled } from './look';

const DEPOT = '/zpages/pelmor_depo';

/** Answers with the document as the back office has booked it. */
async function fillAndSend(guide: Guide, name: string) {
  // The number of documents received so far is noted before the new one is made. Without it the
  // poll could be satisfied by a document of an earlier walk.
  const { backOffice } = guide.server;
  const before = backOffice.received().length;
  // Switches on sending at completion, which the tour has switched off at its start. It is not put
  // back here, so `count`, `transfer` and `receipt` have to run before the walks that call this.
  await guide.page.evaluate('glbPelmorUser.evrak_kaydet_ve_gonder = 1');
  await fill(guide, name);
  await expect.poll(() => backOffice.received().length).toBeGreaterThan(before);
  // The last one received is the one just made, as the walks send one at a time. Spreading turns a
  // missing document into an empty object.
  return { ...backOffice.received().at(-1)?.evrak };
}

async function count(guide: Guide): Promise<void> {
  const { page, look, glance, open } = guide;
  await open('/zpages/deposayim/deposayimislem/');
  await start(guide, 'count');
  await page.locator(`${EDITOR} .barcode-field:focus`).waitFor();
  await scan(page, MERCIMEK);
  await glance('count: line', `${POPUP} input:focus`);
  await takeOrdered(page, MERCIMEK);
  await tap(page, 'Filtre Uygula');
  await glance('count: filter', '.filter-sheet');
  await fill(guide, 'count');
  await lookAtList(guide, 'count', '/zpages/deposayim/deposayim/');
  await open('/zpages/deposayim/deposayim_yedekler');
  await look('count: backups', '.page-current .page-content');
}

async function transfer(guide: Guide): Promise<void> {
  await guide.open('/zpages/deposevk/deposevk/');
  await guide.press(MAIN);
  await guide.look('kinds of transfer', SHEET);
  await guide.press('.choice');
  await select(guide.page, 'depoid_kaynak', '1');
  await start(guide, 'transfer');
  await fill(guide, 'transfer');
  await lookAtList(guide, 'transfer', '/zpages/deposevk/deposevk/');
}

async function receipt(guide: Guide): Promise<void> {
  await guide.open(`${DEPOT}/malkabulplansiz/malkabulplansizsecim/`);
  await start(guide, 'goods receipt', 'Ahmet Bakkaliyesi');
  await fill(guide, 'goods receipt');
  await lookAtList(guide, 'goods receipt', `${DEPOT}/malkabulplansiz/malkabulplansiz/`);
}

/** From the search of open orders to the editor of the first. */
async function fromOrder(guide: Guide, name: string, hasStart = true): Promise<void> {
  // The main button is pressed twice: first to search, then to go on with the order that was
  // pressed in between. The picking list depends on the exact name 'planned transfer', so another
  // wording in `warehouse.walks` would drop that step without a failure.
  const { look, press } = guide;
  await look(`${name}: search`, '.page-current .form-field');
  await press(MAIN);
  await press('.order-row:has(input)');
  await look(`${name}: orders`, '.order-row');
  if (name === 'planned transfer') {
    await tap(guide.page, 'Ön İzleme');
    await guide.glance('picking list', '.design-preview');
  }
  await press(MAIN);
  // While the tabs are there, the page of the orders is too, and the next steps could act on its
  // elements instead of those of the page to come.
  await guide.page.locator('.page-tabs').waitFor({ state: 'detached' });
  if (hasStart) await start(guide, name);
  await look(`${name}: editor`, `${EDITOR} .line-face`);
}

/**
 * The outer call runs when `warehouse` is built, the inner one when the tour gets there. With
 * 'satisplanli' and 'depoid' it opens `/zpages/pelmor_depo/satisplanli/satisplanlionline/` and
 * sets `depoid` to '1'.
 */
const planned = (name: string, folder: string, depot: string) => async (guide: Guide) => {
  await guide.open(`${DEPOT}/${folder}/${folder}online/`);
  await select(guide.page, depot, '1');
  await fromOrder(guide, name);
};

async function branchOrder(guide: Guide): Promise<void> {
  const { open } = guide;
  await open(`${DEPOT}/subesiparis/subesiparissecim/`);
  await select(guide.page, 'depoid_kaynak', '1');
  await start(guide, 'branch order');
  await fillAndSend(guide, 'branch order');
  await open(`${DEPOT}/subesiparis/subesiparis/`);
  await guide.look('branch order: sent', '.stored-document.sent');
}

async function transit(guide: Guide): Promise<void> {
  await guide.open(`${DEPOT}/deposevkteslim/deposevkteslimsecim/`);
  await select(guide.page, 'nakliye_depo_id', '9');
  await start(guide, 'transit');
  await guide.look('transit: lines', '.page-current[data-name=deposevkteslimstokliste] li');
}

async function control(guide: Guide): Promise<void> {
  const { page, look } = guide;
  await guide.open(`${DEPOT}/sarfevrak/sarfevrakislem/`);
  await select(guide.page, 'sarf_evrak_tip', '1');
  await start(guide, 'consumption');
  // The control count needs a document that the back office knows. Its number is taken from what
  // has arrived there, and is typed in below together with the series SRF.
  const { sira_no } = await fillAndSend(guide, 'consumption');
  await guide.open(`${DEPOT}/evrakkontrol/evrakkontrol/`);
  await page.locator('#evrakseri').fill('SRF');
  await page.locator('#evraksira').fill(String(sira_no));
  await start(guide, 'control count');
  await page.locator('.page-current[data-name=evrakkontrolstokliste]').waitFor();
  await settled(page);
  await scan(page, MERCIMEK);
  await look('control count: lines', '.page-current :text("Mercimek")');
}

/**
 * `no` must occur in the text of a single card: `evaluate` on a locator fails if several match.
 */
async function claim({ page, look, open }: Guide, no: string): Promise<void> {
  await open(`${DEPOT}/satispazaryeri/satispazaryerionline/`);
  await look('marketplace', '.order-card');
  // Both taps in one turn of the page: a busy machine can't part them.
  await page.locator('.order-card', { hasText: no }).evaluate((card: HTMLElement) => {
    card.click();
    card.click();
  });
  await look('marketplace: claim', DIALOG);
  await confirmDialog(page);
}

async function marketplace(guide: Guide): Promise<void> {
  const { page, look, glance, press } = guide;
  // The first order is claimed and left again by `Çık`, the second is picked and completed.
  // Between them the old editor must be gone, or the steps for the second could find it.
  await claim(guide, '9104004');
  await look('marketplace: return', `${EDITOR} .line`);
  await goBack(page);
  await confirmDialog(page, 'Çık');
  await page.locator(EDITOR).waitFor({ state: 'detached' });
  await claim(guide, '9104001');
  await takeOrdered(page, MERCIMEK);
  await press('.line-face');
  await look('marketplace: picking', '.line-buttons');
  await tap(page, 'İşlemler');
  await glance('marketplace: actions', '.modal-in');
  await tap(page, 'Tamamla');
  await confirmDialog(page);
  await page.locator(EDITOR).waitFor({ state: 'detached' });
  await guide.open(`${DEPOT}/satispazaryeri/pazaryeri_qr_view/-1`);
  await look('marketplace: checkout code', '.page-current [role=img], .page-current img');
}

/**
 * `sales` is asked before this tour and takes `document_body/` and `document_body_2`. What
 * `document_body_` matches here are the remaining ones.
 */
export const warehouse: Tour = {
  routes: /pelmor_depo|firmasiparis|deposevk\/|deposayim(islem\/|\/|_yedekler)$|document_body_/,
  walks: {
    count,
    transfer,
    receipt,
    branchOrder,
    plannedTransfer: planned('planned transfer', 'deposevkplanli', 'depoid_kaynak'),
    plannedReceipt: planned('planned receipt', 'malkabulplanli', 'depoid'),
    plannedSale: planned('planned sale', 'satisplanli', 'depoid'),
    transit,
    control,
    marketplace,
  },
};
