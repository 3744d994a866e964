/*
 * Plays the warehouse worker's day on a phone, from the order at the mill to the label on the
 * shelf. `keepersDay` fixes the order of the steps, and it matters: entries made early are called
 * or changed later, and one step leaves the phone offline for those that follow. The steps work
 * the screens and record their deeds, which the evening's checks compare with the back office.
 */
import { expect } from 'vitest';
import { counted, leaveEditor, resumeCount } from '../countSteps';
import { setUpLabelPrinter, takeCopies } from '../labelSteps';
import { answer, choose, complete, fill, onPage, scan, select, startTransfer, tap } from '../steps';
import { confirmDialog } from '../terminal';
import { BRANCH, BULGUR, MAIN, MILL, OLIVES, SHOP, SOAP, TRANSIT } from './company';
import { cases, type Deed, type Entry, pieces } from './ledger';
import type { Day, Person } from './person';
import {
  addLines,
  addToNewest,
  begin,
  callOrder,
  deleteNewest,
  download,
  noteOnNewest,
  open,
  write,
} from './work';

/**
 * Shared with the evening's check of the cards, which expects this very code, name, barcode and
 * price.
 */
export const FIGS = { code: 'STOK.INCIR', name: 'KURU INCIR', barcode: 'INCIR-1', price: 95 };
export const SOAP_BARCODE = '4000001';
export const SOAP_RENAMED = 'GUN SABUN DEFNE';

/** The warehouse worker buys, ships to the branch, looks after the cards, counts and labels. */
export async function keepersDay(keeper: Person, day: Day): Promise<void> {
  const purchase = await ordersFromTheMill(keeper);
  await suppliesTheBranch(keeper, day);
  // Needs the order made above, and hands on its receipt for the addition at the end.
  const delivery = await receivesInTheCellar(keeper, day, purchase);

  await keepsCardsUpToDate(keeper, day);
  await receivesWhatNobodyOrdered(keeper);
  await writesOff(keeper);
  await countsAsThePhoneDies(keeper);

  // The connection has been off since the cellar, so cards, receipts, write-offs and the count
  // were made without it.
  await keeper.goes('online');
  await tap(await open(keeper, 'Depo', 'ekran_malkabulplanli'), 'Evrak Listesi');
  // The mill was asked for 20 cases of bulgur and 5 of soap, and the cellar took in just the
  // bulgur. These 5 cases, 120 pieces, make up the rest.
  await addToNewest(keeper, delivery, cases(5, SOAP));
  await putsThingsRight(keeper);
  await labelsTheShelf(keeper, day);
}

async function ordersFromTheMill(keeper: Person): Promise<Entry> {
  const deed: Deed = {
    kind: 'purchaseOrder',
    account: MILL,
    lines: [cases(20, BULGUR), cases(5, SOAP)],
  };
  await begin(await open(keeper, 'Depo', 'ekran_satinalma_siparis'), deed);
  return write(keeper, deed);
}

/** The branch's order is shipped through transit; the connection is gone when the branch has it. */
async function suppliesTheBranch(keeper: Person, day: Day): Promise<void> {
  // Three cases of olives, 18 pieces, go from the main warehouse to transit and on to the branch,
  // so transit ends the day as it began.
  const { page } = keeper;
  const lines = [cases(3, OLIVES)];
  const way = { depoid_kaynak: MAIN, depoid_hedef: BRANCH };
  // Two pages ask for the same way before they offer the order; source and target are chosen one
  // after the other.
  const chooseWay = async () => {
    for (const [id, value] of Object.entries(way)) await select(page, id, value);
  };
  await begin(await open(keeper, 'Depo', 'ekran_sube_siparis'), {}, way);
  const order = await write(keeper, { kind: 'branchOrder', lines });

  await open(keeper, 'Depo', 'ekran_deposevkplanli');
  await chooseWay();
  await callOrder(page, day, order);
  await onPage(page, 'deposevkplanlisecim');
  await begin(page, {}, { depoid_nakliye: TRANSIT });
  await write(keeper, { kind: 'plannedTransfer', from: MAIN, to: TRANSIT, lines });
  await download(keeper);

  await tap(await open(keeper, 'Depo', 'ekran_deposevkteslim'), 'Şube Sipariş Teslim Onay');
  await chooseWay();
  await callOrder(page, day, order);
  // The order has to be open in the editor before the connection goes.
  await page.locator('.page-current .barcode-field').waitFor();
  await keeper.goes('offline');
  // Names no warehouse: the goods leave transit with the acceptance below.
  await write(keeper, { kind: 'delivery', lines });

  await tap(await open(keeper, 'Depo', 'ekran_deposevkteslim'), 'Şube Sevk Kabul');
  await begin(page, {}, { giris_depo_id: BRANCH, nakliye_depo_id: TRANSIT });
  await tap(page, OLIVES.code);
  await tap(page, 'Teslim Onayla');
  await confirmDialog(page);
  // The line disappears once it is accepted; the deed is recorded only then.
  await page.locator('.page-current').getByText(OLIVES.code).waitFor({ state: 'detached' });
  // Recorded by hand, as this page is not worked through `write`.
  keeper.did({ kind: 'transitAcceptance', from: TRANSIT, to: BRANCH, lines });
  await keeper.goes('online');
}

/** The mill's first pallet is taken in where there is no connection. */
async function receivesInTheCellar(keeper: Person, day: Day, purchase: Entry): Promise<Entry> {
  const page = await open(keeper, 'Depo', 'ekran_malkabulplanli');
  await callOrder(page, day, purchase);
  await tap(page, 'Başla');
  // The order is called while there is a connection, and the editor must be open before it is cut.
  // The phone then stays offline until `keepersDay` ends that.
  await page.locator('.page-current .barcode-field').waitFor();
  await keeper.goes('offline');
  return write(keeper, {
    kind: 'plannedReceipt',
    account: MILL,
    to: MAIN,
    lines: [cases(20, BULGUR)],
  });
}

/** A new card with a barcode; one more barcode for the soap, and a longer name. */
async function keepsCardsUpToDate(keeper: Person, { editsItems }: Day): Promise<void> {
  const page = await open(keeper, 'Satış', 'ekran_stok');
  await tap(page, 'Yeni Stok Ekle');
  // Typed as incir; the evening expects the card under STOK.INCIR.
  await fill(page, 'stok_kodu', 'incir');
  await fill(page, 'stok_adi', FIGS.name);
  await fill(page, 'fiyat', String(FIGS.price));
  await tap(page, 'Kaydet');
  await answer(page, 'Stok Başarıyla Eklendi!');
  await tap(page, 'Yeni Barkod Ekle');
  await fill(page, 'birim_tanit_birim_barkod', FIGS.barcode);
  await tap(page, 'Kaydet');
  await page.locator('#barkodlistesi', { hasText: FIGS.barcode }).waitFor();

  await open(keeper, 'Depo', 'ekran_birim_barkod');
  await scan(page, SOAP.barcode);
  // The soap must have been found before the new barcode is typed, as it is saved for the item
  // shown here.
  await page.locator('#birim_tanit_stokkodu', { hasText: SOAP.name }).waitFor();
  await fill(page, 'birim_tanit_birim_barkod', SOAP_BARCODE);
  await tap(page, 'Kaydet');
  await answer(page, 'Birim barkodu başarıyla kaydedildi!');

  // Where items can't be edited the soap keeps its name, and the evening's check expects the old
  // one.
  if (!editsItems) return;
  await open(keeper, 'Satış', 'ekran_stok');
  await page.locator('.page-current .search-field input').fill(SOAP.name);
  await page.keyboard.press('Enter');
  await page.locator('.stock-row', { hasText: SOAP.name }).click();
  await choose(page, 'Stok Düzenle');
  await fill(page, 'stok_adi', SOAP_RENAMED);
  await tap(page, 'Kaydet');
  await answer(page, 'Stok Başarıyla Güncellendi!');
  await onPage(page, 'stok');
}

/**
 * One page serves receipts and returns to the supplier; this choice tells them apart.
 */
async function receives(keeper: Person, deed: Deed): Promise<Entry> {
  const normal_iade = deed.kind === 'supplierReturn' ? '1' : '0';
  await begin(await open(keeper, 'Depo', 'ekran_malkabulplansiz'), deed, { normal_iade });
  return write(keeper, deed);
}

/** The soap is scanned by the barcode that only this phone knows yet. */
async function receivesWhatNobodyOrdered(keeper: Person): Promise<void> {
  // The barcode comes after the spread, so that it replaces what `pieces` may have set.
  const lines = [cases(2, OLIVES), { ...pieces(10, SOAP), barcode: SOAP_BARCODE }];
  const receipt = await receives(keeper, { kind: 'receipt', account: MILL, to: MAIN, lines });
  await tap(keeper.page, 'Evrak Listesi');
  await noteOnNewest(keeper.page, receipt, 'SIPARISSIZ GELDI');
}

async function consumes(keeper: Person, deed: Deed): Promise<Entry> {
  // Goods that leave a warehouse are 1, goods that come in are 0. The deed's `from` decides, so a
  // caller gives either `from` or `to`.
  const sarf_evrak_tip = deed.from ? '1' : '0';
  await begin(await open(keeper, 'Depo', 'ekran_sarfevrak'), {}, { sarf_evrak_tip });
  return write(keeper, deed);
}

async function transfers(keeper: Person, deed: Deed): Promise<Entry> {
  await startTransfer(await open(keeper, 'Depo', 'ekran_deposevk'), 'Depo Sevk', MAIN, SHOP);
  // Source and target are set here to match the page, whatever the deed says.
  return write(keeper, { ...deed, from: MAIN, to: SHOP });
}

/** Broken goods are written off; a transfer is made and deleted. */
async function writesOff(keeper: Person): Promise<void> {
  await consumes(keeper, { kind: 'consumption', from: MAIN, lines: [pieces(4, OLIVES)] });
  // The transfer must be the newest document when it is deleted, so nothing may be written in
  // between.
  await deleteNewest(
    keeper,
    await transfers(keeper, { kind: 'transfer', lines: [cases(9, SOAP)] }),
  );
}

async function countsAsThePhoneDies(keeper: Person): Promise<void> {
  // Two lines are counted before the phone dies and one after it.
  const [before, after] = [[cases(8, BULGUR), pieces(31, OLIVES)], [pieces(1, SOAP)]];
  await begin(await open(keeper, 'Depo', 'ekran_deposayim'), {});
  await addLines(keeper.page, before);
  // The count is first left and resumed in the ordinary way, then cut off by the restart with its
  // editor open.
  await leaveEditor(keeper.page);
  await resumeCount(keeper.page);
  await keeper.restart();

  // The page is taken anew after the restart rather than kept from before.
  const page = await open(keeper, 'Depo', 'ekran_deposayim');
  await resumeCount(page);
  await scan(page, SOAP.barcode);
  // Two lines from the backup and the scanned soap make three; fewer would mean that the restart
  // lost some.
  await expect.poll(() => counted(page)).toMatchObject({ lines: 3 });
  await complete(page);
  // It was completed once, so it is one deed with the lines from both sides of the restart.
  keeper.did({ kind: 'count', lines: [...before, ...after] });
}

/** One more of each kind. */
async function putsThingsRight(keeper: Person): Promise<void> {
  await receives(keeper, {
    kind: 'supplierReturn',
    account: MILL,
    from: MAIN,
    lines: [pieces(6, BULGUR)],
  });
  await consumes(keeper, { kind: 'consumption', to: MAIN, lines: [pieces(1, OLIVES)] });
  // The mark makes the evening look for this transfer among the documents that arrived more than
  // once.
  await transfers(keeper, { kind: 'transfer', lines: [cases(2, SOAP)], isSentAgain: true });
  await transfers(keeper, { kind: 'transfer', lines: [pieces(15, BULGUR)] });
}

async function labelsTheShelf(keeper: Person, { company }: Day): Promise<void> {
  await keeper.toMainMenu();
  await setUpLabelPrinter(keeper.page);
  const page = await open(keeper, 'Depo', 'ekran_etiket');
  // The scan waits until the barcode field has the focus.
  await page.locator('.page-current .barcode-field:focus').waitFor();
  await scan(page, OLIVES.barcode);
  await takeCopies(page);
  await answer(page, 'Evrak Yazıcıya Gönderildi');
  // Exactly one label may have been printed by now, with the barcode of the olives.
  expect(company.printServer.labels).toEqual([expect.stringContaining(OLIVES.barcode)]);
}
