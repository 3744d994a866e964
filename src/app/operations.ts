import { isReplaceable } from '../base/replaceable';
import { extendBuiltIns } from '../scripts/own/builtIns';
import { published, replace } from '../scripts/own/faces';
import { paperOf } from '../scripts/own/prints';
import { state } from '../scripts/own/state';
import { kindOf } from './kinds';
import { app_routes } from './routes';

// What the modules of `scripts/` export is published, and what of this room they can't import.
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
  for (const subject of [...Object.values(subjects), state, paperOf(kindOf), { app_routes }]) {
    for (const name of Object.keys(subject)) {
      const { configurable, value } = Object.getOwnPropertyDescriptor(globalThis, name) ?? {};
      if (configurable === false) {
        // A script has declared a function of this name: it stays there, and may be meant in place of ours.
        if (isReplaceable(Reflect.get(subject, name))) replace(subject, name, value);
        continue;
      }
      Object.defineProperty(globalThis, name, {
        get: () => published(subject, name),
        set: (own) => void replace(subject, name, own),
        configurable: true,
      });
    }
  }
}
