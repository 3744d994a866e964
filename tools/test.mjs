// Installs what the tests need and runs all of them.
import { spawnSync } from 'node:child_process';
import { missingForBluetooth } from './bluetooth.mjs';
import { build } from './build.mjs';
import { findChromium } from './chromium.mjs';
import { installPackages, runTool } from './install.mjs';

/**
 * Installing needs root and apt-get. Where `process.getuid` doesn't exist, as on Windows, the
 * optional call gives undefined and this is false.
 */
const mayInstall = process.getuid?.() === 0 && spawnSync('which', ['apt-get']).status === 0;

/** False where that can't be done. */
function installSystemPackages(names) {
  if (!mayInstall) return false;
  console.log(`Installing ${names.join(', ')}...`);
  // Keeps package set-up from stopping to ask questions, which nobody could answer as stdin is
  // ignored below.
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  const apt = (...args) =>
    spawnSync('apt-get', args, { stdio: ['ignore', 'ignore', 'inherit'], env });
  apt('update', '-qq');
  // Only this status counts: after a failed update, the install is still tried with the package
  // lists at hand.
  return apt('install', '-y', '-qq', '--no-install-recommends', ...names).status === 0;
}

function fail(message) {
  console.error(message);
  process.exit(1);
}

installPackages();
if (!findChromium() && !installSystemPackages(['chromium-headless-shell'])) {
  fail(
    'The journeys need Chromium. Install it (Debian: sudo apt-get install chromium-headless-shell), or name one in CHROMIUM.',
  );
}
if (spawnSync('sqlite3', ['-version']).status !== 0 && !installSystemPackages(['sqlite3'])) {
  fail(
    'The journeys check backups with the sqlite3 command (Debian: sudo apt-get install sqlite3).',
  );
}
const isInstalled = (command) => spawnSync('which', [command]).status === 0;
/**
 * Package names, not commands: `pdftoppm` comes with poppler-utils, `zbarimg` with zbar-tools.
 */
const PDF_READERS = ['qpdf', 'poppler-utils', 'zbar-tools', 'tesseract-ocr', 'tesseract-ocr-tur'];
/**
 * Tesseract is asked for its languages only once all four commands are found. The pattern wants
 * `tur` alone on a line, so a longer name containing it doesn't count.
 */
const readsPdf =
  ['qpdf', 'pdftoppm', 'zbarimg', 'tesseract'].every(isInstalled) &&
  /^tur$/m.test(spawnSync('tesseract', ['--list-langs']).stdout);
if (!readsPdf && !installSystemPackages(PDF_READERS)) {
  fail(`The journeys read PDF files back (Debian: sudo apt-get install ${PDF_READERS.join(' ')}).`);
}
const missing = missingForBluetooth();
/**
 * With nothing missing this is false and no install is tried.
 */
const withoutBluetooth = missing.length > 0 && !installSystemPackages(missing);
const lack = `The journeys over Bluetooth (tests/journeys/bluetooth*.test.ts) need ${missing.join(', ')}.`;
// In CI the lack ends the run here, before any check; elsewhere only those journeys are left out.
if (withoutBluetooth && process.env.CI) fail(lack);

runTool('typescript/bin/tsc', ['--noEmit']);
runTool('@biomejs/biome/bin/biome', ['ci', '.']);
runTool('knip/bin/knip.js', ['--no-progress']);
runTool('vitest/vitest.mjs', ['run', '--project', 'unit']);
build();
const skipped = withoutBluetooth ? ['--exclude', '**/bluetooth*.test.ts'] : [];
runTool('vitest/vitest.mjs', ['run', '--project', 'journeys', ...skipped]);
if (withoutBluetooth) console.warn(`Skipped: ${lack}`);
