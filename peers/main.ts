import { join } from 'node:path';
import { run } from '../server/run';
import { createServer } from './server';

await run(join(import.meta.dirname, '../terminal'), createServer);
