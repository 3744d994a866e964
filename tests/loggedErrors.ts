import { afterAll, afterEach, beforeEach, expect } from 'vitest';

/*
 * A logged error fails its test. One that the test is about is caught there:
 * vi.spyOn(console, 'error').mockReturnValueOnce().
 */

const write = console.error;
const logged: unknown[][] = [];
const note = (...message: unknown[]): void => {
  logged.push(message);
  write(...message);
};
const check = () => expect(logged.splice(0), 'logged errors').toEqual([]);

// Also what is logged while the file loads and after its last test; what a test catches ends with it.
console.error = note;
beforeEach(() => {
  console.error = note;
});
afterEach(check);
afterAll(check);
