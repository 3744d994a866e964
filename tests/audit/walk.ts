import { createChance } from '../../peers/backOffice/data/numbers';
import { SYSTEMS, type System } from '../../peers/backOffice/testOffice';

/** More find more; these take seconds. Of six seeds in a row, an even and an odd one fall to each system. */
export const rounds = (share = 1): { seed: number; system: System }[] =>
  Array.from({ length: Math.ceil(Number(process.env.AUDIT_ROUNDS ?? 25) / share) }, (_, n) => ({
    seed: n + 1,
    system: SYSTEMS[((n + 1) >> 1) % SYSTEMS.length] as System,
  }));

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
  begin: Step = async () => {},
): Promise<void> {
  const chance = createChance(seed);
  let drawn = 0;
  const below = (limit: number) => Math.floor(chance(0, drawn++) * limit);
  const way: string[] = [];
  const walker: Walker = {
    below,
    oneOf: (list) => list[below(list.length)] as (typeof list)[number],
    say: (text) => void way.push(text),
  };
  try {
    await begin(walker);
    for (let n = 0; n < count; n++) {
      await walker.oneOf(steps)(walker);
      await check();
    }
  } catch (error) {
    throw new Error(`Seed ${seed}:\n${way.join('\n')}\n\n${error}`, { cause: error });
  }
}
