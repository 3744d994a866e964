export * from './dates';
export * from './storage';
export { sliceDecimal } from './numbers';
export { base64Encode, replaceAll } from './text';
