export { makePubSubContext } from './channel';
export * from './dates';
export { Future } from './future';
export {
  dovizSembolGetir,
  formatNumeric,
  isNumeric,
  sliceDecimal,
  sumOf,
  TryParseInt,
  toDecimal,
} from './numbers';
export { refreshApp, refreshApp as alertDismissedToIndex } from './restart';
export { debug_decompress, groupBy } from './rows';
export { application_name, database_name, IS_SECURE_CONNECTION } from './settings';
export * from './storage';
export { base64Decode, base64Encode, replaceAll, titleCase } from './text';

/**
 * Throws on invalid JSON, where parsePayload gives undefined.
 */
export const JSP = (text: string): unknown => JSON.parse(text);
/**
 * What JSP reads back may differ from what went in: a Date becomes its ISO text, and members that
 * are undefined or functions are dropped.
 */
export const JSS = (value: unknown): string => JSON.stringify(value);

/** For callbacks that have nothing to do. */
export const emptyCall = (): number => 0;
export const alertDismissed = (): void => {};
