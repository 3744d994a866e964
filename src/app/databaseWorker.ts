/*
 * Serves the store's database jobs through the platform's worker side of the database.
 */
import { serveDatabase } from '../platform/database/worker';
import { databaseJobs } from '../store/jobs';

serveDatabase(databaseJobs);
