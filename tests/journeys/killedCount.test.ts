/*
 * Kills the page in the middle of a stock count, round after round, and checks after each restart
 * that the lines backed up before the kill are there. A round scans a batch that must survive,
 * waits for its backup, scans up to four more that may be lost, and kills. The next round goes on
 * from however many lines survived.
 */
import { expect, test } from 'vitest';
import { addQuickly, counted, pieceBarcodes } from './countSteps';
import { complete, openDepot, scan, tap } from './steps';
import { backedUp, confirmDialog, kill, startAgain, useSignedInTerminal } from './terminal';

const KILLS = 20;
const SCANS = 3;

const terminal = useSignedInTerminal();

test(`a count that is killed ${KILLS} times keeps every line that was written`, {
  timeout: 600_000,
}, async () => {
  const { server, url } = terminal;
  const barcodes = pieceBarcodes(server.wholesaler);
  let { page } = terminal;
  let lines = 0;
  await openDepot(page, 'ekran_deposayim');
  await tap(page, 'Başla');
  await addQuickly(page);

  for (let round = 0; round < KILLS; round++) {
    const seen = lines + SCANS;
    for (const barcode of barcodes.slice(lines, seen)) await scan(page, barcode);
    await expect.poll(() => counted(page)).toMatchObject({ lines: seen });
    await backedUp(page);
    // The kill meets these at any stage of being added and written.
    for (const barcode of barcodes.slice(seen, seen + (round % 5))) await scan(page, barcode);
    await kill(page);
    page = await startAgain({ page, url });
    await confirmDialog(page, 'Devam Et');
    await addQuickly(page);
    // The survivors have to be the first barcodes in their order, since the next slice starts at
    // this number.
    ({ lines } = await counted(page));
    expect(lines).toBeGreaterThanOrEqual(seen);
  }

  await complete(page);
  const stok_listesi = barcodes.slice(0, lines).map((barkod) => ({ barkod, miktar: 1 }));
  await expect
    .poll(() => server.backOffice.received())
    .toMatchObject([{ evrak: { stok_listesi } }]);
});
