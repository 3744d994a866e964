// Installs what the tests need and runs all of them.
import { spawnSync } from 'node:child_process';
import { findChromium } from './chromium.mjs';
import { build, installPackages, run, runTool } from './install.mjs';

function installChromium() {
  const mayInstall = process.getuid?.() === 0 && spawnSync('which', ['apt-get']).status === 0;
  if (!mayInstall) {
    console.error(
      'The journeys need Chromium. Install it (Debian: sudo apt-get install chromium-headless-shell), or name one in CHROMIUM.',
    );
    process.exit(1);
  }
  console.log('Installing Chromium...');
  const options = { stdio: ['ignore', 'ignore', 'inherit'] };
  run('apt-get', ['update', '-qq'], options);
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium-headless-shell'], {
    ...options,
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
}

installPackages();
if (!findChromium()) installChromium();

runTool('typescript/bin/tsc', ['--noEmit']);
runTool('@biomejs/biome/bin/biome', ['ci', '.']);
runTool('vitest/vitest.mjs', ['run', '--project', 'unit']);
build();
runTool('vitest/vitest.mjs', ['run', '--project', 'journeys']);
