// Measures the figures that the terminal holds itself to and prints them as a table.
import { build } from './build.mjs';
import { installPackages, runTool } from './install.mjs';

installPackages();
build();
runTool('vitest/vitest.mjs', ['run', '--project', 'bench', '--disable-console-intercept'], {
  env: { ...process.env, ONLY: process.argv[2] ?? '' },
});
