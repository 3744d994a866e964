/*
 * Joins the jobs of several store modules into one object and makes their types known to the
 * database platform.
 */
import type { Jobs } from '../platform/database';
import { backupJobs } from './backups/backupJobs';
import { codeJobs } from './cardCodes';
import { cardJobs } from './cards/arrivals';
import { importJobs } from './import/import';
import { searchJobs } from './search/searchJobs';

/** The jobs that run in the database worker. */
export const databaseJobs = {
  ...searchJobs,
  ...importJobs,
  ...backupJobs,
  ...codeJobs,
  ...cardJobs,
} satisfies Jobs;

/**
 * An interface can extend a named type, but not a "typeof" expression.
 */
type Listed = typeof databaseJobs;
declare module '../platform/database/types' {
  interface DatabaseJobs extends Listed {}
}
