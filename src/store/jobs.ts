import type { Jobs } from '../platform/database';
import { importJobs } from './import/import';
import { searchJobs } from './search/searchJobs';

/** Everything that runs beside the database. */
export const databaseJobs: Jobs = { ...searchJobs, ...importJobs };
