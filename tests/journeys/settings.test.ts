/*
 * Drives the settings page through two journeys: the first backs up the database, wipes it and
 * restores it, the second goes through the log, the version check and the console. The first
 * judges success by the number of items that the screen itself reports, which has to be above zero
 * before the wipe, zero after it and the same as before once the restore has restarted the page.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import type { Download, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { CONSOLE_PASSWORD } from '../../peers/backOffice/subjects/accounts';
import { answer, openSettings, tap } from './steps';
import { confirmDialog, mainMenu, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/**
 * Needs the settings page in front. The number is read from the dialog whose text is digits alone.
 * A count above zero brings one more dialog, which has to be answered or it would cover the page
 * for the next tap; with zero none is expected.
 */
async function countItems(page: Page): Promise<number> {
  await tap(page, 'Veri Sayısı');
  await page.locator('.dialog input').fill('17');
  await confirmDialog(page);
  await answer(page, 'STOKLAR');
  const count = Number(await page.locator('.dialog-text', { hasText: /^\d+$/ }).innerText());
  await confirmDialog(page);
  if (count > 0) await answer(page, 'stok_kodu');
  return count;
}

test('a backup is saved as files, and brings wiped data back; a damaged one changes nothing', async () => {
  const { page } = terminal;
  const saved: Download[] = [];
  // Stays attached for the whole test, so backups made during the restore are collected too.
  page.on('download', (download) => saved.push(download));
  await openSettings(page);
  const items = await countItems(page);
  expect(items).toBeGreaterThan(0);
  await tap(page, 'Yedek İndir');
  await answer(page, 'iki dosya olarak');
  await expect.poll(() => saved.length).toBe(2);
  const files = [];
  for (const download of saved) {
    // The path resolves only once the download has finished, so the check below reads a complete
    // file. It needs the sqlite3 command on the machine.
    const path = await download.path();
    expect(execFileSync('sqlite3', [path, 'PRAGMA integrity_check']).toString()).toBe('ok\n');
    files.push({ name: download.suggestedFilename(), mimeType: '', buffer: readFileSync(path) });
  }

  await openSettings(page);
  await tap(page, 'Tüm Verileri Sil');
  await answer(page, 'silmek istiyor musunuz');
  await answer(page, 'Başarıyla Silindi');
  expect(await countItems(page)).toBe(0);
  await tap(page, 'Geri Dön');

  await tap(page, 'Gönder / Al');
  await page.getByRole('button', { name: 'Veri İçeri Aktar' }).click();
  await page.locator('.popup.modal-in').waitFor();
  // A cut at 9000 bytes keeps the SQLite header but loses the pages behind it. The view leaves the
  // original buffer whole for the last pair.
  const damaged = files.map((file) => ({ ...file, buffer: file.buffer.subarray(0, 9000) }));
  // Replaces the part just before the final number: "A_Demo01_5.db" would become
  // "A_KorvendXX_5.db". The contents stay good, so only the name can cause the refusal.
  const ofColleague = files.map((file) => ({
    ...file,
    name: file.name.replace(/[^_]*(_\d+.db)/, 'KorvendXX$1'),
  }));
  // The good pair has to come last, because it restarts the page. The other two must leave the
  // popup open for the next choice.
  for (const pair of [ofColleague, damaged, files]) {
    // Listens before the tap, or the event could pass unseen.
    const chooser = page.waitForEvent('filechooser');
    await tap(page, 'Dosya Seç');
    await (await chooser).setFiles(pair);
    if (pair === ofColleague) {
      await page.getByText(/başka bir kullanıcıya ait.* XX$/).waitFor();
      continue;
    }
    await page.locator('.popup .list-button-row').click();
    await answer(page, 'evraklarınız silinecektir');
    await answer(page, 'yedeklemek istiyor musunuz', 'Evet');
    if (pair === damaged) await answer(page, /hasarlı.*değişmedi/);
  }
  const restarted = page.waitForEvent('load');
  await answer(page, 'kaydedildi mi', 'Evet');
  await restarted;
  await mainMenu(page);
  // Two files come from the first backup and two from the restores. Both the damaged and the good
  // pair are answered with "Evet", yet only one further backup is expected.
  expect(saved).toHaveLength(4);
  await openSettings(page);
  expect(await countItems(page)).toBe(items);
});

test('a long log opens at once, the version check always answers, the console wants its password', async () => {
  const { page, server } = terminal;
  // What a download every five minutes writes in a month would hold up the screen for a minute.
  await page.evaluate(async () => {
    await loadOperations();
    await dbShell.executeSql(
      `WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 8000)
       INSERT INTO LOG (log_tipi, log_tarihi) SELECT 'N' || i, datetime('now', 'localtime') FROM n`,
      [],
    );
  });
  await openSettings(page);
  await tap(page, 'Log Görüntüleme');
  const logged = page.locator('.popup tbody tr');
  await logged.filter({ hasText: 'N8000' }).first().waitFor();
  // Of the 8000 entries only a part may be drawn, though the one written last is already in view.
  expect(await logged.count()).toBeLessThan(100);
  await tap(page, 'Kapat');
  // The one failure is used up by the first check, so the second gets a real answer.
  server.backOffice.misbehave([{ kind: 'fail', method: 'pelmor_versiyon_kontrol' }]);
  await tap(page, 'Güncellemeleri Kontrol Et');
  await answer(page, 'kontrol edilemedi');
  await tap(page, 'Güncellemeleri Kontrol Et');
  await answer(page, 'Güncel versiyon kullanılmaktadır');

  await tap(page, 'Konsol');
  await answer(page, 'Şifre');
  // Nothing was typed into the password dialog, so the empty entry is refused and the field is
  // offered again.
  await answer(page, 'Konsol şifresi hatalı');
  await page.locator('.dialog input').fill(CONSOLE_PASSWORD);
  await page.keyboard.press('Enter');
  // Covers a result and an error in one go: 6 * 7 prints 42, and "<b>" has to appear as text,
  // since it would vanish from the inner text if it were taken for markup.
  const command = 'await debug_butun_yetkileri_ac(); DebugWrite(6 * 7); throw Error("<b>")';
  await page.getByLabel('Komut').fill(command);
  await tap(page, 'Gönder');
  await expect
    .poll(() => page.locator('.console-history pre').allInnerTexts())
    .toEqual([command, '42', 'Error: <b>']);
});
