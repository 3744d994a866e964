import { loadStorage } from '../base/storage';
import type { Database } from '../platform/database';
import { openMemoryDatabase } from '../platform/database/memory';
import { openDatabases } from './databases';
// They know neither user nor storage, as on a device.
import { databaseJobs } from './jobs?own-modules';
import { setUpDatabases } from './schema/setUp';

/** The whole store as a signed-in user has it, empty and in memory, for tests and benchmarks. */
export async function openMemoryStore(): Promise<Database> {
  const database = await openMemoryDatabase(databaseJobs);
  await loadStorage(database);
  await openDatabases(database, 'test');
  await setUpDatabases();
  return database;
}
