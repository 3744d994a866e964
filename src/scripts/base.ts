/*
 * Gathers the helpers for dates, numbers, storage, text and restarting in one module, and adds
 * small ones for JSON, callbacks and whole numbers. `refreshApp` goes out under two names, so a
 * change to it affects the callers of both.
 */
import { isNumeric } from '../base/numbers';

export { makePubSubContext } from '../base/channel';
export * from '../base/dates';
export {
  dovizSembolGetir,
  formatNumeric,
  isNumeric,
  sumOf,
} from '../base/numbers';
export { refreshApp, refreshApp as alertDismissedToIndex } from '../base/restart';
export { debug_decompress, groupBy } from '../base/rows';
export { application_name, database_name, IS_SECURE_CONNECTION } from '../base/settings';
export * from '../base/storage';
export { base64Decode, base64Encode, replaceAll, titleCase } from '../base/text';
export { sliceDecimal, toDecimal } from './own/decimals';
export { Future } from './own/future';

/**
 * Throws a `SyntaxError` on text that isn't JSON. The result is `unknown`, so callers must check
 * its shape before use.
 */
export const JSP = (text: string): unknown => JSON.parse(text);
export const JSS = (value: unknown): string => JSON.stringify(value);

/** For callbacks that have nothing to do. */
export const emptyCall = (): number => 0;
export const alertDismissed = (): void => {};

/** The whole part of a text that is a number, and else the default. */
export const TryParseInt = (text: unknown, defaultValue: number): number =>
  typeof text === 'string' && isNumeric(text) ? Math.trunc(Number(text)) : defaultValue;
