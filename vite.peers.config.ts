import { defineConfig } from 'vite';

/** The demo server as one file for plain Node.js. */
export default defineConfig({
  build: {
    ssr: 'peers/main.ts',
    outDir: 'dist/peers',
    target: 'node20',
  },
});
