import { formatYYYYMMDD, formatYYYYMMDDTIME } from '../../base/dates';
import { sumOf } from '../../base/numbers';
import { replaceAll } from '../../base/text';
import { hidePreloader, showPreloader } from '../../ui/dialogs';
import { myApp } from '../../ui/screen';
import { hidePreloader2, showPreloader2 } from '../../ui/waiting';
import { sliceDecimal, toDecimal } from './decimals';

type Method = (this: never, ...args: never[]) => unknown;

const nativeReplaceAll = String.prototype.replaceAll;

/** Operations that scripts call on a date, a number, a text or a list: `new Date().formatYYYYMMDD()`. */
const METHODS: readonly [object, Record<string, Method>][] = [
  [
    Date.prototype,
    {
      formatYYYYMMDD(this: Date) {
        return formatYYYYMMDD(this);
      },
      formatYYYYMMDDTIME(this: Date) {
        return formatYYYYMMDDTIME(this);
      },
    },
  ],
  [
    Number.prototype,
    {
      toDecimal(this: number, places: number) {
        return toDecimal(Number(this), places);
      },
      sliceDecimal(this: number, points: number) {
        return sliceDecimal(Number(this), points);
      },
    },
  ],
  [
    String.prototype,
    {
      sliceDecimal(this: string, points: number) {
        return sliceDecimal(String(this), points);
      },
      // The language has one of the same name, which everybody else goes on using.
      replaceAll(this: string, first: string | Record<string, string>, by?: string) {
        return by === undefined && typeof first === 'object'
          ? replaceAll(String(this), first)
          : Reflect.apply(nativeReplaceAll, this, [first, by]);
      },
    },
  ],
  [
    Array.prototype,
    {
      sumOf(this: unknown[], fn: (item: unknown) => number) {
        if (this.length === 0) console.warn('sumOf: the list is empty');
        return sumOf(this, fn);
      },
    },
  ],
];

export function extendBuiltIns(): void {
  for (const [prototype, methods] of METHODS) {
    for (const [name, value] of Object.entries(methods)) {
      // Not listed, or every loop over the members of a list would meet them.
      Object.defineProperty(prototype, name, { value, configurable: true, writable: true });
    }
  }
  // Before the start there is none.
  const app: object | undefined = myApp;
  if (app) Object.assign(app, { showPreloader, hidePreloader, showPreloader2, hidePreloader2 });
}
