/*
 * Drives whole sales through the browser and compares what the screen showed with what the back
 * office received. The shared pattern is to read the open document with onScreen before completing
 * it, then to compare that snapshot with booked(), which rebuilds the same shape from the received
 * data. Connection loss, refusals, withdrawn rights and a killed page are put between these two
 * steps. The tests share one terminal object, and the test that kills its page puts a new page
 * into it, so the page has to be taken from terminal afresh.
 */
import { expect, test } from 'vitest';
import {
  complete,
  goBack,
  IRI_MERCIMEK,
  MERCIMEK,
  MERCIMEK_KOLI,
  onScreen,
  pickCustomer,
  scanLines,
  startDocument,
  startSale,
  tap,
} from './steps';
import {
  backedUp,
  confirmDialog,
  currentPage,
  dialogText,
  kill,
  mainMenu,
  startAgain,
  told,
  useSignedInTerminal,
} from './terminal';

const terminal = useSignedInTerminal();

/**
 * Formats as the screen does, so that texts can be compared directly: 1234.5 becomes "1.234,50".
 */
const turkish = (amount: number): string =>
  amount.toLocaleString('tr-TR', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/**
 * Just the fields that booked() reads. The received lines are cast to this type without a check,
 * so a renamed field would show up as a wrong text or total.
 */
interface Line {
  stok_adi: string;
  miktar: number;
  birimadi: string;
  satir_fiyati: number;
  vergi_tutar: number;
}

/** What the back office has booked, each document once, in the words of the screen. */
const booked = () =>
  terminal.server.backOffice.received().map(({ evrak, arrivals, altered, sameNumber }) => {
    // Each document must have arrived exactly once, unaltered and without sharing its number. The
    // check sits inside the mapping, so it also runs on each attempt when booked is handed to
    // expect.poll.
    expect([arrivals, altered, sameNumber]).toEqual([1, false, false]);
    const lines = evrak.stok_listesi as Line[];
    // Line prices are without tax here, so the tax is added: a price of 50 with 0.50 tax counts as
    // 50.50.
    const total = lines.reduce((sum, line) => sum + line.satir_fiyati + line.vergi_tutar, 0);
    return {
      lines: lines.map((line) => `${line.stok_adi}: ${turkish(line.miktar)} ${line.birimadi}`),
      total: `${turkish(total)} TL`,
    };
  });

test('the back office books what a rep has sold, with and without a connection', async () => {
  const { page, context, server } = terminal;
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK, MERCIMEK_KOLI, MERCIMEK);
  await tap(page, 'Stok Ekle');
  await page.getByPlaceholder('Stok Ara').fill('tuz');
  await page.keyboard.press('Enter');
  await page.locator('.page-current .stock-row').first().click();
  // More than is in stock, which brings up a warning but does not keep the line out: the three
  // scans use two barcodes and give two lines, and this one is the third.
  await page.locator('#line-quantity').fill('200');
  await page.locator('.popup.modal-in .add-button').click();
  expect(await dialogText(page)).toBe('Satış Miktarı Eldeki Miktardan Fazla!');
  await confirmDialog(page);
  await goBack(page);
  await tap(page, 'Ara Toplam Iskonto');
  await page.locator('.dialog input').fill('5');
  await confirmDialog(page);
  // Read before completing, because afterwards the document is no longer on the screen to compare
  // with.
  const first = await onScreen(page);
  expect(first.lines).toHaveLength(3);
  // The answer must be back too, before the connection goes.
  const answer = page.waitForEvent('requestfinished', (it) => it.url().includes('veri_gonder'));
  // The wait for the answer is registered before this step, so that a quick answer cannot slip
  // past it. It is awaited only after the notice has shown.
  await complete(page);
  const noticed = (text: string) => page.locator('.notice', { hasText: text }).waitFor();
  await noticed(`${first.total} Gönderildi`);
  await answer;
  // booked() adds up nothing but line prices and taxes, so equal totals mean that the subtotal
  // discount has reached the lines themselves.
  expect(booked()).toEqual([first]);

  await context.setOffline(true);
  // Snapshots in the order of selling: offline[0] is the sale of MERCIMEK and offline[1] that of
  // IRI_MERCIMEK.
  const offline = [];
  for (const barcode of [MERCIMEK, IRI_MERCIMEK]) {
    await startDocument(page, 'Ahmet Bakkaliyesi');
    await scanLines(page, barcode);
    offline.push(await onScreen(page));
    await complete(page);
    await noticed(`${offline.at(-1)?.total} Bağlantı bekliyor`);
  }

  await tap(page, 'Evrak Listesi');
  const rows = page.locator('.page-current .stored-document');
  await expect.poll(() => rows.count()).toBe(3);
  // The newest document stands first, so the top row is offline[1] and the bottom row is the sale
  // that was sent while online.
  expect(await rows.first().innerText()).toContain(offline[1]?.total);
  expect(await rows.last().innerText()).toContain('Gönderildi');

  // Deletes offline[1]. The first row is then offline[0], which the following steps change.
  await rows.first().click();
  await tap(page, 'Sil');
  await confirmDialog(page);
  await expect.poll(() => rows.count()).toBe(2);
  await rows.first().click();
  await tap(page, 'ÜstBilgi');
  await page.locator('#aciklama').fill('kapıya bırak');
  await tap(page, 'Düzelt');
  await page.locator('.popup').waitFor({ state: 'detached' });
  // Left while it is being stored.
  await tap(page, 'ÜstBilgi');
  await page.locator('#sira_no').fill('900');
  // Both clicks happen in one synchronous callback, so no round trip to the test gives the storing
  // time to finish before the popup is cancelled. The destructuring relies on the cancel button
  // standing before the save button.
  await page.evaluate(() => {
    const [cancel, save] = document.querySelectorAll<HTMLElement>('.popup .action-bar button');
    save?.click();
    cancel?.click();
  });
  // The new number must show up although the popup was cancelled right after saving.
  await expect.poll(() => rows.first().innerText()).toContain('900');
  await tap(page, 'Düzenle');
  await scanLines(page, MERCIMEK_KOLI);
  const edited = await onScreen(page);
  await complete(page);
  await noticed(`${edited.total} Bağlantı bekliyor`);

  await context.setOffline(false);
  await goBack(page);
  // One is waiting, not two: the deleted sale no longer counts, and the edited one is still a
  // single document.
  await tap(page, 'Gönder / Al 1 bekliyor');
  await page.getByRole('button', { name: 'Veri Gönder' }).click();
  await expect.poll(booked).toEqual([first, edited]);
  // The note was typed in small letters and goes out in capitals. It was entered before the number
  // and the lines were changed, so this also shows that the later edits kept it.
  expect(server.backOffice.received()[1]?.evrak.aciklama).toBe('KAPIYA BIRAK');
});

/** Whether the end of a text is in view when the system enlarges all texts. */
function showsAmount(box: Element): boolean {
  // The function is handed to the browser by evaluate, so it may use nothing from this module. The
  // added style sheet stays in the page after the measurement.
  const large = new CSSStyleSheet();
  large.replaceSync('* { text-size-adjust: 130% !important }');
  document.adoptedStyleSheets.push(large);
  // The walker skips elements but looks inside them, so this is the last piece of text in the box
  // however deeply it is nested.
  const text = document.createTreeWalker(box, NodeFilter.SHOW_TEXT).lastChild() as Text;
  const amount = new Range();
  // Measures from the dot to the end of the text. Without a dot indexOf gives -1, which setStart
  // rejects with an exception, so a changed wording fails the test and does not pass unnoticed.
  amount.setStart(text, text.data.indexOf('·'));
  amount.setEnd(text, text.length);
  const [shown, needed] = [box, amount].map((it) => it.getBoundingClientRect());
  // One pixel is allowed for fractional layout: with a box that ends at 300, an amount ending at
  // 300.6 is in view and one ending at 302 is not.
  return !!shown && !!needed && needed.left >= shown.left && needed.right <= shown.right + 1;
}

test('a rep learns that the server has refused a sale, and finds it waiting', async () => {
  const { page, server } = terminal;
  server.backOffice.misbehave([{ method: 'pelmor_veri_gonder_v2', kind: 'refuse' }]);
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK, MERCIMEK_KOLI);
  await complete(page);
  const notice = page.locator('.notice', { hasText: 'Sunucu reddetti' });
  await notice.waitFor();
  // A narrow screen, set before measuring, makes the enlarged text compete for room.
  await page.setViewportSize({ width: 320, height: 533 });
  expect(await notice.locator('b').evaluate(showsAmount), 'in large text').toBe(true);
  await goBack(page);
  await page.getByRole('button', { name: 'Gönder / Al 1 reddedildi' }).waitFor();

  // It can be corrected, step by step, though no new one can be made or changed any more.
  const demo = { change: 'user', kullanici_adi: 'demo' } as const;
  // Changes the rights at the back office alone. The terminal learns of them through the download
  // in the next step.
  server.backOffice.change({ ...demo, set: { yetki_satis: 0, yetki_evrak_duzenleme: 0 } });
  await page.evaluate('loadOperations().then(() => btn_veri_indir_nwo([0], false))');
  // The sale entry leaving the menu shows that the withdrawn rights have arrived, so the
  // corrections below really happen without them.
  await page.locator('#ekran_satis').waitFor({ state: 'detached' });
  await page.locator('#refused-17').click();
  await page.locator('.stored-document').click();
  await tap(page, 'ÜstBilgi');
  await page.locator('.popup.modal-in #depoid').selectOption('1');
  await tap(page, 'Düzelt');
  await page.locator('.popup').waitFor({ state: 'detached' });
  // The header and the lines are corrected in two separate visits, so the refused document must
  // still be reachable after the first correction has been stored.
  await goBack(page);
  await page.locator('#refused-17').click();
  await page.locator('.stored-document').click();
  await tap(page, 'Düzenle');
  await scanLines(page, MERCIMEK_KOLI);
  await complete(page);
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
});

test('a rep learns which sale the office fails on, and that it is locked', async () => {
  const { page, server } = terminal;
  // Unlike a refusal, a failure leaves open whether the sale was booked. That is why the document
  // ends up locked here, while the refused one above can be edited.
  const fail = { method: 'pelmor_veri_gonder_v2', kind: 'fail', marked: 'Ahmet' } as const;
  server.backOffice.misbehave([fail]);
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await complete(page);
  await page.locator('.notice', { hasText: 'Sunucu hata verdi' }).waitFor();
  await tap(page, 'Evrak Listesi');
  await page.getByText('İşlenmiş olabileceği için değiştirilemez').waitFor();
});

test('a sale above the risk limit is made only when it is suspended, and then nothing else is', async () => {
  const { page, context } = terminal;
  await context.setOffline(true);
  await startSale(page, 'Tunç Market');
  await scanLines(page, MERCIMEK);

  await tap(page, 'Tamamla');
  expect(await dialogText(page)).toContain('Risk limitini aştınız!');
  await confirmDialog(page, 'Vazgeç');
  // Declining the question leaves the rep in the open document, from where completing can be tried
  // again.
  expect(await currentPage(page)).toBe('document-body');

  await tap(page, 'Tamamla');
  await confirmDialog(page);
  // Polled because a second dialog follows the one just confirmed, and a single read could still
  // find the first.
  await expect.poll(() => dialogText(page)).toContain('Askıda faturanın tahsilatını');
  await confirmDialog(page, 'Evrak Listesi');
  expect(await page.locator('.stored-document').innerText()).toContain('ASKIDA FATURA');
});

test('rights that a download takes away are gone from a list and a start page that stay open', async () => {
  const { page, server } = terminal;
  // Resolves only after the download, so the new rights are on the terminal when a caller goes on.
  // Rights that are not named in the set are not part of the change.
  const allow = async (set: Record<string, number>) => {
    server.backOffice.change({ change: 'user', kullanici_adi: 'demo', set });
    await page.evaluate('loadOperations().then(() => btn_veri_indir_nwo([0], false))');
  };
  await allow({ evrak_kaydet_ve_gonder: 0 });
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await complete(page);
  await told(page, 'Veri Gönder menüsünü kullanınız');
  // The notice of the sale would redraw the list when it goes.
  await page.reload();
  await page.locator('#ekran_satis').click();
  await tap(page, 'Evrak Listesi');
  await page.locator('.stored-document button').click();
  // The actions of the document are open at this moment, and the delete button has to vanish from
  // them without any navigation.
  await allow({ yetki_evrak_silme: 0 });
  await page.locator('.document-actions .red').waitFor({ state: 'detached' });

  await goBack(page);
  // The customer is picked while selling is still allowed, so the refusal must come from a check
  // made when the rep taps to start.
  await pickCustomer(page, 'Ahmet Bakkaliyesi');
  await allow({ yetki_satis: 0 });
  await tap(page, 'Başla');
  await told(page, 'Bu evrak için yetkiniz artık bulunmuyor.');
  // count() does not wait, so another menu entry is awaited first. Otherwise an undrawn menu would
  // also give zero.
  await page.locator('#ekran_cari').waitFor();
  expect(await page.locator('#ekran_satis').count()).toBe(0);
});

test('sales that were open when the phone ended their page go on at the next start, one after the other', async () => {
  const left = [];
  for (const barcodes of [[MERCIMEK], [MERCIMEK_KOLI, MERCIMEK]]) {
    await startSale(terminal.page, 'Ahmet Bakkaliyesi');
    await scanLines(terminal.page, ...barcodes);
    // Newest first, which is the order in which the sales are offered again below.
    left.unshift(await onScreen(terminal.page));
    // Killing the page before the backup is written would lose the very sale that the test wants
    // back.
    await backedUp(terminal.page);
    await kill(terminal.page);
    terminal.page = await startAgain(terminal);
    expect(await dialogText(terminal.page)).toContain(
      `Ahmet Bakkaliyesi\n${barcodes.length} satır`,
    );
    // The question may stay without an answer.
    if (left.length === 1) await goBack(terminal.page);
  }

  // Taken only now, since the loop above replaced the page on each round.
  const { page } = terminal;
  const sold = [];
  for (const before of left) {
    await confirmDialog(page, 'Devam Et');
    await expect.poll(() => onScreen(page)).toEqual(before);
    // A further line makes each resumed sale differ from its snapshot, so what is booked must be
    // the continued sale and not the saved state.
    await scanLines(page, IRI_MERCIMEK);
    sold.push(await onScreen(page));
    await complete(page);
  }
  await expect.poll(booked).toEqual(sold);

  await goBack(page);
  await mainMenu(page);
});

test('a document is deleted far down in the list, which stays where it is', async () => {
  const { page, context } = terminal;
  await context.setOffline(true);
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await complete(page);
  // Copies the one stored sale 60 times, numbered 1001 to 1060. UUID and number are changed both
  // in the columns and inside the JSON detail, so that the two agree, and the remaining columns
  // are taken over as they are.
  await page.evaluate(async () => {
    await loadOperations();
    const same = 'evrakTipi, evrakSeri1, evrakTarih, evrakCariKodu, cariHareket, evrakAktarimDurum';
    await dbShell.executeSql(
      `WITH RECURSIVE n(no) AS (SELECT 1 UNION ALL SELECT no + 1 FROM n WHERE no < 60)
       INSERT INTO doc2 (evrakUUID, evrakSira1, evrakDetay, ${same})
       SELECT evrakUUID || no, 1000 + no,
         json_set(evrakDetay, '$.uuid', evrakUUID || no, '$.sira_no', 1000 + no), ${same}
       FROM doc2, n`,
    );
  });
  await tap(page, 'Evrak Listesi');
  const row = (no: number) =>
    page.locator('.page-current .stored-document', { hasText: String(no) });
  // Goes down in stages, because a locator can only scroll to a row that is already in the page.
  // Counting down from 1060, 1041 is the 20th number and 1021 the 40th.
  for (const no of [1041, 1021, 1015]) await row(no).scrollIntoViewIfNeeded();
  const placeOf = (no: number) => row(no).evaluate((it) => it.getBoundingClientRect().top);
  await row(1015).click();
  // Measured on the neighbour, as the deleted row has no place afterwards, and only after the
  // click, which may itself scroll the list.
  const before = await placeOf(1016);
  await tap(page, 'Sil');
  await confirmDialog(page);
  await row(1015).waitFor({ state: 'detached' });
  await expect.poll(() => placeOf(1016)).toBe(before);
});
