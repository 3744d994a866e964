/*
 * The one script host: stored scripts, the console and the service link all run here. A script is
 * loaded as a module from a blob, so the page's policy need not allow `eval`.
 */

let loadOperations = async (): Promise<void> => {};

/** `load` makes the terminal's operations globals; it is awaited before every script. */
export function provideOperations(load: () => Promise<void>): void {
  loadOperations = load;
}

/** Runs a script with the application's full rights: the caller has checked where it comes from. */
export async function runScript(script: string): Promise<{ default?: unknown }> {
  await loadOperations();
  const url = URL.createObjectURL(new Blob([script], { type: 'text/javascript' }));
  try {
    return await import(/* @vite-ignore */ url);
  } finally {
    URL.revokeObjectURL(url);
  }
}

/** Runs a script as the body of a function. What that returns is handed back as it is, not awaited. */
export async function runFunctionBody(body: string): Promise<{ returned: unknown }> {
  const module = await runScript(`export default (function () {\n${body}\n})();`);
  return { returned: module.default };
}
