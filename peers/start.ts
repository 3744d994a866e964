/*
 * Starts the demo's server, then prints its page's address; `url` must end with a slash.
 */
import { join } from 'node:path';
import { run } from '../server/run';
import { createServer } from './server';

const { url } = await run(join(import.meta.dirname, '../terminal'), createServer);
console.log(`Demo accounts, barcodes and the documents that have arrived: ${url}_demo/`);
