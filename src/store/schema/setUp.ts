import { getlocalstorage, setlocalstorage, storageKeys } from '../../base/storage';
import { storeChanges, storeWith } from '../changes';
import { db, tenantFile } from '../databases';
import { adoptSystem } from '../import/accountingSystem';
import { CREATE_DIGESTS } from '../import/digests';
import { keptValues, noteDayOwner, restoreSurvivors } from '../import/survivors';
import { emptyMasterData, eraseDeleted } from '../import/wipe';
import { type Declaration, markOf } from './declaration';
import { docEntities } from './documentSchema';
import { dbEntities } from './masterSchema';
import { bringUpToDate } from './migrate';

/** `son_veri_tarihi` until the first download has ended. */
export const NEVER = '1900-01-01 00:00:01';

const markKey = (file: string): string => `sema_${file}`;
/** What a download has collected under another schema can't be gone on with: it lacks the new columns. */
export const masterMark = (): string => getlocalstorage(markKey('master'));

/**
 * Brings a file to what is declared; a new one gets all of it. What was declared without a higher version
 * reaches the devices all the same.
 */
async function complete(schema: string, file: string, declaration: Declaration): Promise<void> {
  const key = markKey(file);
  const mark = markOf(declaration);
  await bringUpToDate(db, schema, declaration, getlocalstorage(key) === mark);
  if (getlocalstorage(key) !== mark) setlocalstorage(key, mark);
}

/** Creates or migrates both databases, on every start. It can be called again after a failure. */
export async function setUpDatabases(): Promise<void> {
  await complete('documents', tenantFile, docEntities);
  await adoptSystem();
  await check_db_update();
  if (getlocalstorage('dbok') !== '1') await create_db();
  noteDayOwner();
}

/** Since this version of the master data, downloaded values are read as they are now. */
export const READ_ANEW = 231;

async function check_db_update(): Promise<void> {
  const stored = await db.row<{ user_version: number }>('PRAGMA master.user_version');
  if (stored && stored.user_version > 0 && stored.user_version < READ_ANEW) await askForAll();
  await complete('master', 'master', dbEntities);
  await db.run(CREATE_DIGESTS);
}

/** The next download brings every set complete, and begins with the user's rights. */
export const askForAll = () =>
  storeChanges({
    values: Object.fromEntries(storageKeys('son_veri_tarihi_').map((key) => [key, undefined])),
  });

/** Master data as a sign-in finds it: empty, but for the tenant's unsent rows. */
async function create_db(): Promise<void> {
  const values = {
    veri_indir_hata: -1,
    veri_indir_hata_indx: -1,
    son_veri_tarihi: NEVER,
    docbok: 1,
    dbok: 1,
    ...(await keptValues()),
  };
  await storeWith({ values }, async (tx) => {
    await emptyMasterData(tx);
    await restoreSurvivors(tx, true);
  });
  // What a sign-out could not erase.
  await eraseDeleted().catch(console.error);
}
