import { formatYYYYMMDD } from '../../base/dates';
import { application_name } from '../../base/settings';
import { flushStorage, removelocalstorage, setlocalstorage } from '../../base/storage';
import {
  backupOwner,
  documentFileName,
  masterFileName,
  RESTORING,
  ref_kodu_al,
} from '../../domain/backups';
import { userText } from '../../domain/user';
import { type PublicFile, savePublicFiles } from '../../platform/publicFiles';
import { restoreSnapshot, takeSnapshot } from '../../store/backups/backups';
import { kullanici_hareket_logla } from '../activityLog';
import { downloadState } from '../download/download';
import { glb_veri_gonder_status } from '../upload/upload';
import { nothingDownloaded } from './masterData';

export interface Backup {
  master: PublicFile;
  documents: PublicFile | undefined;
}

/** This user's backups among the files. */
export const backupsAmong = (files: readonly PublicFile[]): Backup[] =>
  files
    .filter(({ name }) => backupOwner(name) === userText('kod_eki'))
    .map((master) => ({
      master,
      documents: files.find(({ name }) => name === documentFileName(master.name)),
    }));

export async function saveBackup(): Promise<void> {
  const name = masterFileName(ref_kodu_al());
  const { master, documents } = await takeSnapshot();
  // The documents first: it is the master file that makes a backup appear in the list.
  await savePublicFiles(application_name, [
    { name: documentFileName(name), file: documents },
    { name, file: master },
  ]);
  setlocalstorage('backup_tarih', formatYYYYMMDD(new Date()));
}

/** A download or an upload is under way, and would go on writing into the restored data. */
export class TransferRunning extends Error {
  override name = 'TransferRunning';
}

/**
 * Puts a backup in place of the current data; the application has to restart then. `mayReplace` runs
 * once the backup is known to be sound.
 */
export async function restoreBackup(
  { master, documents }: Backup,
  mayReplace: () => Promise<boolean>,
): Promise<boolean> {
  setlocalstorage(RESTORING, 1);
  try {
    await flushStorage();
    await kullanici_hareket_logla('YEDEK_KULLAN_BASLA');
    return await restoreSnapshot({
      master: await master.read(),
      documents: await documents?.read(),
      // The since-dates belong to the data that is replaced.
      values: { ...nothingDownloaded(), [RESTORING]: undefined },
      async mayReplace() {
        if (!(await mayReplace())) return false;
        if (downloadState.running || glb_veri_gonder_status === '1') throw new TransferRunning();
        return true;
      },
    });
  } finally {
    removelocalstorage(RESTORING);
  }
}
