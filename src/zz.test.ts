import { test } from 'vitest';
import { run } from '../bench/download';
test('b', async () => console.table(await run()), 100000);
