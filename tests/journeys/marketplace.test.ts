/*
 * Takes marketplace orders from the list to a completed sale or return, and breaks the run where
 * an order could be lost or sent twice. Orders are claimed by a double tap, picked by scanning and
 * completed against a back office that the tests steer and whose received documents they read. Two
 * tests replace the page's fetch so that the closing request reaches the server while its reply is
 * kept from the terminal. Another sets two terminals on one order, and one cuts the socket that
 * keeps the list up to date.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { MANAGER_PASSWORD } from '../../peers/marketplace/desk';
import { readCode } from './codes';
import { cards, claim, doubleTap, editor, lines, openOrders, pick } from './marketplaceSteps';
import { goBack, IRI_MERCIMEK, MERCIMEK, scan, tap } from './steps';
import {
  backedUp,
  confirmDialog,
  kill,
  LIGHT,
  mainMenu,
  openTerminal,
  signInAs,
  startAgain,
  told,
  useSignedInTerminal,
} from './terminal';

const terminal = useSignedInTerminal();

const [ORDER, RETURN] = ['9104001', '9104004'];

const numbers = (page: Page) => cards(page).locator('strong:first-child').allInnerTexts();

async function type(page: Page, text: string): Promise<void> {
  await page.locator('.dialog.modal-in input').fill(text);
  await confirmDialog(page);
}

/**
 * Only asks to cancel part of the line of twelve. The quantity is left to the caller, because in
 * one journey the panel approves before it is typed; six of twelve then leave 'Sip Miktar: 6,00'.
 */
async function cancelSix(page: Page): Promise<void> {
  await lines(page).filter({ hasText: 'Sip Miktar: 12' }).locator('.line-face').click();
  await tap(page, 'Satır İptal');
}

test('an order is picked, part of it cancelled and replaced; its sale outlives the page', async () => {
  const { server } = terminal;
  await openOrders(terminal.page);
  await claim(terminal.page, ORDER);
  await pick(terminal.page, MERCIMEK);
  await lines(terminal.page).getByText('2,00 x').waitFor();
  // The kill leaves the page no time to save, so the picked line must be in the backup first.
  await backedUp(terminal.page);
  await kill(terminal.page);
  // The killed page is gone and the steps below need the new one, so page is read from the
  // terminal only after this.
  terminal.page = await startAgain(terminal);
  const { page } = terminal;
  await told(page, 'Pazaryeri Satış', 'Devam Et');
  await lines(page).getByText('2,00 x').waitFor();
  await cancelSix(page);
  await type(page, '6');
  await lines(page).getByText('Sip Miktar: 6,00').waitFor();
  await pick(page, IRI_MERCIMEK);
  await told(page, 'Alternatif ürün seçilsin mi?', 'Evet');
  await tap(page, 'Sip Miktar: 6,00');
  await type(page, '6');
  await lines(page).getByText('Alt. Miktar : 1,00').waitFor();
  await tap(page, 'İşlemler');
  await page.getByRole('button', { name: 'Müşteri Arama' }).click();
  await told(page, 'Müşteri Araması Başarılı!');

  // The page ends once the server has closed the order, before it hears of that.
  page.on('dialog', (leaving) => leaving.accept());
  // The request is sent and answered, and only then does the page reload, so the order is closed
  // at the server while the terminal doesn't know it. The promise that never settles keeps the old
  // code from going on meanwhile. The reload also removes this replacement, so the recovery uses
  // the real fetch.
  await page.evaluate(() => {
    const send = fetch;
    window.fetch = async (url, request) => {
      const reply = await send(url, request);
      if (!String(url).includes('siparis_kontrol')) return reply;
      location.reload();
      return new Promise(() => {});
    };
  });
  await tap(page, 'Tamamla');
  await told(page, 'Siparişte bulunmayan satır(lar) mevcut!');
  await told(page, `Yarım kalan #${ORDER} tamamlandı.`);
  // One arrival: finishing the order after the reload must not send the sale a second time.
  await expect
    .poll(() => server.backOffice.received())
    .toMatchObject([{ arrivals: 1, evrak: { sip_no: ORDER } }]);

  await openOrders(page);
  expect(await numbers(page)).not.toContain(`#${ORDER}`);
  await claim(page, RETURN);
  // Who takes goods back needs no price.
  await page.evaluate(async () => {
    await loadOperations();
    await dbShell.executeSql('UPDATE STOKLAR SET doviz_kur_no = NULL', []);
  });
  await scan(page, (await lines(page).first().innerText()).match(/\d{13}|27\d{5}/)?.[0] ?? '');
  await told(page, 'iadesi kabul edilsin mi?', 'Evet');
  await tap(page, 'Tamamla');
  await told(page, 'Lütfen iade durumu belirlenmeyen satırları işaretleyiniz.');
  // The scan has settled the first line only. The two others are refused by hand, and the document
  // that is sent then lists just the accepted one.
  for (const n of [1, 2]) await lines(page).nth(n).getByText('REDDET').click();
  // The first upload is refused, so the return waits as the one unsent document until it is sent
  // from the list.
  server.backOffice.misbehave([{ method: 'pelmor_veri_gonder_v2', veri_tipi: 28, kind: 'refuse' }]);
  await tap(page, 'Tamamla');
  await tap(page, 'Evrak Listesi (1)');
  await tap(page, 'Veri Gönder');
  await expect
    .poll(() => server.backOffice.received()[1]?.evrak)
    .toMatchObject({
      normal_iade: 1,
      stok_listesi: [{ is_accepted: true }],
    });
  await expect.poll(() => page.locator('.stored-document').count()).toBe(2);
  await tap(page, 'Veri Gönder');
  await told(page, 'Gönderilecek evrak bulunamadı');
});

test('of two who claim an order at once one gets it; taken over, it ends in a code that a till reads', async () => {
  const { server, context } = terminal;
  const other = await openTerminal({ server, args: LIGHT });
  try {
    await signInAs(other, 'toplayici');
    const { page } = other;
    const both = [terminal.page, page];
    for (const it of both) {
      await openOrders(it);
      await doubleTap(it, ORDER);
    }
    // Both terminals stand at the question before either answers it, so that the two claims go out
    // together.
    await Promise.all(both.map((it) => confirmDialog(it)));
    const refused = (it: Page) => it.getByText('Sipariş toplanma durumunda');
    await Promise.all(both.map((it) => editor(it).or(refused(it)).waitFor()));
    // Sorted, because either may win: one terminal has the editor open and the other has none.
    expect((await Promise.all(both.map((it) => editor(it).count()))).sort()).toEqual([0, 1]);

    // Whoever was first, the demo user holds the next one.
    for (const it of both) {
      // The winner leaves the editor it got and the loser closes the refusal, so that both are at
      // the list again.
      const hasWon = await editor(it).count();
      if (hasWon) await goBack(it);
      await confirmDialog(it, hasWon ? 'Çık' : 'Vazgeç');
    }
    await claim(terminal.page, '9104003');
    await cards(page)
      .filter({ hasText: '9104003' })
      .getByText('TOPLANIYOR: Demo Kullanıcı')
      .waitFor();
    await doubleTap(page, '9104003');
    await confirmDialog(page);
    await told(page, 'Yönetici parolasıyla');
    await type(page, '');
    await told(page, 'Girilen yönetici şifresi yanlış!');
    await type(page, MANAGER_PASSWORD);

    await cancelSix(page);
    // A second page in the first terminal's browser plays the back office's panel. The other
    // terminal's dialog has to show the approval before the quantity is typed.
    const panel = await context.newPage();
    await panel.goto(`${server.url}_demo/`);
    await panel.getByRole('button', { name: 'Approve', exact: true }).waitFor();
    await panel.getByRole('button', { name: 'Approve', exact: true }).click();
    await expect
      .poll(() => page.locator('.dialog.modal-in').innerText())
      .toContain('Panel Tarafından Onaylandı');
    await confirmDialog(page);
    await type(page, '6');
    await lines(page).getByText('Sip Miktar: 6,00').waitFor();

    // The comma ends the number, so a line of 2 matches and one of 20 doesn't. Its two pieces make
    // the code below hold the barcode twice.
    const barcode =
      (await lines(page).filter({ hasText: 'Sip Miktar: 2,' }).innerText()).match(/\d{13}/)?.[0] ??
      '';
    await pick(page, barcode);
    await tap(page, 'Tamamla');
    await told(page, 'Siparişte karşılanmayan satırlar var.');
    await page.getByRole('img', { name: 'Kasa kodu' }).waitFor();
    await expect
      .poll(async () => readCode(await page.screenshot()))
      .toBe(`${barcode}\r\n${barcode}`);
    await tap(page, 'Geri Dön');
    await confirmDialog(page);
    await expect.poll(() => cards(page).count()).toBe(3);

    // The stored sale is shown again as the tills want it now.
    await page.evaluate(async () => {
      await loadOperations();
      Object.assign(glbPelmorUser, { qr_form_factor: 1, qr_tip_pazaryeri_satis: 1 });
    });
    await tap(page, 'Evrak Listesi');
    await tap(page, 'Gönderildi');
    await told(page, 'Evrakı yeniden yazdırmak istiyor musunuz?');
    await expect
      .poll(async () => readCode(await page.screenshot()))
      .toMatch(RegExp(`^321QU${barcode}A2F\\d+(K\\d\\d?)?$`));
    expect([server.backOffice.received(), other.errors]).toEqual([[], []]);
  } finally {
    await other.close();
  }
});

test('the list is right again after the socket was cut, and leaving it ends the socket', async () => {
  const { page, server } = terminal;
  // The clock is replaced before the list opens, so that timers set there can be run forward by
  // the 15 seconds below without waiting for them.
  await page.clock.install();
  await openOrders(page);
  server.backOffice.change({ change: 'marketplace-order' });
  await expect.poll(() => numbers(page)).toContain('#9104005');

  server.backOffice.change({ change: 'marketplace-socket', to: 'off' });
  await page.getByRole('img', { name: 'Bağlı değil' }).waitFor();
  // Withdrawn while the socket is off, the order can't be reported as gone over it. The list has
  // to catch up once it is connected again.
  server.backOffice.change({ change: 'marketplace-withdraw', no: ORDER });
  server.backOffice.change({ change: 'marketplace-socket', to: 'on' });
  await page.clock.fastForward(15_000);
  await page.getByRole('img', { name: 'Bağlı', exact: true }).waitFor();
  await expect.poll(() => numbers(page)).not.toContain(`#${ORDER}`);

  await tap(page, 'Filtre');
  await tap(page, 'Platformlar');
  await page.getByRole('checkbox', { name: 'Getir' }).uncheck();
  await page.locator('.platforms').getByRole('button').click();
  await tap(page, 'UYGULA');
  await expect.poll(async () => (await numbers(page)).sort()).toEqual(['#9104003', `#${RETURN}`]);

  await page.context().setOffline(true);
  await tap(page, 'Yenile');
  await told(page, 'Internet bağlantınız yok.');
  expect(await cards(page).count()).toBe(2);
  await page.context().setOffline(false);

  await goBack(page);
  await mainMenu(page);
  const demoPage = async () => (await fetch(`${server.url}_demo/`)).text();
  await expect.poll(demoPage).toContain('Terminals listening: 0');
});

test('a weighed label and a quick scan fill their lines, and the sale is printed', async () => {
  const { page, server } = terminal;
  await page.evaluate(async () => {
    await loadOperations();
    setlocalstorage('yazici_fatura_yazici_tipi', '1');
    setlocalstorage('yazici_fatura_yazici_adresi', '0');
  });
  await openOrders(page);
  await claim(page, '9104002');
  const ordered = await page.locator('.lines').innerText();
  // The weighed label is the ordered item's 7-digit code followed by six digits that carry the
  // weight. It counts as 1.25, which leaves 0.75 of the 2 ordered.
  await scan(page, `${/\b27\d{5}\b/.exec(ordered)}012500`);
  await lines(page).getByText('Kalan : 0,75').waitFor();
  await page.locator('.scan-mode').click();
  await scan(page, `${/\d{13}/.exec(ordered)}`);
  await type(page, '2');
  await lines(page).getByText('2,00 x').waitFor();

  const complete = async () => {
    await tap(page, 'Tamamla');
    await told(page, 'Siparişte karşılanmayan satırlar var.');
  };
  // The order is closed, but the picker does not hear of it and changes a line.
  await page.evaluate(() => {
    const send = fetch;
    // Unlike in the first journey the page lives on: the request gets through, but the caller sees
    // the kind of error that fetch throws when the network fails. The real fetch is put back
    // first, so the next attempt goes undisturbed.
    window.fetch = async (url, request) => {
      const reply = await send(url, request);
      if (!String(url).includes('siparis_kontrol')) return reply;
      window.fetch = send;
      throw new TypeError('The reply is lost');
    };
  });
  await complete();
  await told(page, 'kapanıp kapanmadığı belli değil');
  await lines(page).filter({ hasText: '2,00 x' }).locator('.line-face').click();
  const button = page.locator('.page-current').getByRole('button', { name: 'Miktar', exact: true });
  await button.click();
  await type(page, '1');
  await complete();
  await page.getByRole('button', { name: 'Gönderildiği Haliyle Kaydet' }).click();
  await told(page, 'Evrakı yazdırmak ister misiniz?');
  await told(page, 'Evrak Yazıcıya Gönderildi');
  const [paper] = server.printServer.papers();
  const evrak = server.backOffice.received().at(-1)?.evrak;
  expect(JSON.parse(paper?.qrCodes[0] ?? '')).toMatchObject({ ettn: evrak?.ettn });
  const quantities = paper?.text.match(/^ +[\d.]+(?= [A-Z])/gm);
  // The 2 is what matters: the line was changed to 1 after the order had been closed, yet the sale
  // is saved and printed as it was sent.
  expect(quantities?.map(Number)).toEqual([1.25, 2]);
});
