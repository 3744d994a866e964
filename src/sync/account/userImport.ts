import { storeUser } from '../../domain/storedUser';
import { fillFromDownload, type UserKey, userText } from '../../domain/user';
import { storeChanges } from '../../store/changes';
import { seedCounters } from '../../store/documents/counters';
import { systemNote } from '../../store/import/accountingSystem';

/** These settings decide which customers and items the server sends, and by which ids it names them. */
const FILTERS: readonly UserKey[] = [
  'entegrasyon_tipi',
  'cari_filtresi',
  'cari_filtre_tip',
  'stok_filtresi',
  'stok_filtre_tip',
];

/**
 * Applies the downloaded user record: rights, settings, counters. When a filter has changed,
 * `onOtherFilter` runs before the record is stored, because afterwards the change could no longer be
 * detected.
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
  await storeChanges({ statements: [systemNote()] });
  for (const row of rows) {
    await storeChanges(await seedCounters(row));
  }
}
