import { spawnSync } from 'node:child_process';

// The first has no windows of its own to draw, and starts for a third of the cost.
const NAMES = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
];

/** The browser that the journeys run in, or '' where there is none. Only a `full` one has Web Serial. */
export function findChromium({ full = false } = {}) {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  for (const name of NAMES.slice(full ? 1 : 0)) {
    const { stdout, status } = spawnSync('which', [name], { encoding: 'utf8' });
    if (status === 0) return stdout.trim();
  }
  return '';
}
