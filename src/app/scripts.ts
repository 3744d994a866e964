import { Unchangeable } from '../base/replaceable';
import { checkedScript } from '../base/signature';
import { provideOperations, runScript } from '../platform/scripts';
import { db } from '../store/databases';
import { onTabSelected } from '../ui/menuTab';

/** Milliseconds that the main menu, and the next script, wait for one that asks a silent service. */
const PATIENCE = 5000;

const inTime = <T>(work: Promise<T>): Promise<T | undefined> =>
  Promise.race([work, new Promise<undefined>((end) => setTimeout(end, PATIENCE))]);

/** Loaded only on demand: it brings the code of every subject with it. */
const loadOperations = async (): Promise<void> =>
  (await import('./operations')).publishOperations();

interface Stored {
  id: number;
  code: string | null;
}

/** Answers whether those after it may run. */
async function run({ id, code }: Stored): Promise<boolean> {
  const script = await checkedScript(code ?? '');
  if (script === undefined) {
    console.warn(`Stored script ${id} was not run: its signature is missing or wrong`);
    return true;
  }
  try {
    await runScript(script);
    // The menu may be there already, and the script have changed it.
    onTabSelected.publish();
    return true;
  } catch (error) {
    console.error(`Stored script ${id} failed`, error);
    return error instanceof Unchangeable;
  }
}

async function runStored(): Promise<void> {
  const scripts = await db.rows<Stored>('SELECT id, code FROM EXECUTABLES ORDER BY id');
  for (const script of scripts) if ((await inTime(run(script))) === false) return;
}

/** Runs the scripts that came with a master database; one that fails ends the run. */
export async function loadExecutables(): Promise<void> {
  provideOperations(loadOperations);
  // For whoever drives the terminal from outside, such as the browser's console.
  Object.assign(globalThis, { loadOperations });
  await inTime(runStored().catch(console.error));
}
