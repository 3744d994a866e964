export { db_templates } from './catalogue';
export { getDbJsonString } from './inspection';
export { cachedData } from './referenceCache';
export { getKirilimText } from './stock/breakTexts';
