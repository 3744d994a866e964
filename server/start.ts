/*
 * Runs the server on the built terminal in the neighbouring `terminal` folder.
 */
import { join } from 'node:path';
import { run } from './run';
import { serve } from './server';

await run(join(import.meta.dirname, '../terminal'), serve);
