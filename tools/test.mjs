// Installs what the tests need and runs all of them.
import { spawnSync } from 'node:child_process';
import { build, installPackages, run, runTool } from './install.mjs';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  for (const name of names) {
    const { stdout, status } = spawnSync('which', [name], { encoding: 'utf8' });
    if (status === 0) return stdout.trim();
  }
  return undefined;
}

function installChromium() {
  const mayInstall = process.getuid?.() === 0 && spawnSync('which', ['apt-get']).status === 0;
  if (!mayInstall) {
    console.error(
      'The journeys need Chromium. Install it (Debian: sudo apt-get install chromium), or name one in CHROMIUM.',
    );
    process.exit(1);
  }
  console.log('Installing Chromium...');
  const options = { stdio: ['ignore', 'ignore', 'inherit'] };
  run('apt-get', ['update', '-qq'], options);
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], {
    ...options,
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
}

installPackages();
if (!findChromium()) installChromium();
const env = { ...process.env, CHROMIUM: findChromium() };

runTool('typescript/bin/tsc', ['--noEmit']);
runTool('@biomejs/biome/bin/biome', ['ci', '.']);
runTool('vitest/vitest.mjs', ['run', '--project', 'unit'], { env });
build();
runTool('vitest/vitest.mjs', ['run', '--project', 'journeys'], { env });
