/*
 * Turns each benchmark beside it into a test that loads and runs it, prints its figures as a table
 * and fails with the figures that are not ok. ONLY, a part of a path, narrows the choice.
 */
import { expect, test } from 'vitest';

export interface Figure {
  figure: string;
  measured: string;
  limit: string;
  ok: boolean;
}

interface Benchmark {
  name: string;
  run(): Promise<Figure[]>;
}

const files = import.meta.glob<Benchmark>(['./*.ts', '!./*.bench.test.ts']);

// One after the other: what runs beside a measurement spoils it.
for (const [path, load] of Object.entries(files)) {
  if (!path.includes(process.env.ONLY ?? '')) continue;
  test(path, async () => {
    const { name, run } = await load();
    const figures = await run();
    console.log(`\n${name}`);
    console.table(
      figures.map(({ figure, measured, limit, ok }) => ({
        figure,
        measured,
        limit,
        ok: ok ? '✓' : '✗',
      })),
    );
    expect(figures.filter(({ ok }) => !ok)).toEqual([]);
  });
}
