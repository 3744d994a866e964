export const middle = (times: readonly number[]): number =>
  times.toSorted((a, b) => a - b)[times.length >> 1] as number;

/** Milliseconds that `work` takes. */
export async function timed(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** The least of five rounds: whatever else the machine does can only add to it. */
export async function least(measure: () => Promise<number>): Promise<number> {
  let taken = Number.POSITIVE_INFINITY;
  for (let round = 0; round < 5; round++) taken = Math.min(taken, await measure());
  return taken;
}

/** The median of each measurement, or what `pick` takes, in turns: what else the machine does meets all alike. */
export async function inTurns<const T extends readonly (() => Promise<number>)[]>(
  rounds: number,
  measurements: T,
  pick = middle,
): Promise<{ [K in keyof T]: number }> {
  const taken = measurements.map((): number[] => []);
  for (let round = 0; round < rounds; round++) {
    for (const [n, measure] of measurements.entries()) taken[n]?.push(await measure());
  }
  return taken.map(pick) as { [K in keyof T]: number };
}
