// What the modules of `scripts/` export is published.
const subjects = import.meta.glob<Record<string, unknown>>(
  ['../scripts/*.ts', '!../scripts/*.test.ts'],
  { eager: true },
);

/**
 * Makes those exports globals, under names that bundling can't change. They are read through getters,
 * so a script that runs later sees the document that is open then.
 */
export function publishOperations(): void {
  for (const subject of Object.values(subjects)) {
    for (const name of Object.keys(subject)) {
      Object.defineProperty(globalThis, name, { get: () => subject[name], configurable: true });
    }
  }
}
