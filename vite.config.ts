import { readFileSync } from 'node:fs';
import { defineConfig, type Plugin } from 'vite';
import { VitePWA } from 'vite-plugin-pwa';
import { POLICY } from './server/policy.ts';

const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };

/**
 * For a native shell, which serves the build without our headers. Not in development: that server writes
 * its styles into the page.
 */
const contentSecurityPolicy: Plugin = {
  name: 'content-security-policy',
  apply: 'build',
  transformIndexHtml: () => [
    {
      tag: 'meta',
      attrs: { 'http-equiv': 'Content-Security-Policy', content: POLICY },
      injectTo: 'head-prepend',
    },
  ],
};

/**
 * The framework lays bars and what follows them out with `.bar ~ *`. For a row of a long list the browser
 * would look at all rows before it, on every change: no row is ever laid out that way.
 */
const rowsStandAlone = {
  postcssPlugin: 'rows-stand-alone',
  Rule(rule: { selector: string }) {
    const selector = rule.selector.replace(/~\s*\*/g, '~ :not(:where(li))');
    if (selector !== rule.selector) rule.selector = selector;
  },
};

/** The framework can derive its colours from a single one, with 20 KB of code. `theme.less` has them all. */
const withoutPalettes: Plugin = {
  name: 'without-palettes',
  enforce: 'pre',
  load: (id) =>
    id.endsWith('/framework7/shared/material-colors.js')
      ? 'export const materialColors = null;'
      : null,
};

const LOWER_ROOMS = /src\/(platform|languages|base|domain|store|document|sync|print|services)\//;
const UPPER_ROOMS = /src\/(ui|templates|entry|flow)\//;
/** So many screens or other parts that load later share a module. */
const OFTEN = 6;

/** Told to whoever starts the terminal for the first time, timings would read like a failure. */
const checks = { bundlerTimings: false };

export default defineConfig({
  define: { __APP_VERSION__: JSON.stringify(version) },
  worker: { format: 'es', rolldownOptions: { checks } },
  css: { postcss: { plugins: [rowsStandAlone] } },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  build: {
    // One style sheet in the order of the imports: framework, theme, then each module after those it
    // uses. Sheets loaded with their screens would cascade in the order the screens were opened.
    cssCodeSplit: false,
    rolldownOptions: {
      checks,
      output: {
        codeSplitting: {
          groups: [
            { name: 'styles', test: /\.(less|css)$/ },
            // A slow handheld takes longer to fetch one more file than to read more code. As no room
            // imports from those below it, none of these files waits for one that waits for it.
            { name: 'start', tags: ['$initial'] },
            { name: 'lower', test: LOWER_ROOMS, minShareCount: OFTEN },
            { name: 'upper', test: UPPER_ROOMS, minShareCount: OFTEN },
          ],
        },
      },
    },
    target: 'es2022',
    outDir: 'dist/terminal',
    chunkSizeWarningLimit: 1000,
  },
  plugins: [
    contentSecurityPolicy,
    withoutPalettes,
    VitePWA({
      strategies: 'injectManifest',
      srcDir: 'src/platform',
      filename: 'sw.ts',
      injectRegister: null,
      integration: {
        configureCustomSWViteBuild(config) {
          config.logLevel = 'warn';
        },
      },
      injectManifest: {
        rollupFormat: 'iife',
        globPatterns: ['**/*.{js,css,html,svg,wasm,woff2}'],
        maximumFileSizeToCacheInBytes: 5_000_000,
      },
      manifest: {
        name: 'Korvend',
        short_name: 'Korvend',
        description: 'Saha satış ve depo terminali',
        lang: 'tr',
        display: 'standalone',
        background_color: '#ffffff',
        theme_color: '#0b5cad',
        icons: [{ src: '/icon.svg', sizes: 'any', type: 'image/svg+xml', purpose: 'any maskable' }],
      },
    }),
  ],
});
