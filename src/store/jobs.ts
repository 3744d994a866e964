import type { Jobs } from '../platform/database';
import { importJobs } from './import';
import { searchJobs } from './searchJobs';

/** Everything that runs beside the database. */
export const databaseJobs: Jobs = { ...searchJobs, ...importJobs };
