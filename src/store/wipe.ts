import { clearStorage, getlocalstorage } from '../common/storage';
import type { Runner, SqlValue } from '../platform/database';
import { db } from './databases';
import { masterTables } from './masterSchema';

const UNSENT_ADDRESSES = 'gonderilmemis_cari_adresleri';

/**
 * Empties the key-value storage and the master data. Without the first nobody takes the second for
 * ready any more: rows that a failure leaves behind, which it throws, go with the next set-up.
 */
export async function wipePelmorData(): Promise<void> {
  await db.transaction(async (tx) => {
    if (getlocalstorage('dbok') === '1') await keepUnsentAddresses(tx);
    await tx.run('DELETE FROM main.storage');
  });
  clearStorage();
  await db.transaction(emptyMasterData);
}

export async function emptyMasterData(tx: Runner): Promise<void> {
  for (const table of Object.keys(masterTables)) await tx.run(`DELETE FROM master.${table}`);
}

/** Addresses made here and never sent exist nowhere else: they wait with their tenant's documents. */
async function keepUnsentAddresses(tx: Runner): Promise<void> {
  const unsent = await tx.rows(
    'SELECT * FROM CARI_HESAP_ADRESLERI WHERE id < 0 AND dl_pending = 0',
  );
  if (unsent.length === 0) return;
  await tx.run('INSERT OR REPLACE INTO doc (_id, _value) VALUES (?, ?)', [
    UNSENT_ADDRESSES,
    JSON.stringify(unsent),
  ]);
}

/** Brings the addresses that outlived a sign-out back into their tenant's emptied master data. */
export async function restoreUnsentAddresses(tx: Runner): Promise<void> {
  const kept = await tx.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [
    UNSENT_ADDRESSES,
  ]);
  if (!kept) return;
  for (const address of JSON.parse(kept._value) as Record<string, SqlValue>[]) {
    const columns = Object.keys(masterTables.CARI_HESAP_ADRESLERI).filter((it) => it in address);
    await tx.run(
      `INSERT INTO CARI_HESAP_ADRESLERI (${columns.join(', ')})
       VALUES (${columns.map(() => '?').join(', ')})`,
      columns.map((column) => address[column] ?? null),
    );
  }
  await tx.run('DELETE FROM doc WHERE _id = ?', [UNSENT_ADDRESSES]);
}
