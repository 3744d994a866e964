export { db_templates } from './catalogue';
export { cachedData } from './referenceCache';
