/** From 0 up to 1, in an order that a seed decides. */
type Chance = () => number;

function chanceOf(seed: number): Chance {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** What a random step chooses from, and where it tells what it does. */
export interface Walker {
  below(limit: number): number;
  oneOf<Item>(list: readonly Item[]): Item;
  say(text: string): void;
}

export type Step = (walker: Walker) => Promise<unknown>;

/** Takes random steps and checks after each. What goes wrong is thrown with the way that led there. */
export async function walk(
  seed: number,
  count: number,
  steps: readonly Step[],
  check: () => Promise<void>,
): Promise<void> {
  const chance = chanceOf(seed);
  const way: string[] = [];
  const walker: Walker = {
    below: (limit) => Math.floor(chance() * limit),
    oneOf: (list) => list[Math.floor(chance() * list.length)] as (typeof list)[number],
    say: (text) => void way.push(text),
  };
  try {
    for (let n = 0; n < count; n++) {
      await walker.oneOf(steps)(walker);
      await check();
    }
  } catch (error) {
    throw new Error(`Seed ${seed}:\n${way.join('\n')}\n\n${error}`, { cause: error });
  }
}
