/*
 * Puts a browser profile loaded with 400 days of documents, log rows and daily reports beside one
 * that got a single day, both on the same build but each with its own server. `run` opens and ages
 * the two, then takes each entry of `MEASURED` on both pages in turns and holds the ratio of the
 * times against a limit. The measurements written here start at the main menu and go back to it,
 * because the next one continues on the same page. Memory comes last, on the old device alone.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { createWholesaler } from '../peers/backOffice/data/wholesaler';
import { createServer } from '../peers/server';
import {
  complete,
  goBack,
  MERCIMEK,
  openMenu,
  openSettings,
  scanLines,
  startDocument,
  tap,
} from '../tests/journeys/steps';
import { mainMenu, openTerminal, root, signInAsDemo } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';
import { clockedBuild, countsFewer, felt, feltStart, readClock } from './shared/handheld';
import { inTurns } from './shared/timing';

export const name = 'A device that has been used for 400 days, against a fresh one';

/**
 * The recursive `n` in `PAST` stops at 24000, which is what the log statement needs at 60 rows a
 * day: 60 * 400. A higher number of days needs a higher limit there, or the oldest days get no
 * rows.
 */
const DAYS = 400;
const ROUNDS = 9;
/**
 * The old device may take at most this many times as long as the fresh one: 110 ms against 100 ms
 * passes, 115 ms doesn't.
 */
const LIMIT = 1.1;

/** Fifty documents a day that were sent and are still kept, and what else a day leaves behind. */
const PAST = [
  `INSERT INTO doc2 (evrakUUID, evrakTipi, evrakSeri1, evrakSira1, evrakDetay, evrakTarih,
     evrakAktarimDurum, evrakCariKodu, cariHareket, ozelAlan1)
   SELECT evrakUUID || no, evrakTipi, 'ESKI', no, json_set(evrakDetay, '$.aciklama', hex(zeroblob(1000))),
     datetime('now', 'localtime', -(no / 50) || ' days', '-1 hour'), 2, evrakCariKodu, cariHareket, ozelAlan1
   FROM (SELECT * FROM doc2 ORDER BY id DESC LIMIT 1), n WHERE no <= 50 * ?`,
  `INSERT INTO LOG (plasiyer_kodu, log_tipi, log_tarihi, log_detay)
   SELECT 1, 'EVRAK_KAYIT', datetime('now', 'localtime', -(no / 60) || ' days'), no FROM n WHERE no <= 60 * ?`,
  `INSERT INTO storage (key, value)
   SELECT 'gunluk_ozet:' || date('now', 'localtime', -no || ' days'), hex(zeroblob(17000)) FROM n WHERE no <= ?`,
].map(
  (sql) => `WITH RECURSIVE n(no) AS (SELECT 1 UNION ALL SELECT no + 1 FROM n LIMIT 24000) ${sql}`,
);

declare global {
  var dbShell: typeof import('../src/scripts/store').dbShell;
}

/**
 * Stops short of completing the document, so that `completionTime` can time that tap alone.
 */
const sell = async (page: Page): Promise<void> => {
  await startDocument(page);
  await scanLines(page, MERCIMEK);
};

/**
 * The sale completed here is more than a warm-up: the first statement of `PAST` copies the newest
 * row of `doc2`, and would insert nothing into an empty table.
 */
async function openDevice(build: string, profile: string) {
  const wholesaler = createWholesaler({ items: 100 });
  const server = await createServer({ root: build, port: 0, wholesaler });
  // One day more than the oldest copy needs. Copy 20000 is dated 20000 / 50 = 400 days and an hour
  // back, which still falls within 401.
  server.backOffice.change({ change: 'user', set: { gonderilen_evraklari_sakla: DAYS + 1 } });
  const terminal = await openTerminal({ server, profile });
  const { page } = terminal;
  // An init script works only in pages loaded after it was added, which the reload below makes
  // sure of.
  await page.addInitScript(readClock);
  await signInAsDemo(terminal);
  await page.reload();
  await openMenu(page, 'Satış', 'ekran_teklif');
  await sell(page);
  await complete(page);
  await goBack(page);
  await mainMenu(page);
  return terminal;
}

async function age(page: Page, days: number): Promise<void> {
  // This function runs in the browser and can't see the variables around it, so the statements and
  // the days are handed over as an argument. Each statement binds the days to its one placeholder:
  // 400 gives 20000 documents, 24000 log rows and 400 reports, 1 gives 50, 60 and 1.
  await page.evaluate(
    async ({ past, days }) => {
      await loadOperations();
      for (const sql of past) await dbShell.executeSql(sql, [days]);
    },
    { past: PAST, days },
  );
  // This start clears away what a device that was in use would have lost day by day.
  await page.reload();
  await mainMenu(page);
  await countsFewer(page, 5000, 'LOG');
}

/**
 * Gives `felt` nothing but the tap that opens the list. The way there and the two steps back stay
 * out of the time.
 */
const listTime = async (page: Page): Promise<number> => {
  await openMenu(page, 'Satış', 'ekran_teklif');
  const taken = await felt(page, '.page-current .stored-document', () =>
    tap(page, 'Evrak Listesi'),
  );
  await goBack(page);
  // The second step back has to start from this page, so it waits until the list has made way for
  // it.
  await page.locator('.page-current[data-name=teklifsecim]').waitFor();
  await goBack(page);
  await mainMenu(page);
  return taken;
};

/**
 * Each call leaves one more document on the device. The lists are measured before this, in the
 * order of `MEASURED`, so their rounds don't see these documents.
 */
const completionTime = async (page: Page): Promise<number> => {
  await openMenu(page, 'Satış', 'ekran_teklif');
  await sell(page);
  const taken = await felt(page, '.page-current[data-name=teklifsecim]', () =>
    tap(page, 'Tamamla'),
  );
  await goBack(page);
  await mainMenu(page);
  return taken;
};

const reportTime = async (page: Page): Promise<number> => {
  const entry = page.locator('.page-current #ekran_gunluk_ozet');
  const taken = await felt(page, '.popup dd', () => entry.click());
  await goBack(page);
  // A popup still on its way out would already match the selector that the next round waits for.
  await page.locator('.popup').waitFor({ state: 'detached' });
  return taken;
};

const MEASURED = {
  'Start to the main menu': feltStart,
  'List of documents': listTime,
  'Completion of a document': completionTime,
  "The day's report": reportTime,
};

/** Kilobytes in use by a browser: its processes descend from the one that names the profile. */
function memoryOf(profile: string): number {
  // Works on the `/proc` of Linux. Entries whose files can't be read as those of a process, or
  // whose process has ended meanwhile, drop out through the catch.
  const processes = readdirSync('/proc').flatMap((pid) => {
    try {
      const read = (file: string) => readFileSync(`/proc/${pid}/${file}`, 'utf8');
      // The parent follows the state letter after the command name in brackets: "12 (name) S 7"
      // gives 7.
      const parent = Number(/\) \w (\d+)/.exec(read('stat'))?.[1]);
      return { pid: Number(pid), parent, command: read('cmdline'), read };
    } catch {
      return [];
    }
  });
  const own = new Set(
    processes.filter(({ command }) => command.includes(profile)).map(({ pid }) => pid),
  );
  // Repeats until a pass adds nothing, because a child can be listed before its parent and is then
  // found one pass later. With no process to begin with, the loop is skipped and the sum is 0.
  for (let known = 0; known < own.size; ) {
    known = own.size;
    for (const { pid, parent } of processes) if (own.has(parent)) own.add(pid);
  }
  let sum = 0;
  for (const { pid, read } of processes) {
    if (!own.has(pid)) continue;
    try {
      // Pss divides a shared page among the processes that use it, so adding them up doesn't count
      // it several times.
      sum += Number(/^Pss: +(\d+)/m.exec(read('smaps_rollup'))?.[1] ?? 0);
    } catch {
      // It has just ended.
    }
  }
  return sum;
}

/**
 * Samples the memory every 20 ms while the backup is made and sets the highest rise above the
 * start against the size of the files, both in kilobytes. A rise of 150000 for files of 100000
 * gives 1.50 times.
 */
async function backupMemory(page: Page, profile: string): Promise<Figure> {
  await openSettings(page);
  const before = memoryOf(profile);
  let most = before;
  const watching = setInterval(() => {
    most = Math.max(most, memoryOf(profile));
  }, 20);
  const saved: string[] = [];
  // Listens before the tap, so that no download is missed. The backup counts as done when the
  // second file is saved, as `path` waits for the end of its download.
  const both = new Promise<void>((resolve) => {
    page.on('download', async (download) => {
      saved.push(await download.path());
      if (saved.length === 2) resolve();
    });
  });
  await tap(page, 'Yedek İndir');
  await both;
  clearInterval(watching);
  const size = saved.reduce((sum, path) => sum + readFileSync(path).length, 0) / 1024;
  const times = (most - before) / size;
  return {
    figure: 'Memory for a backup, against its size',
    measured: `${times.toFixed(2)} times (${(size / 1024).toFixed(0)} MB)`,
    limit: '2 times',
    ok: times <= 2,
  };
}

export async function run(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-year-'));
  try {
    const build = clockedBuild(root, join(folder, 'build'));
    const old = await openDevice(build, join(folder, 'old'));
    const fresh = await openDevice(build, join(folder, 'fresh'));
    await age(old.page, DAYS);
    // Its lists are as long as a screen, too.
    await age(fresh.page, 1);
    const figures: Figure[] = [];
    for (const [figure, measure] of Object.entries(MEASURED)) {
      const [after, first] = await inTurns(ROUNDS, [
        () => measure(old.page),
        () => measure(fresh.page),
      ]);
      figures.push({
        figure,
        measured: `${(after / first).toFixed(2)} times (${after.toFixed(0)} ms, ${first.toFixed(0)} ms)`,
        limit: `${LIMIT} times`,
        ok: after <= LIMIT * first,
      });
    }
    await fresh.close();
    // The profile must be the very path that `openDevice` got, since `memoryOf` finds the browser
    // by it.
    figures.push(await backupMemory(old.page, join(folder, 'old')));
    await old.close();
    return figures;
  } finally {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
