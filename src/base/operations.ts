export * from './dates';
export * from './storage';
