/*
 * Checks that a stored sale survives a device without room and reloads in the middle of a query,
 * and that the user is told when the browser may clear the data. Most journeys make a sale
 * offline, disturb the storage, and then expect that same sale to be listed and sent once. To
 * limit the space, closeAndMeasure first takes the page away from the application, and the
 * function it returns then sets the quota; only after that is the terminal opened again.
 */
import { expect, test } from 'vitest';
import type { Message } from '../../src/platform/database/worker';
import { complete, MERCIMEK, onScreen, scanLines, startSale, tap } from './steps';
import {
  confirmDialog,
  dialogText,
  mainMenu,
  promiseStorage,
  restart,
  told,
  useSignedInTerminal,
} from './terminal';

const terminal = useSignedInTerminal();

const MB = 2 ** 20;
const RESERVE = 16 * MB;
const FULL = 'Cihazda boş yer kalmadı. Lütfen yer açıp tekrar deneyiniz.';

/**
 * Offline, the sale can't leave the device, so storage holds the only copy. The context stays
 * offline until expectSaleIsSent ends that.
 */
async function sellOffline(): Promise<void> {
  const { page, context } = terminal;
  await context.setOffline(true);
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await complete(page);
}

/** From the main menu: the one sale is listed, and is sent. */
async function expectSaleIsSent(): Promise<void> {
  const { page, context, server } = terminal;
  await mainMenu(page);
  await page.locator('#ekran_satis').click();
  await tap(page, 'Evrak Listesi');
  await page.locator('.stored-document').waitFor();
  // The reload empties the page's memory, so what is sent afterwards must have come from storage.
  await page.reload();
  await mainMenu(page);
  await context.setOffline(false);
  await tap(page, 'Gönder / Al');
  await page.getByRole('button', { name: 'Veri Gönder' }).click();
  // Exactly one: the sale is neither lost nor sent twice.
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
  await page.locator('.upload-results .good').waitFor();
}

/** Ends the terminal, so that its files claim no more than they hold, and tells how to fill the device. */
async function closeAndMeasure() {
  const { page, context, url } = terminal;
  const { origin } = new URL(url);
  // An image of the same origin reaches the same files and quota, but runs nothing of the
  // application.
  await page.goto(`${origin}/icon.svg`);
  // A file can be opened once the worker has let go of it.
  await expect
    .poll(() =>
      page.evaluate(async () => {
        const root = await navigator.storage.getDirectory();
        const pool = await (await root.getDirectoryHandle('database')).getDirectoryHandle(
          '.opaque',
        );
        for await (const file of pool.values()) {
          // Opening a file for writing throws while the worker still holds it, and the poll then
          // tries again. The abort leaves the contents as they were.
          if (file.kind === 'file') await (await file.createWritable()).abort();
        }
        return true;
      }),
    )
    .toBe(true);
  const session = await context.newCDPSession(page);
  const { usage } = await session.send('Storage.getUsageAndQuota', { origin });
  return {
    // Counts from the usage just measured. A negative number puts the quota below what is already
    // stored.
    leaveFree: (bytes: number) =>
      session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + bytes }),
  };
}

test('a browser that may clear the data is told of once, with what to do', async () => {
  const { page, context } = terminal;
  await promiseStorage(context, false);
  await page.reload();
  await told(page, 'normal bir pencereden yükleyiniz');
  await restart(page);
  // That no dialog comes can't be waited for, so the page is first given time to settle. A count
  // taken at once could be zero too early.
  await page.waitForLoadState('networkidle');
  expect(await page.locator('.dialog').count()).toBe(0);
});

test('with a megabyte free, the terminal starts, lists what waits and sends it', async () => {
  await sellOffline();
  const { leaveFree } = await closeAndMeasure();
  await leaveFree(MB);
  await terminal.page.goto(terminal.url);
  await expectSaleIsSent();
});

test('a start that fails for want of space says so, and erases nothing', async () => {
  const { page, url } = terminal;
  await sellOffline();
  const { leaveFree } = await closeAndMeasure();
  // As after a kill while the pool grew: a file that must be written before the pool is open.
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const pool = await (await root.getDirectoryHandle('database')).getDirectoryHandle('.opaque');
    await pool.getFileHandle('unfinished', { create: true });
  });
  // A quarter of a megabyte less 16 is −15.75 MB, so the quota lies below the usage and nothing
  // more can be written.
  await leaveFree(MB / 4 - RESERVE);
  await page.goto(url);
  await page.getByText(FULL).waitFor();
  // A second attempt under the same quota has to fail in the same way, and must not cost the sale
  // either.
  await page.getByRole('button', { name: 'Tekrar Dene' }).click();
  await page.getByText(FULL).waitFor();

  await leaveFree(100 * MB);
  await page.getByRole('button', { name: 'Tekrar Dene' }).click();
  await expectSaleIsSent();
});

test('a sale that a full device refuses stays open, and is stored once there is room', async () => {
  const { page, url, server } = terminal;
  const { leaveFree } = await closeAndMeasure();
  await leaveFree(MB / 4 - RESERVE);
  await page.goto(url);
  // It starts all the same, but can't tidy up.
  expect(await dialogText(page)).toBe(FULL);
  await confirmDialog(page);
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  const sale = await onScreen(page);
  await tap(page, 'Tamamla');
  expect(await dialogText(page)).toBe(FULL);
  await confirmDialog(page);
  // The refused sale has to stand in the editor with the same lines and total as before.
  expect(await onScreen(page)).toEqual(sale);

  await leaveFree(100 * MB);
  await complete(page);
  // This journey never goes offline, so the sale is expected to arrive without a tap on the send
  // button.
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
});

test('a reload while the worker is in a long query erases nothing', async () => {
  const { page, context } = terminal;
  await sellOffline();
  // From now on the page's worker can be sent a request past the application.
  await context.addInitScript(() => {
    // Passes each message event of the window on to the worker. The bare addEventListener is the
    // window's own, not the worker's. Init scripts run only when a page loads, hence the reload
    // that follows.
    globalThis.Worker = class extends Worker {
      constructor(...args: ConstructorParameters<typeof Worker>) {
        super(...args);
        addEventListener('message', ({ data }) => this.postMessage(data));
      }
    };
  });
  await page.reload();
  // The recursion has no end, so the count never returns and the worker stays busy until the page
  // goes away.
  const sql =
    'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT count(*) FROM n';
  // Each round has to reach the main menu again, which shows that the terminal started after the
  // reload before it.
  for (let reloads = 0; reloads < 3; reloads++) {
    await mainMenu(page);
    await page.evaluate((data) => dispatchEvent(new MessageEvent('message', { data })), {
      id: 0,
      request: { do: 'run', sql, args: [] },
    } satisfies Message);
    // The evaluate above only posts the request and doesn't wait for its result, so the reload
    // comes while the query runs.
    await page.reload();
  }
  await expectSaleIsSent();
});
