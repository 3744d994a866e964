/*
 * Checks that restoring a backup happens completely or not at all: when space runs out, when the
 * process is stopped in the middle of writing, and when it succeeds. Before each test a backup is
 * downloaded and then an unsent sale is made, so the states before and after a restore can be told
 * apart. The figures are asked from the database worker directly. Stopping works by replacing file
 * methods inside that worker, so it relies on the order in which the files are flushed.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Download, Page } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import type { Row } from '../../src/platform/database';
import { answer, complete, MERCIMEK, openSettings, scanLines, startSale, tap } from './steps';
import { mainMenu, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

const MB = 2 ** 20;

declare global {
  var databaseWorker: Worker;
}

/** The paths of the backup's two files. */
let backup: { master: string; documents: string };
/** What the terminal holds since the backup was taken. */
let before: Row;

/** A figure of each of the three files, asked past the application, and whether they are sound. */
async function holdings(page: Page): Promise<Row> {
  // A sound database answers with the single word 'ok'; several findings would be joined into one
  // text.
  const sql = `SELECT (SELECT sum(miktar) FROM stok_miktar) AS stock, (SELECT count(*) FROM doc2) AS sales,
    (SELECT value FROM storage WHERE key = 'son_veri_tarihi') AS downloaded,
    (SELECT group_concat(integrity_check) FROM pragma_integrity_check) AS sound`;
  return page.evaluate(
    (sql) =>
      new Promise<Row>((resolve) => {
        // The answer is recognised by the id -1. An error is handed on as the result too, so that
        // a failed query breaks the comparison instead of waiting for ever.
        databaseWorker.addEventListener('message', ({ data }) => {
          if (data.id === -1) resolve(data.error ?? data.value.rows[0]);
        });
        databaseWorker.postMessage({ id: -1, request: { do: 'run', sql, args: [] } });
      }),
    sql,
  );
}

// A backup, and then a sale that is not sent.
beforeEach(async () => {
  const { page, context } = terminal;
  // Takes effect at the next load, hence the reload further down. The first worker the page
  // creates is kept, and later ones do not replace it.
  await context.addInitScript(() => {
    globalThis.Worker = class extends Worker {
      constructor(...args: ConstructorParameters<typeof Worker>) {
        super(...args);
        globalThis.databaseWorker ??= this;
      }
    };
  });
  const saved: Download[] = [];
  // Listens before the tap, since two downloads follow from it.
  page.on('download', (download) => saved.push(download));
  await openSettings(page);
  await tap(page, 'Yedek İndir');
  await answer(page, 'iki dosya olarak');
  await expect.poll(() => saved.length).toBe(2);
  const folder = mkdtempSync(join(tmpdir(), 'backup-'));
  backup = { master: '', documents: '' };
  for (const download of saved) {
    const name = download.suggestedFilename();
    // The two files may come in either order and are told apart by the start of their names.
    backup[name.startsWith('doc_') ? 'documents' : 'master'] = join(folder, name);
    await download.saveAs(join(folder, name));
  }

  await context.setOffline(true);
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await complete(page);
  await page.reload();
  await mainMenu(page);
  before = await holdings(page);
  // Makes sure the starting point is right, or the later comparisons would prove nothing.
  expect(before).toMatchObject({ sales: 1, sound: 'ok' });
  // Vitest runs the returned function after the test.
  return () => rmSync(folder, { recursive: true });
});

/** From the main menu to the last question. */
async function pickBackup(page: Page): Promise<void> {
  await tap(page, 'Gönder / Al');
  await page.getByRole('button', { name: 'Veri İçeri Aktar' }).click();
  await page.locator('.popup.modal-in').waitFor();
  const chooser = page.waitForEvent('filechooser');
  await tap(page, 'Dosya Seç');
  await (await chooser).setFiles(Object.values(backup));
  await page.locator('.popup .list-button-row').click();
  // Leaves the question about a backup to the caller, who can still prepare the worker before the
  // writing starts.
  await answer(page, 'evraklarınız silinecektir');
}

test('a backup that is too large for the device changes nothing, and says so', async () => {
  const { page, context, url } = terminal;
  // Makes the file 40 MB larger, while the quota set below leaves 20 MB, so the restore must run
  // out of space.
  execFileSync('sqlite3', [
    backup.documents,
    `INSERT INTO doc (_id, _value) VALUES ('large', zeroblob(${40 * MB}))`,
  ]);
  const session = await context.newCDPSession(page);
  const { origin } = new URL(url);
  const { usage } = await session.send('Storage.getUsageAndQuota', { origin });
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + 20 * MB });

  await pickBackup(page);
  await answer(page, 'yedeklemek istiyor musunuz', 'Hayır');
  await answer(page, /boş yer kalmadı.*değişmedi/);
  expect(await holdings(page)).toEqual(before);
  // The reload repeats the check on what is really in the files and not just in the worker's
  // memory.
  await page.reload();
  await mainMenu(page);
  expect(await holdings(page)).toEqual(before);
});

/**
 * In the worker: once the restore has begun on the documents, stands still for ever behind the first
 * flush of a file whose name matches.
 */
function freezeBehind(file: string): void {
  // The function is sent to the worker as text, so all it needs has to be inside it.
  const files = Reflect.get(globalThis, 'FileSystemSyncAccessHandle').prototype;
  const { write, flush, read } = files;
  // Flushes before the first write to the documents' journal are let through.
  let hasBegun = false;
  // The pool keeps a file's name in its first bytes.
  const isNamed = (handle: unknown, pattern: string) => {
    const name = new Uint8Array(200);
    read.call(handle, name, { at: 0 });
    // The zero byte ends the name, so 'terminal.db' does not match 'terminal.db-journal'.
    return new RegExp(`${pattern}\0`).test(new TextDecoder().decode(name));
  };
  files.write = function (...args: unknown[]) {
    hasBegun ||= isNamed(this, 'document-.*-journal');
    return write.apply(this, args);
  };
  files.flush = function () {
    // The real flush comes first, so this file is written when everything stops and the ones after
    // it are not.
    flush.call(this);
    if (!hasBegun || !isNamed(this, file)) return;
    console.debug('frozen');
    // Blocks the worker completely; the reload in the test ends it.
    for (;;);
  };
}

test('a restore that is killed while it writes changes nothing, and the next start says so', async () => {
  const { page } = terminal;
  // The commit writes the files in this order.
  for (const written of ['terminal.db', 'PELMOR.db', 'document-.*.db']) {
    await pickBackup(page);
    // A reload brings a new worker with untouched methods, so each round has to install this
    // again, and before the last question is answered.
    await page.workers()[0]?.evaluate(freezeBehind, written);
    const frozen = page.waitForEvent('console', (message) => message.text() === 'frozen');
    await answer(page, 'yedeklemek istiyor musunuz', 'Hayır');
    await frozen;
    await page.reload();
    await mainMenu(page);
    expect(await holdings(page), written).toEqual(before);
    await answer(page, /yarıda kaldı.*değişmedi/);
  }

  // The same backup without the freeze: the interrupted rounds must not keep a later restore from
  // working.
  await pickBackup(page);
  const restarted = page.waitForEvent('load');
  await answer(page, 'yedeklemek istiyor musunuz', 'Hayır');
  await restarted;
  await mainMenu(page);
  const restored = await holdings(page);
  // The backup is older than the sale, so the sale is gone and the stock differs from the state
  // before.
  expect(restored).toMatchObject({ sales: 0, sound: 'ok' });
  expect(restored.stock).not.toBe(before.stock);
  expect(restored.downloaded).not.toBe(before.downloaded);
  // A successful restore must not be followed by the notice about an interrupted one.
  expect(await page.locator('.dialog').count()).toBe(0);
});
