export * from './dates';
export { sliceDecimal } from './numbers';
export * from './storage';
export { base64Encode, replaceAll } from './text';
