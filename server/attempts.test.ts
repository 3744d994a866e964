import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAttempts } from './attempts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

/** The free ones, and those whose turn comes within sixteen seconds. */
const LET_THROUGH = 10 + 2;

/** Guesses again and again, as fast as he is let, and counts how often the back office was asked. */
function openGuesser() {
  const takeTurn = createAttempts();
  const guesser = { asked: 0, takeTurn, guess };
  function guess(...names: string[]): Promise<boolean>[] {
    return names.map((name) =>
      takeTurn('10.0.0.5', name, async () => {
        guesser.asked++;
        return false;
      }),
    );
  }
  return guesser;
}

test('a name that the office may read as another is counted with it', async () => {
  const { guess } = openGuesser();
  // The last ones hold letters that are too new for many an office: it passes over them.
  const names = ['işçi 1', 'ISCI1', 'ｉşçi1', 'işçi1\u200b', 'işçi1ᏸ', 'işçi1𐐨', 'işçiꙮ1'];
  const guesses = guess(...[...names, ...names, ...names]);
  expect(await Promise.all(guess('иван', 'işçi 2'))).toEqual([true, true]);
  vi.setSystemTime(Date.now() + 16_000);
  expect((await Promise.all(guesses)).filter(Boolean)).toHaveLength(LET_THROUGH);
});

test('who waits goes on counting with those who come later', async () => {
  const guesser = openGuesser();
  let hangUp = () => {};
  const left = new Promise<boolean>((resolve) => {
    hangUp = () => resolve(true);
  });
  const unanswered = Array.from({ length: 10 }, () =>
    guesser.takeTurn('10.0.0.5', 'rep', () => left),
  );
  const names = Array.from({ length: 20 }, () => 'rep');
  const waiting = guesser.guess(...names);
  hangUp();
  await Promise.all(unanswered);
  const later = guesser.guess(...names);
  await expect.poll(() => guesser.asked).toBeGreaterThan(9);
  vi.setSystemTime(Date.now() + 16_000);
  await Promise.all([...waiting, ...later]);
  expect(guesser.asked).toBe(LET_THROUGH);
});
