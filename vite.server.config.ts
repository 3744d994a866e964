import { defineConfig } from 'vite';

/** The server for plain Node.js, alone and with the demo. Both run without `node_modules`. */
export default defineConfig({
  publicDir: false,
  ssr: { noExternal: true },
  build: {
    ssr: true,
    rolldownOptions: {
      checks: { bundlerTimings: false },
      input: { main: 'server/main.ts', demo: 'peers/main.ts' },
      // All side by side: they find the terminal's files from where they are.
      output: { chunkFileNames: '[name]-[hash].js' },
    },
    outDir: 'dist/server',
    target: 'node20',
  },
});
