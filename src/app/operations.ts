import { extendBuiltIns } from '../scripts/own/builtIns';
import { published, replace } from '../scripts/own/faces';
import { state } from '../scripts/own/state';

// What the modules of `scripts/` export is published.
const subjects = import.meta.glob<Record<string, unknown>>(
  ['../scripts/*.ts', '!../scripts/*.test.ts'],
  { eager: true },
);

/**
 * Makes those exports globals, under names that bundling can't change and in the form that scripts expect.
 * They are read through getters, so a script that runs later sees the document that is open then.
 */
export function publishOperations(): void {
  extendBuiltIns();
  for (const subject of [...Object.values(subjects), state]) {
    for (const name of Object.keys(subject)) {
      Object.defineProperty(globalThis, name, {
        get: () => published(subject, name),
        set: (own) => void replace(subject, name, own),
        configurable: true,
      });
    }
  }
}
