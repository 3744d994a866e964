import { availableParallelism } from 'node:os';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';

const OWN = '?own-modules';

/** What is imported with this ending has modules of its own, down to the last, as in a worker. */
const ownModules: Plugin = {
  name: 'own-modules',
  enforce: 'pre',
  async resolveId(source, importer, options) {
    if (!source.endsWith(OWN) && !importer?.endsWith(OWN)) return undefined;
    const found = await this.resolve(source.replace(OWN, ''), importer?.replace(OWN, ''), options);
    return found?.id.includes('/src/') ? found.id + OWN : found;
  },
};

export default defineConfig({
  test: {
    // What a test writes is of use when it fails.
    silent: 'passed-only',
    projects: [
      {
        define: { __APP_VERSION__: JSON.stringify('1.0.0') },
        plugins: [ownModules],
        test: {
          name: 'unit',
          include: ['{src,server,peers}/**/*.test.ts', 'tests/*.test.ts'],
          setupFiles: 'tests/loggedErrors.ts',
          env: { TZ: 'Europe/Istanbul' },
          // Generous: a busy machine is no fault.
          testTimeout: 120_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 30_000 } },
        },
      },
      {
        test: {
          name: 'journeys',
          // Style sheets are emptied unless named, and the demo's page serves its own.
          css: { include: [/peers/] },
          include: ['tests/journeys/*.test.ts'],
          testTimeout: 300_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 60_000 } },
          globalSetup: 'tests/journeys/setUp.ts',
          // A browser with its test keeps about two cores busy.
          maxWorkers: Math.ceil(availableParallelism() / 2),
          sequence: { groupOrder: 1 },
        },
      },
      {
        define: { __APP_VERSION__: JSON.stringify('1.0.0') },
        plugins: [ownModules],
        test: {
          name: 'bench',
          include: ['bench/*.bench.test.ts'],
          env: { TZ: 'Europe/Istanbul' },
          testTimeout: 900_000,
        },
      },
    ],
  },
});
