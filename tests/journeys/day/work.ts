import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { addEntry, typeEntry } from '../paymentSteps';
import {
  complete,
  findAndTick,
  onScreen,
  openMenu,
  pickCustomer,
  select,
  sync,
  takeOrdered,
  tap,
} from '../steps';
import { confirmDialog } from '../terminal';
import { DOLLAR } from './company';
import { type Deed, type Entry, type Line, type Payment, rulesOf, totalOf } from './ledger';
import { type Day, isUpload, type Person } from './person';

/* What the three do again and again. */

export const turkish = (amount: number, currency = 'TL'): string =>
  `${amount.toLocaleString('tr-TR', { minimumFractionDigits: 2, maximumFractionDigits: 2 })} ${currency}`;

/** From anywhere to an entry of the main menu. */
export async function open(person: Person, tab: 'Satış' | 'Depo', entry: string): Promise<Page> {
  await person.toMainMenu();
  await openMenu(person.page, tab, entry);
  await person.page.locator('.page-current:not([data-name=workgroup]), .popup.modal-in').waitFor();
  return person.page;
}

/** On a start page: chooses the account and these values, and begins. */
export async function begin(
  page: Page,
  { account }: Pick<Deed, 'account'>,
  choices: Record<string, string> = {},
): Promise<void> {
  for (const [id, value] of Object.entries(choices)) await select(page, id, value);
  if (account) await pickCustomer(page, account.name);
  await tap(page, 'Başla');
}

/** On a page of open orders: goes on with the one that this document has placed. */
export async function callOrder(page: Page, { company }: Day, order: Entry): Promise<void> {
  const { evrak } =
    company.backOffice.received().findLast(({ tip }) => tip === rulesOf(order).tip) ?? {};
  await findAndTick(page, `${evrak?.seri_no}-${evrak?.sira_no}`);
  await tap(page, 'Devam');
}

export async function addLines(page: Page, lines: readonly Line[] = []): Promise<void> {
  for (const { barcode, count } of lines) await takeOrdered(page, barcode, count);
}

export async function addPayments(page: Page, payments: readonly Payment[] = []): Promise<void> {
  for (const { means, amount, currency, box } of payments) {
    await typeEntry(page, means, String(amount));
    if (currency) await page.locator('#odeme_dovizcinsi').selectOption({ label: currency });
    if (means === 'Nakit') await page.locator('#islemkasasi').selectOption(box);
    await addEntry(page);
  }
}

/** The editor shows the total that the ledger has, in the currency of the document. */
export async function expectTotal(page: Page, deed: Deed): Promise<void> {
  if (!rulesOf(deed).price) return;
  const { currency } = deed.account ?? {};
  const total = turkish(totalOf(deed) / (currency ? DOLLAR : 1), currency);
  await expect.poll(async () => (await onScreen(page)).total).toBe(total);
}

/** Work that ends in storing a document. With a connection that goes up at once. */
export async function store(person: Person, work = () => complete(person.page)): Promise<void> {
  await Promise.all([
    person.isOnline && person.page.waitForEvent('requestfinished', isUpload),
    work(),
  ]);
}

/** In a new editor: enters the lines of a document and completes it. */
export async function write(person: Person, deed: Deed): Promise<Entry> {
  await addLines(person.page, deed.lines);
  await expectTotal(person.page, deed);
  if (deed.isSentAgain) await person.losesReply(() => complete(person.page));
  else await store(person);
  return person.did(deed);
}

/** In a list: an action on the newest document that waits. */
async function onNewest(page: Page, action: string): Promise<void> {
  const row = page.locator('.page-current .stored-document:not(.sent)').first();
  const face = row.locator('.document-face');
  if ((await face.getAttribute('aria-expanded')) === 'false') await face.click();
  await row.getByRole('button', { name: action }).click();
}

/** In a list: opens the newest document in its editor. */
export const editNewest = (page: Page): Promise<void> => onNewest(page, 'Düzenle');

/** In a list: adds lines to the newest document. */
export async function addToNewest(person: Person, entry: Entry, ...more: Line[]): Promise<void> {
  await editNewest(person.page);
  await addLines(person.page, more);
  entry.lines = [...(entry.lines ?? []), ...more];
  await expectTotal(person.page, entry);
  await store(person);
}

/** In a list: gives the newest document a note, and another number. */
export async function noteOnNewest(page: Page, entry: Entry, note: string): Promise<void> {
  await onNewest(page, 'ÜstBilgi');
  const number = page.locator('.popup.modal-in #sira_no');
  await number.fill(String(Number(await number.inputValue()) + 500));
  await page.locator('.popup.modal-in #aciklama').fill(note);
  await tap(page, 'Düzelt');
  await page.locator('.popup').waitFor({ state: 'detached' });
  entry.note = note;
}

/** In a list. */
export async function deleteNewest(person: Person, entry: Entry): Promise<void> {
  const rows = person.page.locator('.page-current .stored-document');
  await rows.first().waitFor();
  const before = await rows.count();
  await onNewest(person.page, 'Sil');
  await confirmDialog(person.page);
  await expect.poll(() => rows.count()).toBe(before - 1);
  person.undid(entry);
}

export async function download(person: Person): Promise<void> {
  const { page } = person;
  await person.toMainMenu();
  await Promise.all([page.waitForResponse(/pelmor_veri_indir/), sync(page, 'Veri İndir')]);
  await page.locator('.dialog').waitFor({ state: 'detached' });
}

/** "Veri Gönder". Answers with what its summary says of the steps that had something to send. */
export async function upload(person: Person): Promise<Record<string, string>> {
  const { page } = person;
  await person.toMainMenu();
  await sync(page, 'Veri Gönder');
  const results = await factsOf(page, '.upload-results');
  await page.locator('.upload-results .action-bar button').click();
  return Object.fromEntries(
    Object.entries(results).filter(
      ([, result]) => !['-', 'Gönderilecek Evrak Yok'].includes(result),
    ),
  );
}

/** The labels and values that stand in a popup. */
export async function factsOf(page: Page, popup: string): Promise<Record<string, string>> {
  const rows = page.locator(`${popup} .facts > div`);
  await rows.first().waitFor();
  const pairs = await rows.evaluateAll((all) =>
    all.map((row) => [...row.children].map((cell) => cell.textContent.trim())),
  );
  return Object.fromEntries(pairs);
}
