/*
 * Drives the application through collections, payments and route visits, largely offline, and
 * checks dialogs, balances and the documents that reach the back office. The tests work on one
 * shared terminal object, whose page the visit test replaces after a kill. Amounts are carried
 * through a test: what is typed as currency, cheque or card has to show up again in the sums, the
 * daily breakdown and the upload. Settings are changed in the running page before the step that
 * depends on them.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { addEntry, typeEntry } from './paymentSteps';
import { goBack, MERCIMEK, onPage, pickCustomer, scanLines, startSale, tap } from './steps';
import {
  backedUp,
  confirmDialog,
  currentPage,
  dialogText,
  kill,
  mainMenu,
  startAgain,
  useSignedInTerminal,
} from './terminal';

/**
 * Tests read the page from this object while they run, because its page field can be assigned
 * anew, as the interrupted visit does.
 */
const terminal = useSignedInTerminal();

/** The customer's balance and the total, as the entry page shows them. */
const sums = async (page: Page) =>
  (await page.locator('.page-current .receipt-sums dd').allInnerTexts()).map((text) =>
    Number(text.replace(/[^\d,-]/g, '').replace(',', '.')),
  );

/**
 * Overwrites just the given keys of the user's settings in the page's memory. A page that was
 * started again needs the call once more, as the visit test shows.
 */
const change = (page: Page, settings: Record<string, unknown>) =>
  page.evaluate(async (given) => {
    await loadOperations();
    Object.assign(Reflect.get(globalThis, 'glbPelmorUser'), given);
  }, settings);

test('money taken and paid offline is booked once, and both sides agree on the balance', async () => {
  const { page, context, server } = terminal;
  // Looks the row up afresh on every call, so that polling it sees the balance change once the
  // upload is booked.
  const booked = () =>
    Number(
      server.wholesaler
        .rows('CARI_HESAPLAR')
        .find(({ cari_adi }) => cari_adi === 'Ahmet Bakkaliyesi')?.bakiye,
    );
  const before = booked();
  // Offline from here on, so the balances shown before the upload have to come from what the
  // terminal itself holds.
  await context.setOffline(true);
  await change(page, { kasa_kodu_nakit: '' });

  await page.locator('#ekran_tahsilat').click();
  await pickCustomer(page, 'Ahmet Bakkaliyesi');
  await tap(page, 'Başla');
  await typeEntry(page, 'Nakit', '10');
  await page.locator('#odeme_dovizcinsi').selectOption({ label: 'USD' });
  await page.locator('#islemkasasi').selectOption({ label: 'DÖVİZ KASASI' });
  await addEntry(page);
  await typeEntry(page, 'Çek', '0');
  await tap(page, 'Ekle');
  expect(await dialogText(page)).toBe('Meblağ Geçersiz!');
  await confirmDialog(page);
  // What was refused is typed again at once.
  await page.locator('#odhrk_meblag:focus').waitFor();
  // Typed with the keyboard and not filled in, which works only if the focus is back in the amount
  // field.
  await page.keyboard.type('100,5');
  await page.locator('#odhrk_kasideyeri').fill('izmir');
  // Leaving with a filled form asks first. Cancelling keeps the entry, and the next step can still
  // add it.
  await goBack(page);
  expect(await dialogText(page)).toContain('kaydedilmedi');
  await confirmDialog(page, 'İptal');
  await addEntry(page);
  await typeEntry(page, 'Senet', '7');
  await addEntry(page);
  // The first row has to be the 7 that was added last. What is left is 10 USD at 41.85, so 418.50,
  // plus 100.50, which makes the 519 expected below.
  await page.locator('.folding-row summary').first().click();
  await tap(page, 'Sil');
  await confirmDialog(page);
  await expect.poll(() => sums(page)).toEqual([before, 519]);
  await goBack(page);
  await confirmDialog(page, 'Kaydet');
  await onPage(page, 'tahsilatsecim');
  // Whoever enters a pile of receipts types only what is another.
  await page.locator('.page-current #carisecim', { hasNotText: '***Seçiniz***' }).waitFor();

  // The stored receipt is opened again and gets a third entry. It must stay one document: the
  // upload below expects a single collection with three entries, now worth 519 + 81 = 600.
  await tap(page, 'Evrak Listesi');
  await page.locator('.stored-document').click();
  await tap(page, 'Düzenle');
  await typeEntry(page, 'Kredi Kartı', '81');
  await addEntry(page);
  await tap(page, 'Tamamla');
  await onPage(page, 'tahsilatsecim');
  await goBack(page);

  await page.locator('.page-current #ekran_tediye').click();
  await pickCustomer(page, 'Ahmet Bakkaliyesi');
  await tap(page, 'Başla');
  await typeEntry(page, 'Çek', '200');
  await addEntry(page);
  // Here the way back offers to keep the payment, and 'Evet' stores it; the last test answers
  // 'Hayır' to discard one.
  await tap(page, 'Geri Dön');
  await confirmDialog(page, 'Evet');
  await onPage(page, 'tediyesecim');
  await pickCustomer(page, 'Ahmet Bakkaliyesi');
  await tap(page, 'Başla');
  // A new payment for the same customer already shows both documents, though nothing was sent:
  // before - 600 + 200 is before - 400. Its own total is still 0. The comparison is approximate
  // because the sums are fractions in floating point.
  await expect.poll(() => sums(page)).toEqual([expect.closeTo(before - 400), 0]);
  // With no entry made, going back asks nothing.
  await goBack(page);
  await onPage(page, 'tediyesecim');
  await goBack(page);

  await page.locator('.page-current #ekran_gunluk_ozet').click();
  await tap(page, 'Tahsilat Kasa Dökümü');
  await page
    .locator('.folding-row', { hasText: /DÖVİZ KASASI \(NK02\)\s*Toplam: 418\.50 ₺/ })
    .waitFor();
  await tap(page, 'KAPAT');
  // The breakdown lies over the summary. It has to be gone before the next tap, which is meant for
  // the popup beneath.
  await expect.poll(() => page.locator('.popup').count()).toBe(1);
  await tap(page, 'Kapat');

  await context.setOffline(false);
  await tap(page, 'Gönder / Al');
  await page.getByRole('button', { name: 'Veri Gönder' }).click();
  // Waits for the booking, so that the documents read next have arrived. The wholesaler must come
  // to the same before - 400 that the terminal showed offline.
  await expect.poll(booked).toBeCloseTo(before - 400);
  // Arrays must match in length, so the deleted entry of 7 or a document sent twice would fail
  // here. The comma of '100,5' has become a point, and 'izmir' arrives with a plain capital I.
  expect(server.backOffice.received()).toMatchObject([
    {
      arrivals: 1,
      evrak: {
        islem_listesi: [
          { cinsi: 0, kasa: 'NK02', meblag: '10', doviz_sembol: 'USD', kur_carpani: 41.85 },
          {
            cinsi: 1,
            meblag: '100.5',
            kasideyeri: 'IZMIR',
            referans: expect.stringMatching(/^D1-\d{14}$/),
          },
          { cinsi: 19, kasa: 'KK01' },
        ],
      },
    },
    { arrivals: 1, evrak: { islem_listesi: [{ cinsi: 3, meblag: '200' }] } },
  ]);
});

test('the collection that is offered after a suspended invoice frees it, and the rep sells again', async () => {
  const { page, context } = terminal;
  await context.setOffline(true);
  // Makes the application offer a receipt once a sale is stored, which is the second dialog below.
  await change(page, { satistan_sonra_tahsilat_sorulsun: 1 });
  await startSale(page, 'Tunç Market');
  await scanLines(page, MERCIMEK);
  await tap(page, 'Tamamla');
  expect(await dialogText(page)).toContain('Risk limitini aştınız!');
  await confirmDialog(page);
  expect(await dialogText(page)).toBe('Evrak kaydedildi. Tahsilat makbuzu girmek ister misiniz?');
  await confirmDialog(page);

  await onPage(page, 'tahsilatsecim');
  // No customer is picked here: the one of the invoice has to be carried over, which the next line
  // checks.
  await tap(page, 'Başla');
  expect(await page.locator('.receipt-customer').innerText()).toContain('Tunç Market');
  await typeEntry(page, 'Havale Sözü', '500000');
  await addEntry(page);
  await tap(page, 'Tamamla');
  await onPage(page, 'tahsilatsecim');
  await goBack(page);
  await mainMenu(page);

  await startSale(page, 'Tunç Market');
  await scanLines(page, MERCIMEK);
  await tap(page, 'Tamamla');
  // The first dialog is now the offer of a receipt. Were the customer still over the limit, the
  // warning would come before it, as it did for the first sale.
  expect(await dialogText(page)).toContain('Tahsilat makbuzu');
  await confirmDialog(page, 'Vazgeç');
  await expect.poll(() => currentPage(page)).toBe('satissecim');
  await tap(page, 'Evrak Listesi');
  // Waits for both invoices to be listed, since a count taken too early would find no mark on an
  // empty list and pass.
  await expect.poll(() => page.locator('.stored-document').count()).toBe(2);
  expect(await page.locator('.to-collect').count()).toBe(0);
});

/**
 * Opens the first visit of the route and picks a choice by its whole label; the anchors keep a
 * longer label that contains the same words from matching.
 */
const visit = async (page: Page, action: string) => {
  await page.locator('.page-current .visit').first().click();
  await page.locator('.choice', { hasText: new RegExp(`^\\s*${action}\\s*$`) }).click();
};

test('a receipt that was interrupted during a visit still counts for it', async () => {
  await change(terminal.page, { yetki_rota: 2 });
  await terminal.page.locator('#ekran_rota').click();
  await visit(terminal.page, 'Tahsilat');
  await tap(terminal.page, 'Başla');
  await typeEntry(terminal.page, 'Nakit', '25');
  await addEntry(terminal.page);
  await terminal.page.getByText('Nakit :').waitFor();
  // The entry must be both shown and backed up before the kill, or there would be nothing to
  // resume.
  await backedUp(terminal.page);
  await kill(terminal.page);

  terminal.page = await startAgain(terminal);
  // Taken from the terminal only now, because the page before the kill is dead.
  const { page } = terminal;
  await change(page, { yetki_rota: 2 });
  await confirmDialog(page, 'Devam Et');
  await tap(page, 'Tamamla');
  await onPage(page, 'rota');
  // The check lies in the choice itself: the click times out unless the route offers to complete
  // the visit.
  await visit(page, 'Rota Tamamla');
});

test('receipts of a visit lead back to the route, and their headers can be corrected', async () => {
  const { page, context } = terminal;
  await context.setOffline(true);
  await change(page, { yetki_rota: 2, yetki_risklimiti: 0 });
  await page.locator('#ekran_rota').click();

  // Discarded, a payment leaves the visit untouched.
  await visit(page, 'Tediye');
  await tap(page, 'Başla');
  await onPage(page, 'tediyeodemeliste');
  await tap(page, 'Geri Dön');
  await confirmDialog(page, 'Hayır');
  await onPage(page, 'rota');
  // Offered because the discarded payment does not count. The question is cancelled, so the same
  // visit stays open for the receipt that follows.
  await visit(page, 'Rota Geç');
  await confirmDialog(page, 'Vazgeç');

  await visit(page, 'Tahsilat');
  await tap(page, 'Başla');
  await typeEntry(page, 'Nakit', '25');
  await addEntry(page);
  await tap(page, 'Tamamla');
  await onPage(page, 'rota');
  await visit(page, 'Rota Tamamla');
  await confirmDialog(page, 'Vazgeç');

  await visit(page, 'Tahsilat');
  await tap(page, 'Evrak Listesi');
  await page.locator('.stored-document').click();
  await tap(page, 'ÜstBilgi');
  // An empty number is refused and the popup stays open, so the correction goes on in the same
  // form.
  await page.locator('.popup #sira_no').fill('');
  await tap(page, 'Düzelt');
  expect(await dialogText(page)).toBe('Sıra No Boş Geçilemez');
  await confirmDialog(page);
  await page.locator('.popup #sira_no').fill('900');
  await tap(page, 'Düzelt');
  await page.locator('.stored-document', { hasText: 'Seri:TAH Sira:900' }).waitFor();
});
