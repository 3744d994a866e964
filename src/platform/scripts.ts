/*
 * The one script host: stored scripts, the console and the service link all run here. A script is
 * loaded as a module from a blob, so the page's policy need not allow `eval`.
 */

let loadOperations = async (): Promise<void> => {};

/** `load` makes the terminal's operations globals, and takes over what a script has declared in place of one. */
export function provideOperations(load: () => Promise<void>): void {
  loadOperations = load;
}

/** As a module, which alone may wait at its top level, and keeps what it defines to itself. */
async function runModule(script: string): Promise<{ default?: unknown }> {
  await loadOperations();
  const url = URL.createObjectURL(new Blob([script], { type: 'text/javascript' }));
  try {
    return await import(/* @vite-ignore */ url);
  } finally {
    URL.revokeObjectURL(url);
  }
}

/**
 * Runs a script with the application's full rights: the caller has checked where it comes from. What it
 * defines, the next one knows.
 */
export async function runScript(script: string): Promise<void> {
  await loadOperations();
  const element = document.createElement('script');
  // Tells a script that failed from one that could not be read.
  const begun = 'document.currentScript.dataset.begun = "";';
  element.src = URL.createObjectURL(new Blob([begun, script], { type: 'text/javascript' }));
  let failure: ErrorEvent | undefined;
  const notice = (event: ErrorEvent) => {
    // Not by its file: an operation of ours that refuses the script throws from another.
    if (document.currentScript !== element) return;
    failure ??= event;
    event.preventDefault();
  };
  globalThis.addEventListener('error', notice);
  await new Promise((resolve) => {
    element.onload = resolve;
    element.onerror = resolve;
    document.head.append(element);
  });
  globalThis.removeEventListener('error', notice);
  URL.revokeObjectURL(element.src);
  element.remove();
  await loadOperations();
  if (element.dataset.begun === undefined) await runModule(script);
  else if (failure) throw failure.error;
}

/** Runs a script as the body of a function. What that returns is handed back as it is, not awaited. */
export async function runFunctionBody(body: string): Promise<{ returned: unknown }> {
  const module = await runModule(`export default (function () {\n${body}\n})();`);
  return { returned: module.default };
}
