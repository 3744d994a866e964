import { clearStorage, getlocalstorage } from '../../base/storage';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import { backupLabelPrintDoc, getLabelPrintDoc } from '../documents/labelQueueBackup';
import { masterTables } from '../schema/masterSchema';
import { forgetSearchIndex } from '../search/searchJobs';
import { RETIRED, STAGES } from './dataSets';
import { forgetDigests } from './digests';
import { keepSurvivors } from './survivors';

/**
 * Empties the key-value storage, then the master data. If the second step fails it throws, and the
 * next set-up deletes the remaining rows, because the storage no longer marks the data as ready.
 */
export async function wipePelmorData(): Promise<void> {
  // How far printing has come stands in the storage, the queue itself does not.
  const items = await getLabelPrintDoc();
  if (items) await backupLabelPrintDoc({ items, sadece_evrak: false }).catch(console.error);
  await db.transaction(async (tx) => {
    if (getlocalstorage('dbok') === '1') {
      await keepSurvivors(tx);
    }
    await tx.run('DELETE FROM main.storage');
  });
  clearStorage();
  await db.transaction(emptyMasterData);
  // On a full device it may fail; the data is gone from the tables all the same.
  await eraseDeleted().catch(console.error);
}

/** Deleted rows stay readable in their file until it is rebuilt, and in its journal until that is cut. */
export async function eraseDeleted(): Promise<void> {
  for (const file of ['main', 'master']) {
    await db.run(`PRAGMA ${file}.journal_size_limit = 0`);
    await db.run(`VACUUM ${file}`);
  }
}

export async function emptyMasterData(tx: Runner): Promise<void> {
  for (const table of [...STAGES, RETIRED]) {
    await tx.run(`DROP TABLE IF EXISTS master.${table}`);
  }
  for (const table of Object.keys(masterTables)) {
    for (const { sql, args } of [...forgetDigests(table), ...forgetSearchIndex(table)]) {
      await tx.run(sql, args);
    }
    await tx.run(`DELETE FROM master.${table}`);
  }
}
