import { checkedScript } from '../base/signature';
import { provideOperations, runScript } from '../platform/scripts';
import { db } from '../store/databases';

/** Loaded only on demand: it brings the code of every subject with it. */
const loadOperations = async (): Promise<void> =>
  (await import('./operations')).publishOperations();

/** Runs the scripts that came with a master database; one that fails ends the run. */
export async function loadExecutables(): Promise<void> {
  provideOperations(loadOperations);
  // For whoever drives the terminal from outside, such as the browser's console.
  Object.assign(globalThis, { loadOperations });
  let current = 0;
  try {
    const rows = await db.rows<{ id: number; code: string | null }>(
      'SELECT id, code FROM EXECUTABLES ORDER BY id',
    );
    for (const { id, code } of rows) {
      current = id;
      const script = await checkedScript(code ?? '');
      if (script !== undefined) await runScript(script);
      else console.warn(`Stored script ${id} was not run: its signature is missing or wrong`);
    }
  } catch (error) {
    console.error(`Stored script ${current} failed`, error);
  }
}
