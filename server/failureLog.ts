/** Lines a minute. A back office that is down fails each of a hundred terminals every few seconds. */
const MOST = 20;

/** Writes what failed, a line each with its time, and of too many only how many they were. */
export function createFailureLog(write: (line: string) => void = console.error) {
  let minute = 0;
  let count = 0;
  return (text: string): void => {
    const now = new Date();
    const current = Math.floor(now.getTime() / 60_000);
    if (current !== minute) {
      if (count > MOST) write(`${now.toISOString()} ${count - MOST} more failures before`);
      minute = current;
      count = 0;
    }
    count += 1;
    if (count <= MOST) write(`${now.toISOString()} ${text}`);
  };
}
