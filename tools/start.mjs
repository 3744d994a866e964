// Installs, builds and serves the terminal together with its demo back office.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build, installPackages, root } from './install.mjs';

installPackages();
console.log('Building...');
build();
await import(pathToFileURL(join(root, 'dist/peers/main.js')).href);
