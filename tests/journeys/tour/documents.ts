/*
 * Takes a document from its start form to its lines or payments, and looks at stored ones in their
 * list. `start` has to come first, as `fill` and `payCash` work on the document that is already
 * open, whereas `lookAtList` opens an address of its own. The given name leads each label, so
 * "older cards" is judged as "older cards: start".
 */
import { MERCIMEK, pickCustomer, takeOrdered, tap } from '../steps';
import { EDITOR, type Guide, MAIN, SHEET } from './guide';

/* Steps that the walks of all kinds share. */

export async function start(guide: Guide, name: string, customer?: string): Promise<void> {
  if (customer) await pickCustomer(guide.page, customer);
  await guide.look(`${name}: start`, '.page-current .form-field');
  await guide.press(MAIN);
}

/** Gives the open document a line, and completes it. */
export async function fill({ page, look }: Guide, name: string): Promise<void> {
  await takeOrdered(page, MERCIMEK);
  await look(`${name}: editor`, `${EDITOR} .line-face`);
  await tap(page, 'Tamamla');
  // Once the editor is gone, the next step cannot act on the completed document.
  await page.locator(EDITOR).waitFor({ state: 'detached' });
}

export async function lookAtList(guide: Guide, name: string, address: string): Promise<void> {
  await guide.open(address);
  await guide.press('.document-face');
  await guide.look(`${name}: list`, '.document-actions');
}

export async function payCash({ page, look, press }: Guide, name: string): Promise<void> {
  await tap(page, 'Hareket Ekle');
  await look(`${name}: kinds of payment`, SHEET);
  await press('.choice');
  await page.locator('#odhrk_meblag').fill('10');
  await look(`${name}: payment`, '#odhrk_meblag');
  await press(MAIN);
  await page.locator('.payment-entry').waitFor({ state: 'detached' });
}
