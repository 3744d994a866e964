import { expect } from 'vitest';
import { readCode } from '../codes';
import { cards, claim, lines, pick } from '../marketplaceSteps';
import { answer, complete, scan, tap } from '../steps';
import { confirmDialog } from '../terminal';
import { BULGUR, OLIVES, SHOP, SHOPPER, SOAP } from './company';
import { type Deed, type Line, pieces } from './ledger';
import type { Day, Person } from './person';
import { download, expectTotal, open, store } from './work';

const sale = (...lines: Line[]): Deed => ({
  kind: 'onlineSale',
  account: SHOPPER,
  from: SHOP,
  lines,
});

/** The picker works off what the marketplace sends to the shop. */
export async function pickersDay(picker: Person, day: Day): Promise<void> {
  const first = { ...sale(pieces(2, BULGUR), pieces(1, OLIVES)), isSentAgain: true };
  await picks(picker, day, first);
  await picker.losesReply(() => complete(picker.page));
  picker.did(first);

  await picksBehindTheShelves(picker, day);
  await closesAsThePhoneDies(picker, day);
  await takesBack(picker, day);
  await sendsToTheTill(picker, day);
}

/** An order or a return comes in while the list is open, and is claimed. */
async function claims(picker: Person, { company }: Day, deed: Deed): Promise<void> {
  const page = await open(picker, 'Satış', 'ekran_satis_pazaryeri');
  await page.getByRole('img', { name: 'Bağlı', exact: true }).waitFor();
  await cards(page).first().waitFor();
  company.backOffice.change({
    change: 'marketplace-order',
    kind: deed.kind === 'onlineReturn' ? 'return' : 'order',
    cari_kodu: SHOPPER.code,
    goods: deed.lines?.map(({ barcode, count }) => ({ barkod: barcode, miktar: count, pack: 1 })),
  });
  // The demo's own orders end with this number, and ours are gone when the next one comes.
  await claim(page, /#91040(?!0[1-4])/);
}

async function picks(picker: Person, day: Day, deed: Deed): Promise<void> {
  await claims(picker, day, deed);
  for (const { barcode } of deed.lines ?? []) await pick(picker.page, barcode);
  await expectTotal(picker.page, deed);
}

/** Only the back office can close an order: without a connection it waits in the editor. */
async function picksBehindTheShelves(picker: Person, day: Day): Promise<void> {
  const deed = sale(pieces(6, SOAP));
  await picks(picker, day, deed);
  await picker.goes('offline');
  await tap(picker.page, 'Tamamla');
  await answer(picker.page, 'Internet bağlantınız yok');
  await answer(picker.page, 'Tanımlanamayan bir hata');
  await picker.goes('online');
  await store(picker);
  picker.did(deed);
}

async function closesAsThePhoneDies(picker: Person, day: Day): Promise<void> {
  const deed = sale(pieces(3, OLIVES));
  await picks(picker, day, deed);
  await picker.diesBeforeReply(
    () => tap(picker.page, 'Tamamla'),
    (request) => request.url().includes('siparis_kontrol'),
  );
  await answer(picker.page, /Yarım kalan .+ tamamlandı/);
  picker.did(deed);
}

/** The bulgur is taken back, the soap is not. */
async function takesBack(picker: Person, day: Day): Promise<void> {
  const { page } = picker;
  const deed: Deed = {
    kind: 'onlineReturn',
    account: SHOPPER,
    to: SHOP,
    lines: [pieces(1, BULGUR)],
  };
  await claims(picker, day, { ...deed, lines: [pieces(1, BULGUR), pieces(1, SOAP)] });
  await scan(page, BULGUR.barcode);
  await answer(page, 'iadesi kabul edilsin mi?', 'Evet');
  await lines(page).filter({ hasText: SOAP.name }).getByText('REDDET').click();
  await store(picker);
  picker.did(deed);
}

/** From now on a till rings the orders up, so this one is not in the ledger: the phone must not send it. */
async function sendsToTheTill(picker: Person, day: Day): Promise<void> {
  const { page } = picker;
  const set = { qr_kapat_pazaryeri_satis: 1 };
  day.company.backOffice.change({ change: 'user', kullanici_adi: picker.name, set });
  await download(picker);
  await picks(picker, day, sale(pieces(1, SOAP)));
  await tap(page, 'Tamamla');
  await page.getByRole('img', { name: 'Kasa kodu' }).waitFor();
  await expect.poll(async () => readCode(await page.screenshot())).toBe(SOAP.barcode);
  await tap(page, 'Geri Dön');
  await confirmDialog(page);
  await tap(page, 'Evrak Listesi');
  await tap(page, 'Veri Gönder');
  await answer(page, 'Gönderilecek evrak bulunamadı');
}
