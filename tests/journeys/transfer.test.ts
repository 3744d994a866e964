/*
 * Compares the stock that a terminal works out by itself with what the back office books from the
 * same documents. The first test loads a vehicle, unloads it and moves goods between warehouses
 * while offline, reads the results through `heldIn`, and then sends. The second sends while the
 * list is open and expects the row there to change to sent.
 */
import { expect, test } from 'vitest';
import { leaveEditor } from './countSteps';
import {
  complete,
  goBack,
  MERCIMEK,
  MERCIMEK_KOLI,
  onPage,
  openDepot,
  scan,
  scanLines,
  startTransfer,
  tap,
} from './steps';
import { useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/** What the line popup says that a warehouse holds. From the list, and back to it. */
async function heldIn(depo: string): Promise<number> {
  const { page } = terminal;
  // The target '3' is none of the three warehouses that are compared. The line is given up and the
  // editor left, so reading leaves no document behind.
  await startTransfer(page, 'Depo Sevk', depo, '3');
  await scan(page, MERCIMEK);
  const shown = await page.locator('.popup.modal-in').getByText('(DM :').innerText();
  await tap(page, 'Vazgeç');
  await leaveEditor(page);
  await tap(page, 'Geri Dön');
  await onPage(page, 'deposevk');
  // Drops all but digits, comma and minus, then makes the comma a point: `1.234,5` becomes
  // `1234,5` and then 1234.5. Another digit in the text would run into the number.
  return Number(shown.replace(/[^\d,-]/g, '').replace(',', '.'));
}

test('what is loaded, unloaded and moved offline leaves the same stock as at the back office', async () => {
  const { page, context, server } = terminal;
  const { wholesaler, backOffice } = server;
  const stok_kodu = String(
    wholesaler.rows('BARKOD_TANIMLARI').find(({ bar_kodu }) => bar_kodu === MERCIMEK)?.stok_kodu,
  );
  // Looks the rows up anew at each call, so it can be asked before and after sending. A warehouse
  // without a row for this stock holds 0.
  const booked = () =>
    ['1', '2', '4'].map(
      (depo) =>
        wholesaler
          .rows('stok_miktar')
          .find((row) => row.stokkodu === stok_kodu && row.depo_kodu === depo)?.miktar ?? 0,
    );
  const before = booked();
  await context.setOffline(true);
  await openDepot(page, 'ekran_deposevk');

  await startTransfer(page, 'Araç Yükleme', '1', '4');
  await scanLines(page, MERCIMEK_KOLI);
  await complete(page);
  const rows = page.locator('.page-current .stored-document');
  // The loading is reopened and gets a further line, so the corrected document has to count once
  // in the stock, not in both its states.
  await rows.first().click();
  await tap(page, 'Düzenle');
  await scanLines(page, MERCIMEK);
  await complete(page);

  // All that the vehicle holds is proposed.
  await startTransfer(page, 'Araç Boşaltma', '4', '2');
  await scan(page, MERCIMEK);
  await page.locator('.popup.modal-in .add-button').click();
  await page.locator('.popup').waitFor({ state: 'detached' });
  await complete(page);

  await startTransfer(page, 'Depo Sevk', '2', '1');
  await scanLines(page, MERCIMEK);
  await complete(page);
  // The newest stands first: the transfer from 2, the unloading of vehicle 4, the loading from 1.
  await expect
    .poll(() => rows.allInnerTexts())
    .toEqual(
      [/SVK\s+K:KADIKÖY/, /ARB\s+K:ARAÇ/, /ARY\s+K:MERKEZ/].map((text) =>
        expect.stringMatching(text),
      ),
    );

  // Read before anything is sent, in the same order as `booked` has: 1, 2, 4.
  const onDevice = [await heldIn('1'), await heldIn('2'), await heldIn('4')];
  await context.setOffline(false);
  await goBack(page);
  await tap(page, 'Gönder / Al');
  await page.getByRole('button', { name: 'Veri Gönder' }).click();
  await expect.poll(() => backOffice.received().map(({ arrivals }) => arrivals)).toEqual([1, 1, 1]);
  expect(booked()).toEqual(onDevice);
  // Without this, the comparison above would also hold if no document had moved anything.
  expect(onDevice).not.toEqual(before);
  expect(onDevice[2]).toBe(0);
});

test('a transfer that is sent while the list is open can not be changed there any more', async () => {
  const { page, server } = terminal;
  // The usual van seller has the right to vehicles alone.
  server.backOffice.change({ change: 'user', set: { yetki_plansiz_deposevk: 0 } });
  // The right was changed at the back office. The device learns of it by downloading.
  await page.evaluate('loadOperations().then(() => btn_veri_indir_nwo([0], false))');
  await openDepot(page, 'ekran_deposevk');
  await startTransfer(page, 'Araç Yükleme', '1', '4');
  await scanLines(page, MERCIMEK);
  // The delay gives the list time to show the document as unsent before the answer comes.
  server.backOffice.misbehave([{ method: 'pelmor_veri_gonder_v2', kind: 'slow', ms: 3000 }]);
  await complete(page);
  await page.locator('.page-current .stored-document.sent', { hasText: 'Gönderildi' }).waitFor();
});
