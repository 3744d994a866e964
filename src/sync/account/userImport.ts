import { storeTogether } from '../../base/storage';
import { storeUser } from '../../domain/storedUser';
import { fillFromDownload, type UserKey, userText } from '../../domain/user';
import { db } from '../../store/databases';
import { seedCounters } from '../../store/documents/counters';

/** What the server sends of customers and items goes by these. */
const FILTERS: readonly UserKey[] = [
  'cari_filtresi',
  'cari_filtre_tip',
  'stok_filtresi',
  'stok_filtre_tip',
];

/**
 * Takes over the user's downloaded record: rights, settings, counters. `onOtherFilter` runs before the
 * record is stored when the server would now send other customers or items: once it is stored nobody
 * could tell any more.
 */
export async function verial_KULLANICI_YETKILERI(
  rows: readonly Record<string, unknown>[],
  onOtherFilter: () => Promise<void>,
): Promise<void> {
  const filters = () => JSON.stringify(FILTERS.map((key) => userText(key)));
  const before = filters();
  for (const row of rows) fillFromDownload(row);
  if (filters() !== before) await onOtherFilter();
  await storeUser();
  for (const row of rows) {
    const { statements, values } = await seedCounters(row);
    await storeTogether(values, (stored) => db.batch([...stored, ...statements]));
  }
}
