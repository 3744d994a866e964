export { db_templates } from './catalogue';
export { gonderilenEvraklariSil } from './documents/purge';
export { getDbJsonString } from './inspection';
export { cachedData, loadCachedData } from './referenceCache';
export { getKirilimText } from './stock/breakTexts';
