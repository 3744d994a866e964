// Installs, builds and serves the terminal together with its demo back office, or without it.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build, installPackages, root } from './install.mjs';

installPackages();
console.log('Building...');
build();
const entry = process.argv.includes('--no-demo') ? 'main.js' : 'demo.js';
await import(pathToFileURL(join(root, 'dist/server', entry)).href);
